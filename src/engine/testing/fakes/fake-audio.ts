import type {
  AudioLibrary,
  AudioPlayer,
  AudioPlayerEvents,
  AudioPlayerOptions,
  OutputGain,
} from '@engine/application/sound/library/audio-library'
import { NanoEvent } from '@engine/base/nano-event'
import { clamp01, lerp } from '@engine/base/numbers'

export const FAKE_LOAD_MS = 50
export const FAKE_DURATION_MS = 10_000

/** The audio library on plain timers, for `vi.useFakeTimers()`. Every file loads, unless its name has "missing" in it. */
export class FakeAudio implements AudioLibrary {
  readonly players: FakeAudioPlayer[] = []
  globalVolume = 1
  /** How long a player takes from `play` to sounding. */
  startDelayMs = 0
  refusesStreams = false
  private isBlocked = true
  private readonly gestures = new NanoEvent<{ press: [wasBlocked: boolean] }>()

  readonly createPlayer = (options: AudioPlayerOptions) => {
    const player = new FakeAudioPlayer(this, options)
    this.players.push(player)
    return player
  }
  readonly setGlobalVolume = (volume: number) => {
    this.globalVolume = volume
  }
  readonly getContext = (): AudioContext | undefined => undefined
  readonly isSafeHtml5BoostSource = (address: string) => !address.includes('foreign')
  readonly unlockOnGestures = (listener: (wasBlocked: boolean) => void) => this.gestures.on('press', listener)

  press(): void {
    this.refusesStreams = false
    const wasBlocked = this.isBlocked
    this.isBlocked = false
    this.gestures.emit('press', wasBlocked)
  }

  /** The newest player of that file. */
  player(file: string): FakeAudioPlayer {
    const player = this.players.filter((candidate) => candidate.file === file).at(-1)
    if (!player) throw new Error(`No player was made for ${file}`)
    return player
  }

  /** What comes out of the speakers: the loudness of each playing file, to two decimals. */
  heard(): Record<string, number> {
    const playing = this.players.filter((player) => player.playing)
    return Object.fromEntries(playing.map(({ file, loudness }) => [file, Math.round(loudness * 100) / 100]))
  }

  loadedFiles(): string[] {
    return this.players.filter(({ loaded }) => loaded).map(({ file }) => file)
  }
}

export class FakeAudioPlayer implements AudioPlayer {
  readonly file: string
  readonly streaming: boolean
  readonly corsPrimed = false
  readonly durationMs = FAKE_DURATION_MS
  loaded = false
  starting = false
  loop: boolean
  starts = 0

  private readonly events = new NanoEvent<AudioPlayerEvents>()
  private timer?: ReturnType<typeof setTimeout>
  private restingPositionMs = 0
  private playingSince?: number
  private ramp = { from: 1, to: 1, at: 0, durationMs: 0 }
  private muted = false
  private gain?: number

  constructor(
    private readonly library: FakeAudio,
    options: AudioPlayerOptions,
  ) {
    this.file = options.address.slice(options.address.lastIndexOf('/') + 1)
    this.streaming = options.streaming
    this.loop = options.loop
    this.setVolume(options.volume)
  }

  get playing(): boolean {
    return this.playingSince !== undefined
  }

  get positionMs(): number {
    return this.restingPositionMs + Date.now() - (this.playingSince ?? Date.now())
  }

  get volume(): number {
    const { from, to, at, durationMs } = this.ramp
    return durationMs > 0 ? lerp(from, to, clamp01((Date.now() - at) / durationMs)) : to
  }

  get loudness(): number {
    const bypassesGlobalVolume = !this.streaming && this.gain !== undefined
    return this.muted ? 0 : this.volume * (this.gain ?? 1) * (bypassesGlobalVolume ? 1 : this.library.globalVolume)
  }

  on<Name extends keyof AudioPlayerEvents>(event: Name, handler: (...args: AudioPlayerEvents[Name]) => void) {
    return this.events.on(event, handler)
  }

  load(): void {
    this.timer = setTimeout(() => {
      this.loaded = !this.file.includes('missing')
      if (this.loaded) this.events.emit('load')
      else this.events.emit('loaderror', { error: 4 })
    }, FAKE_LOAD_MS)
  }

  /** The connection is lost in the middle of a stream. */
  breakOff(): void {
    this.events.emit('loaderror', { error: 2 })
  }

  unload(): void {
    this.halt()
    this.loaded = false
  }

  play(): void {
    if (!this.loaded || this.playing || this.starting) return
    if (this.streaming && this.library.refusesStreams) {
      setTimeout(() => this.events.emit('playerror', { error: 'refused' }))
      return
    }
    this.starts++
    this.starting = this.library.startDelayMs > 0
    if (this.starting) this.timer = setTimeout(() => this.run(), this.library.startDelayMs)
    else this.run()
  }

  pause(): void {
    if (!this.loaded) return
    this.halt()
    this.setVolume(this.ramp.to)
  }

  stop(): void {
    if (!this.loaded) return
    this.pause()
    this.restingPositionMs = 0
    setTimeout(() => this.events.emit('stop'))
  }

  seek(positionMs: number): void {
    const wasPlaying = this.playing
    if (wasPlaying) this.halt()
    this.restingPositionMs = positionMs
    if (wasPlaying) this.run()
  }

  setLoop(loop: boolean): void {
    this.loop = loop
  }

  setVolume(volume: number): void {
    this.fade(volume, volume, 0)
  }

  fade(from: number, to: number, durationMs: number): void {
    this.ramp = { from, to, at: Date.now(), durationMs }
  }

  isFadingTo(volume: number): boolean {
    return this.ramp.to === volume && this.volume !== volume
  }

  muteMediaElement(muted: boolean): void {
    this.muted = this.streaming && muted
  }

  connectOutput(): OutputGain {
    const set = (gain: number) => {
      this.gain = gain
    }
    set(1)
    return { set, disconnect: () => set(0) }
  }

  async prepareOutput(): Promise<void> {}

  private run(): void {
    this.starting = false
    this.playingSince = Date.now()
    this.timer = setTimeout(() => {
      this.halt()
      this.restingPositionMs = 0
      if (this.loop) this.run()
      this.events.emit('end')
    }, this.durationMs - this.restingPositionMs)
  }

  private halt(): void {
    clearTimeout(this.timer)
    this.restingPositionMs = this.positionMs
    this.playingSince = undefined
    this.starting = false
  }
}
