import { PausableAnimeRegistry } from '@engine/stage/animation/anime-registry'
import { vi } from 'vitest'

const FRAME_MS = 16

/** The animation library keeps the real clock that it found on loading. This puts its animations on the fake timers. */
export function stepAnimationsByTimers(): void {
  vi.spyOn(PausableAnimeRegistry.prototype, 'track').mockImplementation((animation, isAlive) => {
    animation.pause()
    let elapsedMs = 0
    const timer = setInterval(() => {
      elapsedMs += FRAME_MS
      if (isAlive?.()) animation.seek(elapsedMs)
      else clearInterval(timer)
    }, FRAME_MS)
  })
}
