import { createLogger } from '@engine/base/log'
import { sleep } from '@engine/base/signals'
import type { SceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'
import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'

const log = createLogger('[gallery]')

/** How an album goes from one picture to the next. */
export interface CGAlbumTransition {
  mode: SceneTransitionMode
  /** 0 for an album that switches at once. */
  durationMs: number
  options?: SceneTransitionOptions
}

interface Playback extends CGAlbumTransition {
  /** There is a frame to leave. */
  active: boolean
  /** Rises with every switch, and so starts the next transition. */
  generation: number
  resolveAssetUrl(path: string): string
  onFinished(): void
}

/** Plays the transition between the two frames of the returned container, which are marked with `data-cg-frame`. */
export function useCGAlbumTransition(playback: Playback): RefObject<HTMLDivElement | null> {
  const { active, generation } = playback
  const hostRef = useRef<HTMLDivElement>(null)

  const play = useEffectEvent(async (signal: AbortSignal) => {
    const host = hostRef.current
    const from = host?.querySelector<HTMLElement>('[data-cg-frame="previous"]')
    const to = host?.querySelector<HTMLElement>('[data-cg-frame="current"]')
    if (!host || !from || !to) return

    const { mode, durationMs, options, resolveAssetUrl, onFinished } = playback
    if (host.getBoundingClientRect().width === 0) {
      await sleep(durationMs, signal)
    } else {
      try {
        const { playCGAlbumTransition } = await import('./transition/transition-player')
        if (signal.aborted) return
        const running = playCGAlbumTransition({ host, from, to, mode, durationMs, options, resolveAssetUrl })
        signal.addEventListener('abort', () => running.dispose(), { once: true })
        await running.finished
      } catch (error) {
        log.warn('图集转场加载失败', error)
      }
    }
    if (!signal.aborted) onFinished()
  })

  // The player takes over before the first paint. Its last picture stays until the album has drawn the new frame, and
  // the cleanup of a layout effect runs in that same drawing.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every switch has a transition of its own.
  useLayoutEffect(() => {
    if (!active) return
    const over = new AbortController()
    void play(over.signal)
    return () => over.abort()
  }, [active, generation])

  return hostRef
}
