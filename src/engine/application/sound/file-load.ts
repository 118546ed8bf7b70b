import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import type { AudioPlayer, AudioPlayerFailure } from './library/audio-library'

/** Skip mode leaves a line long before this, and its voice need not travel at all. */
const SKIPPED_LINE_MS = 300

interface FileLoadOutcome {
  onLoaded: () => void
  onFailed: (failure: AudioPlayerFailure) => void
}

export function loadFile(audio: AudioPlayer, { onLoaded, onFailed }: FileLoadOutcome): void {
  audio.on('load', onLoaded)
  audio.on('loaderror', onFailed)
  attempt(
    () => audio.load(),
    (error) => onFailed({ error }),
  )
}

export function awaitPreload(audio: AudioPlayer, ready: Promise<void>, { onLoaded, onFailed }: FileLoadOutcome): void {
  ready.then(
    () => {
      // A stream can still break off, and the preload has stopped listening.
      audio.on('loaderror', onFailed)
      onLoaded()
    },
    (error: unknown) => onFailed({ error }),
  )
}

export interface VoiceLoadSurroundings {
  /** Lets a fetch go before those that are ahead of the story. */
  giveWayTo: (urgentFetch: Promise<unknown>) => void
  isSkipping: () => boolean
}

/** The line waits for its voice, so the files of later lines give way to it. */
export class VoiceLoad {
  private readonly ended = createDeferred()
  private timer?: ReturnType<typeof setTimeout>
  private hasBegun = false

  constructor(
    private readonly surroundings: VoiceLoadSurroundings,
    private readonly load: () => void,
  ) {}

  /** Not yet: the line may be skipped. */
  get isHeld(): boolean {
    return !this.hasBegun
  }

  start(): void {
    if (this.surroundings.isSkipping()) this.timer = setTimeout(() => this.begin(), SKIPPED_LINE_MS)
    else this.begin()
  }

  end(): void {
    clearTimeout(this.timer)
    this.ended.resolve()
  }

  private begin(): void {
    this.hasBegun = true
    this.surroundings.giveWayTo(this.ended.promise)
    this.load()
  }
}
