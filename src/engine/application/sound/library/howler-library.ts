import { onGestures } from '@engine/base/gestures'
import type { AudioLibrary } from './audio-library'
import { BoostContext } from './boost-context'
import { OpenHowler } from './howler-internals'
import { HowlerPlayer } from './howler-player'

const boost = new BoostContext(() => new AudioContext())

export function createHowlerLibrary(): AudioLibrary {
  // Its own unlocking unloads every sound on devices whose sample rate is not 44.1 kHz.
  OpenHowler.autoUnlock = false
  return {
    createPlayer: (options) => new HowlerPlayer(options, boost),
    setGlobalVolume,
    getContext() {
      // Reading the volume makes the library create its context.
      OpenHowler.volume()
      return OpenHowler.ctx ?? undefined
    },
    isSafeHtml5BoostSource,
    unlockOnGestures,
  }
}

/** The library makes its context to take a volume, which blocks the page. The first sound does that too. */
function setGlobalVolume(volume: number): void {
  if (OpenHowler.usingWebAudio && !OpenHowler.ctx) OpenHowler._volume = volume
  else OpenHowler.volume(volume)
}

function isSafeHtml5BoostSource(address: string): boolean {
  try {
    const { protocol, origin } = new URL(address, document.baseURI)
    return protocol === 'data:' || (origin !== 'null' && origin === location.origin)
  } catch {
    return false
  }
}

function unlockOnGestures(listener: (wasBlocked: boolean) => void): () => void {
  let isAllowed = false
  return onGestures(({ type }) => {
    const { ctx } = OpenHowler
    // A context that has run before, or was allowed to by an earlier press, is not blocked: it merely takes time to wake.
    const wasBlocked = ctx?.state === 'interrupted' || !(isAllowed || ctx?.currentTime)
    // A finger that goes down, or the Escape key, does not count as a press yet.
    isAllowed ||= navigator.userActivation?.hasBeenActive ?? true
    // A phone call leaves it "interrupted".
    if (ctx && ctx.state !== 'running') ctx.resume().catch(() => {})
    boost.unlock()
    listener(wasBlocked && type !== 'pointerup')
  })
}
