import { useCallback, useEffect, useEffectEvent } from 'react'
import { effectiveEnterMs, effectiveExitMs } from '../options/options'
import type { OverlayEntry, OverlayStore } from '../store'

export interface Playback {
  /** The index of the image that is shown. */
  current: number
  /** The index of the image that is still leaving beneath it. */
  outgoing?: number
  /** The whole overlay is playing its exit motion. */
  leaving: boolean
  /** When the last step was, by `performance.now()`. */
  sinceMs: number
}

/** Steps through an overlay's images by the hold timer, and calls `onClosed` when the last one has left. */
export function usePlayback(store: OverlayStore, entry: OverlayEntry, onClosed: () => void): () => void {
  const { overlayId, delayMs, holdMs, playback } = entry
  const { current, outgoing, leaving, sinceMs } = playback
  const step = useCallback(() => store.play(overlayId, stepped), [store, overlayId])

  const shownMs = (current === 0 ? delayMs : 0) + effectiveEnterMs(entry) + holdMs
  const exitEndMs = sinceMs + effectiveExitMs(entry)
  useTimer(holdMs > 0 && !leaving ? sinceMs + shownMs : undefined, step)
  useTimer(outgoing === undefined ? undefined : exitEndMs, () =>
    store.play(overlayId, (latest) => ({ ...latest.playback, outgoing: undefined })),
  )
  useTimer(leaving ? exitEndMs : undefined, onClosed)
  return step
}

function stepped(entry: OverlayEntry): Playback {
  const { current, leaving } = entry.playback
  if (leaving) return entry.playback
  const sinceMs = performance.now()
  if (current === entry.images.length - 1) return { ...entry.playback, leaving: true, sinceMs }
  return { current: current + 1, outgoing: effectiveExitMs(entry) > 0 ? current : undefined, leaving, sinceMs }
}

/** Does not run without a time, which is one of `performance.now()`. */
function useTimer(atMs: number | undefined, callback: () => void): void {
  const fire = useEffectEvent(callback)
  useEffect(() => {
    if (atMs === undefined) return
    const timer = setTimeout(() => fire(), atMs - performance.now())
    return () => clearTimeout(timer)
  }, [atMs])
}
