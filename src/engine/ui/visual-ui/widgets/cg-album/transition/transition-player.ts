import { sleep } from '@engine/base/signals'
import type { SceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'

export interface CGAlbumTransitionRequest {
  /** Holds both frames; the canvas that shows the transition is laid over it. */
  host: HTMLElement
  from: HTMLElement
  to: HTMLElement
  mode: SceneTransitionMode
  durationMs: number
  options?: SceneTransitionOptions
  resolveAssetUrl(path: string): string
}

export interface CGAlbumPlayback {
  /** Never rejects. The last picture stays until `dispose`, so that the album can show its new frame beneath it. */
  finished: Promise<void>
  /** Ends the transition at once and gives the page back as it was. */
  dispose(): void
}

export function playCGAlbumTransition({ durationMs }: CGAlbumTransitionRequest): CGAlbumPlayback {
  const over = new AbortController()
  return { finished: sleep(durationMs, over.signal), dispose: () => over.abort() }
}
