import { attempt } from '@engine/base/errors'
import { NanoEvent } from '@engine/base/nano-event'
import { finiteOr, isFiniteNumber } from '@engine/base/numbers'
import type { AudioPlayer, AudioPlayerEvents, AudioPlayerOptions, OutputGain } from './audio-library'
import type { BoostContext } from './boost-context'
import { gainNodeOf, loadLocalHtml5PlayerWithCors, mediaElementOf, OpenHowl, OpenHowler } from './howler-internals'
import { PlayerVolume } from './player-volume'

/** The library refuses addresses without a known extension. Naming any format leaves the judging to the browser. */
const ANY_FORMAT = ['wav']

/**
 * The library queues what it is told while a start is under way, but then forgets the queue or runs it at some later
 * start, and a second `play` makes the file sound twice. So it is never told anything at such a time: commands wait here.
 */
export class HowlerPlayer implements AudioPlayer {
  loaded = false
  corsPrimed = false

  private readonly howl: OpenHowl
  private readonly level: PlayerVolume
  private readonly events = new NanoEvent<AudioPlayerEvents>()
  private readonly waitingCommands: (() => void)[] = []
  private shouldSound = false
  private waitsForContext = false
  private boostSource?: MediaElementAudioSourceNode

  constructor(
    private readonly options: AudioPlayerOptions,
    private readonly boost: BoostContext<AudioContext>,
  ) {
    const { address, streaming, loop, volume } = options
    this.howl = new OpenHowl({ src: [address], format: ANY_FORMAT, html5: streaming, loop, volume, preload: false })
    // The same flag later becomes the media element's `preload`, and a stream counts as loaded only once it is buffered.
    this.howl._preload = true
    this.level = new PlayerVolume(this.howl, volume)
    this.howl.on('load', () => {
      this.loaded = this.howl.state() !== 'unloaded'
      this.events.emit('load')
    })
    this.howl.on('loaderror', (soundId, error) => this.events.emit('loaderror', { soundId, error }))
    this.howl.on('play', () => this.catchUp())
    this.howl.on('resume', () => this.playIfWaitingForContext())
    this.howl.on('stop', () => this.events.emit('stop'))
    this.howl.on('end', () => {
      this.catchUp()
      this.events.emit('end')
    })
    this.howl.on('playerror', (soundId, error) => {
      this.catchUp()
      this.events.emit('playerror', { soundId, error })
    })
  }

  get streaming(): boolean {
    return !this.howl._webAudio
  }

  get starting(): boolean {
    return this.waitsForContext || this.howl._playLock || this.waitingCommands.length > 0
  }

  get playing(): boolean {
    return this.shouldSound && this.howl.playing()
  }

  get durationMs(): number {
    return finiteOr(this.howl.duration(), 0) * 1000
  }

  get positionMs(): number | undefined {
    const seconds = this.loaded ? this.howl.seek() : undefined
    return isFiniteNumber(seconds) ? seconds * 1000 : undefined
  }

  get loop(): boolean {
    return this.howl.loop()
  }

  get volume(): number {
    return this.level.value
  }

  on<Name extends keyof AudioPlayerEvents>(event: Name, handler: (...args: AudioPlayerEvents[Name]) => void) {
    return this.events.on(event, handler)
  }

  load(): void {
    if (this.options.address.startsWith('local:')) this.corsPrimed = loadLocalHtml5PlayerWithCors(this.howl)
    else this.howl.load()
  }

  unload(): void {
    const element = mediaElementOf(this.howl)
    // Keeps it out of the library's pool: the next stream would inherit its wiring, cross-origin mode or start.
    if (element && (this.boostSource || this.corsPrimed || this.howl._playLock)) element._unlocked = false
    this.loaded = this.shouldSound = this.waitsForContext = false
    this.waitingCommands.length = 0
    this.level.stopSteps()
    this.howl.unload()
    this.boostSource?.disconnect()
    this.tellBoostContext()
  }

