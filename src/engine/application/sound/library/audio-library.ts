interface SoundSourceOptions {
  address: string
  /** Plays through a media element instead of downloading and decoding the whole file. */
  streaming: boolean
}

export interface AudioPlayerOptions extends SoundSourceOptions {
  loop: boolean
  volume: number
}

export interface AudioPlayerFailure {
  soundId?: number | null
  /** A media element's error code, or a text. */
  error: unknown
}

export interface AudioPlayerEvents {
  load: []
  loaderror: [failure: AudioPlayerFailure]
  /** Once for every pass of a loop. */
  end: []
  stop: []
  playerror: [failure: AudioPlayerFailure]
}

/** The gain node between one player and the speakers. */
export interface OutputGain {
  set(gain: number): void
  disconnect(): void
}

/** One file, sounding at most once at a time. Its events always arrive in a later task. */
export interface AudioPlayer {
  /** Can turn true while loading: a file that cannot be downloaded is tried as a stream. */
  readonly streaming: boolean
  /** Its media element was given anonymous cross-origin access, so an audio graph may hear it. */
  readonly corsPrimed: boolean
  readonly loaded: boolean
  /** Told to play, but not sounding yet. Before the first click this can last indefinitely. */
  readonly starting: boolean
  readonly playing: boolean
  /** 0 while unknown. */
  readonly durationMs: number
  readonly positionMs: number | undefined
  readonly loop: boolean
  readonly volume: number

  on<Name extends keyof AudioPlayerEvents>(event: Name, handler: (...args: AudioPlayerEvents[Name]) => void): () => void
  load(): void
  unload(): void
  /** From where it was paused or positioned. */
  play(): void
  pause(): void
  stop(): void
  seek(positionMs: number): void
  setLoop(loop: boolean): void
  /** Ends a running fade. Takes effect at once, also while loading or starting. */
  setVolume(volume: number): void
  fade(from: number, to: number, durationMs: number): void
  isFadingTo(volume: number): boolean

  /** Does nothing to a decoded player. */
  muteMediaElement(muted: boolean): void
  /**
   * Gives the loaded player a gain node of its own. A decoded player thereby leaves the library's global volume
   * behind; a streaming one keeps it. Throws when the graph cannot be built, leaving the plain output in place.
   */
  connectOutput(): OutputGain
  /** Wakes the audio context of a boosted stream. Never fails. */
  prepareOutput(): Promise<void>
}

/** What the sound system needs of the audio playback library. The page has one. */
export interface AudioLibrary {
  createPlayer(options: AudioPlayerOptions): AudioPlayer
  setGlobalVolume(volume: number): void
  /** The context that decoded sounds play in, or undefined where the browser has none. */
  getContext(): AudioContext | undefined
  /** Whether a stream from this address stays audible inside an audio graph. */
  isSafeHtml5BoostSource(address: string): boolean
  /**
   * Wakes blocked audio at every press, then calls the listener. `wasBlocked` is true at the beginning of a press before
   * which the browser let nothing sound. Returns the remover.
   */
  unlockOnGestures(listener: (wasBlocked: boolean) => void): () => void
}
