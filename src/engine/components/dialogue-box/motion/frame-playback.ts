import { scheduleLongTimeout } from '@engine/base/timeouts'
import type { MotionFrame } from '@engine/ui/visual-ui/motion'
import type { OwnedStyle } from './owned-style'

/** Two frames: the time an animation gets to report its own end before the timer does. */
const MOTION_END_GRACE_MS = 34

export interface FramePlayback {
  from: MotionFrame
  to: MotionFrame
  easing: string
  durationMs: number
  delayMs: number
  /** For an element that joins a motion under way. */
  elapsedMs: number
}

export function remainingMs({ delayMs, durationMs, elapsedMs }: FramePlayback): number {
  return Math.max(0, delayMs + durationMs - elapsedMs)
}

/** Plays from one frame to another and is sure to report the end, also after a stay in the background. Returns the stop. */
export function playFrames(
  element: HTMLElement,
  style: OwnedStyle,
  playback: FramePlayback,
  onEnd: () => void,
): () => void {
  const moves = playback.durationMs > 0
  const deadline = Date.now() + remainingMs(playback)
  const endIfOverdue = () => {
    if (document.visibilityState === 'visible' && Date.now() >= deadline) onEnd()
  }

  style.writeFrame(playback.from)
  const animation = moves ? startAnimation(element, playback) : null
  if (animation) animation.onfinish = animation.oncancel = onEnd
  else if (moves) startTransition(element, style, playback)
  const cancelTimer = scheduleLongTimeout(onEnd, remainingMs(playback) + (moves ? MOTION_END_GRACE_MS : 0))
  document.addEventListener('visibilitychange', endIfOverdue)

  return () => {
    cancelTimer()
    document.removeEventListener('visibilitychange', endIfOverdue)
    style.restore('transition')
    if (!animation) return
    animation.onfinish = animation.oncancel = null
    animation.cancel()
  }
}

function startAnimation(element: HTMLElement, playback: FramePlayback): Animation | null {
  const { from, to, easing, durationMs: duration, delayMs: delay, elapsedMs } = playback
  try {
    const animation = element.animate([{ ...from }, { ...to }], { duration, delay, easing, fill: 'both' })
    if (elapsedMs > 0) animation.currentTime = elapsedMs
    return animation
  } catch {
    return null
  }
}

function startTransition(element: HTMLElement, style: OwnedStyle, playback: FramePlayback): void {
  const timing = `${playback.durationMs}ms ${playback.easing} ${Math.max(0, playback.delayMs - playback.elapsedMs)}ms`
  // Makes the start frame take effect, before there is a transition that would glide to it.
  element.getBoundingClientRect()
  style.write('transition', `opacity ${timing}, transform ${timing}, filter ${timing}`)
  style.writeFrame(playback.to)
}
