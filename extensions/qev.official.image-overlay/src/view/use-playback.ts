import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { effectiveEnterMs, effectiveExitMs, type OverlayOptions } from '../options/options'

interface Playback {
  /** The index of the image that is shown. */
  current: number
  /** The index of the image that is still leaving beneath it. */
  outgoing?: number
  /** The whole overlay is playing its exit motion. */
  leaving: boolean
}

/** Steps through an overlay's images, by `step` or the hold timer, and calls `onClosed` when the last one has left. */
export function usePlayback(options: OverlayOptions, onClosed: () => void): Playback & { step(): void } {
  const [playback, setPlayback] = useState<Playback>({ current: 0, leaving: false })
  const { current, outgoing, leaving } = playback
  const step = useCallback(() => setPlayback((before) => stepped(before, options)), [options])

  const shownMs = (current === 0 ? options.delayMs : 0) + effectiveEnterMs(options) + options.holdMs
  const exitMs = effectiveExitMs(options)
  useTimer(options.holdMs > 0 && !leaving ? current : undefined, shownMs, step)
  useTimer(outgoing, exitMs, () => setPlayback((before) => ({ ...before, outgoing: undefined })))
  useTimer(leaving ? current : undefined, exitMs, onClosed)

  return { ...playback, step }
}

function stepped(playback: Playback, options: OverlayOptions): Playback {
  const { current, leaving } = playback
  if (leaving) return playback
  if (current === options.images.length - 1) return { ...playback, leaving: true }
  return { current: current + 1, outgoing: effectiveExitMs(options) > 0 ? current : undefined, leaving }
}

/** Starts anew for each image index, and does not run without one. */
function useTimer(imageIndex: number | undefined, afterMs: number, callback: () => void): void {
  const fire = useEffectEvent(callback)
  useEffect(() => {
    if (imageIndex === undefined) return
    const timer = setTimeout(() => fire(), afterMs)
    return () => clearTimeout(timer)
  }, [imageIndex, afterMs])
}