  play(): void {
    this.shouldSound = true
    this.command(() => {
      if (this.howl.playing()) return
      this.waitsForContext = !this.streaming && !isContextRunning()
      if (this.waitsForContext) OpenHowler._autoResume?.()
      else this.startHowl()
    })
  }

  pause(): void {
    this.shouldSound = this.waitsForContext = false
    this.command(() => {
      this.howl.pause()
      // The library counts a loop's passes with a timer. Paused while that is overdue, it would never play again.
      const { positionMs = 0, durationMs } = this
      if (this.loop && durationMs > 0 && positionMs >= durationMs) this.moveTo(positionMs % durationMs)
    })
  }

  stop(): void {
    this.shouldSound = this.waitsForContext = false
    this.command(() => this.howl.stop())
  }

  seek(positionMs: number): void {
    this.command(() => {
      // Left to itself the library restarts a stream from a timer, even when it was stopped in between.
      const wasPlaying = this.howl.playing()
      if (wasPlaying) this.howl.pause()
      this.moveTo(positionMs)
      if (wasPlaying) this.startHowl()
    })
  }

  setLoop(loop: boolean): void {
    // Setting it restarts the buffer, which clicks.
    if (loop === this.loop) return
    this.level.tellLibrary()
    this.howl.loop(loop)
  }

  setVolume(volume: number): void {
    this.level.set(volume)
  }

  fade(from: number, to: number, durationMs: number): void {
    if (this.loaded) this.level.fade(from, to, durationMs)
    else this.setVolume(to)
  }

  isFadingTo(volume: number): boolean {
    return this.level.isFadingTo(volume)
  }

  muteMediaElement(muted: boolean): void {
    const element = mediaElementOf(this.howl)
    if (element) element.muted = muted
  }

  connectOutput(): OutputGain {
    const gain = gainNodeOf(this.howl)
    if (gain) return insertOutputGain(gain, OpenHowler.masterGain)
    const element = mediaElementOf(this.howl)
    if (!element) throw new Error('The player has no output')
    this.boostSource ??= this.boost.get().createMediaElementSource(element)
    this.tellBoostContext()
    return insertOutputGain(this.boostSource, this.boostSource.context.destination)
  }

  async prepareOutput(): Promise<void> {
    if (this.boostSource) await this.boost.prepare()
  }

  private command(run: () => void): void {
    if (!this.loaded) return
    this.waitingCommands.push(run)
    this.catchUp()
  }

  private catchUp(): void {
    while (!this.howl._playLock && this.waitingCommands.length > 0) this.waitingCommands.shift()?.()
    this.tellBoostContext()
  }

  private startHowl(): void {
    this.level.tellLibrary()
    this.howl.play()
  }

  private moveTo(positionMs: number): void {
    for (const { _id } of this.howl._sounds) this.howl.seek(positionMs / 1000, _id)
  }

  private playIfWaitingForContext(): void {
    if (this.waitsForContext) this.play()
  }

  private tellBoostContext(): void {
    if (!this.boostSource) return
    if (this.playing || (this.shouldSound && this.starting)) this.boost.markPlaying(this)
    else this.boost.markIdle(this)
  }
}

function isContextRunning(): boolean {
  return OpenHowler.state === 'running' && OpenHowler.ctx.state !== 'interrupted'
}

/** Reroutes the source through a new gain node to the speakers. On a failure it is put on `plainOutput`. */
function insertOutputGain(source: AudioNode, plainOutput: AudioNode): OutputGain {
  try {
    const node = source.context.createGain()
    source.disconnect()
    source.connect(node).connect(source.context.destination)
    return {
      set(gain) {
        node.gain.value = gain
      },
      disconnect() {
        attempt(() => source.disconnect())
        attempt(() => node.disconnect())
      },
    }
  } catch (error) {
    attempt(() => {
      source.disconnect()
      source.connect(plainOutput)
    })
    throw error
  }
}
