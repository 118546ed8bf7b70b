import { attempt, errorMessage } from '@engine/base/errors'
import type { SoundUsage } from '@engine/types/sound'
import type { AudioPlayer } from './library/audio-library'

/** Long enough for a piece of music on a slow line; a file that never answers must not hold the story for ever. */
export const AUDIO_PRELOAD_TIMEOUT_MS = 30_000

/** A file loaded ahead of its play. It lives until a play adopts its player or the last of its signals aborts. */
class PreparedAudio {
  /** Settles once: on load, load error, time-out or disposal. Adoption does not stop the time limit. */
  readonly ready: Promise<void>

  private readonly abortHandlers = new Map<AbortSignal, () => void>()
  private readonly loadWatchers: (() => void)[] = []
  private outcome?: { resolve(): void; reject(reason: unknown): void }
  private isDetached = false

  constructor(
    readonly player: AudioPlayer,
    private readonly onDetach: () => void,
  ) {
    this.ready = new Promise((resolve, reject) => {
      this.outcome = { resolve, reject }
    })
  }

  load(uri: string): void {
    const timer = setTimeout(() => this.fail(new Error(`音频预加载超时: ${uri}`)), AUDIO_PRELOAD_TIMEOUT_MS)
    this.loadWatchers.push(
      () => clearTimeout(timer),
      this.player.on('load', () => {
        this.stopWatchingLoad()
        this.outcome?.resolve()
      }),
      this.player.on('loaderror', ({ error }) =>
        this.fail(new Error(`音频预加载失败: ${uri} (${errorMessage(error)})`)),
      ),
    )
    attempt(
      () => this.player.load(),
      (error) => this.fail(error),
    )
  }

  retain(signal: AbortSignal): void {
    if (this.abortHandlers.has(signal)) return
    const onAbort = () => {
      this.abortHandlers.delete(signal)
      if (this.abortHandlers.size === 0) this.dispose(signal.reason)
    }
    this.abortHandlers.set(signal, onAbort)
    signal.addEventListener('abort', onAbort, { once: true })
  }

  /** Leaves the player to another owner. */
  detach(): void {
    this.isDetached = true
    for (const [signal, onAbort] of this.abortHandlers) signal.removeEventListener('abort', onAbort)
    this.abortHandlers.clear()
    this.onDetach()
  }

  dispose(reason: unknown): void {
    this.detach()
    this.reject(reason)
    this.player.unload()
  }

  private fail(reason: unknown): void {
    if (this.isDetached) this.reject(reason)
    else this.dispose(reason)
  }

  private reject(reason: unknown): void {
    this.stopWatchingLoad()
    this.outcome?.reject(reason)
  }

  private stopWatchingLoad(): void {
    for (const stopWatching of this.loadWatchers.splice(0)) stopWatching()
  }
}

/** The files that were loaded ahead, by their resolved address. */
export class PreparedAudios {
  private readonly byAddress = new Map<string, PreparedAudio>()

  constructor(private readonly createPlayer: (address: string, usage?: SoundUsage) => AudioPlayer) {}

  prepare(address: string, uri: string, signal: AbortSignal, usage?: SoundUsage): Promise<void> {
    const running = this.byAddress.get(address)
    if (running) {
      running.retain(signal)
      return running.ready
    }
    const prepared = new PreparedAudio(this.createPlayer(address, usage), () => this.byAddress.delete(address))
    this.byAddress.set(address, prepared)
    prepared.retain(signal)
    prepared.load(uri)
    return prepared.ready
  }

  /** Hands the file's player over to the caller, who must unload it. */
  adopt(address: string): PreparedAudio | undefined {
    const prepared = this.byAddress.get(address)
    prepared?.detach()
    return prepared
  }

  disposeAll(reason: unknown): void {
    for (const prepared of [...this.byAddress.values()]) prepared.dispose(reason)
  }
}
