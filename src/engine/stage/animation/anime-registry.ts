import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { type LibraryAnimation, startDelay, totalDuration } from '@engine/base/animation-library'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { finiteOr } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import type { PreviewAnimationHandle, PreviewAnimationSource } from '@engine/types/render'

const log = createLogger('[PerformanceAnime]')

/** From this many on, finished animations are dropped before another is tracked. */
const PRUNE_THRESHOLD = 64

const registries = new WeakMap<PerformanceClock, PausableAnimeRegistry>()

/** The animation library runs on its own time. This makes its animations stop with a clock, and lets previews seek them. */
export class PausableAnimeRegistry implements PreviewAnimationSource {
  private readonly tracked = new Map<LibraryAnimation, () => boolean>()
  private readonly pausedByClock = new Set<LibraryAnimation>()
  private readonly subscriptions: (() => void)[]

  constructor(private readonly clock: PerformanceClock) {
    this.subscriptions = [
      clock.subscribe(({ paused }) => (paused ? this.pauseAll() : this.resumeAll())),
      registerPerformancePreviewAnimationSource(clock, this),
    ]
  }

  /** Track an animation after starting it. `alive` says whether its owner still wants it. */
  track(animation: LibraryAnimation, alive: () => boolean = () => true): void {
    if (this.tracked.size >= PRUNE_THRESHOLD) this.prune()
    this.tracked.set(animation, alive)
    if (this.clock.isPaused()) this.pauseIfRunning(animation)
  }

  getTrackedCount(): number {
    return this.tracked.size
  }

  getPausedCount(): number {
    return this.pausedByClock.size
  }

  listPreviewAnimations(): PreviewAnimationHandle[] {
    const live = [...this.tracked.keys()].filter((animation) => this.isLive(animation))
    return live.map((animation) => this.previewHandle(animation))
  }

  dispose(): void {
    for (const unsubscribe of this.subscriptions) unsubscribe()
    this.tracked.clear()
    this.pausedByClock.clear()
  }

  private pauseAll(): void {
    this.prune()
    for (const animation of [...this.tracked.keys()]) this.pauseIfRunning(animation)
  }

  private resumeAll(): void {
    const paused = [...this.pausedByClock]
    this.pausedByClock.clear()
    for (const animation of paused) {
      if (animation.paused && this.isLive(animation)) tolerate('恢复动画失败（忽略）', () => animation.resume())
    }
  }

  /** What its owner has paused is the owner's to resume. */
  private pauseIfRunning(animation: LibraryAnimation): void {
    if (this.pausedByClock.has(animation) || animation.paused || !this.isLive(animation)) return
    tolerate('暂停动画失败（忽略）', () => this.pausedByClock.add(animation.pause()))
  }

  private prune(): void {
    for (const animation of this.tracked.keys()) {
      if (!this.pausedByClock.has(animation) && !this.isLive(animation)) this.tracked.delete(animation)
    }
  }

  private isLive(animation: LibraryAnimation): boolean {
    if (animation.cancelled || animation.completed) return false
    try {
      return this.tracked.get(animation)?.() ?? false
    } catch {
      return false
    }
  }

  private previewHandle(animation: LibraryAnimation): PreviewAnimationHandle {
    const isAlive = () => this.isLive(animation)
    const delay = startDelay(animation)
    const duration = totalDuration(animation)
    return {
      key: animation,
      isAlive,
      seek(elapsedMs) {
        const time = Math.max(0, finiteOr(elapsedMs, 0) - delay)
        if (isAlive()) tolerate('预览快进动画失败（忽略）', () => animation.seek(time))
      },
      overshoot: (elapsedMs) => Math.max(0, elapsedMs - delay - duration),
      settle() {
        if (isAlive() && Number.isFinite(duration)) tolerate('预览补完动画失败（忽略）', () => animation.seek(duration))
      },
    }
  }
}

export function getPerformanceAnimeRegistry(clock: PerformanceClock): PausableAnimeRegistry {
  return getOrCreate(registries, clock, () => new PausableAnimeRegistry(clock))
}

function tolerate(warning: string, step: () => void): void {
  attempt(step, (error) => log.warn(warning, error))
}
