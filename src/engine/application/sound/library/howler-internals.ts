import { Howl, Howler } from 'howler'
import { log } from '../log'

type PooledMediaElement = HTMLAudioElement & { _unlocked?: boolean }

interface HowlInstance {
  _id: number
  _node?: GainNode | PooledMediaElement
  _volume?: number
}

/** The private members this folder relies on, as they are in the pinned version. */
export class OpenHowl extends Howl {
  declare _sounds: HowlInstance[]
  declare _webAudio: boolean
  declare _playLock: boolean
  declare _preload: boolean
  declare _volume: number
}

interface HowlerInternals {
  /** The library's own idea of its context's state, which lags behind the context's. */
  state?: string
  /** What a new context starts with. */
  _volume?: number
  _autoResume?(): void
  _obtainHtml5Audio?(): HTMLAudioElement
}

export const OpenHowler: typeof Howler & HowlerInternals = Howler

export function mediaElementOf(howl: OpenHowl): PooledMediaElement | undefined {
  const node = howl._sounds[0]?._node
  return node && 'muted' in node ? node : undefined
}

export function gainNodeOf(howl: OpenHowl): GainNode | undefined {
  const node = howl._sounds[0]?._node
  return node && 'gain' in node ? node : undefined
}

/** Access must be set before the element has its address, and the library does both in one step. True when it held. */
export function loadLocalHtml5PlayerWithCors(howl: OpenHowl): boolean {
  const obtain = OpenHowler._obtainHtml5Audio
  let primed = false
  if (obtain) {
    OpenHowler._obtainHtml5Audio = () => {
      const element = obtain.call(Howler)
      try {
        element.crossOrigin = 'anonymous'
        primed = element.crossOrigin === 'anonymous'
      } catch (error) {
        log.warn('[音频系统] local:// 音频无法预设 CORS，作者增益将限制为 100%', error)
      }
      return element
    }
  }
  try {
    howl.load()
  } finally {
    OpenHowler._obtainHtml5Audio = obtain
  }
  return primed
}
