import { createTimer, type LibraryAnimation } from '@engine/base/animation-library'
import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import type { QEVEngine } from '@engine/types/engine'
import { getPerformanceAnimeRegistry } from './anime-registry'

const log = createLogger('[AnimationSystem]')
const removalLog = createLogger('[RemoveRecordedAnimation]')

/** An animation as a function of time. */
export interface Motion {
  /** Of one round, in milliseconds; infinite for a motion that never gets through it. */
  duration: number
  /** Extra rounds. */
  loop: number
  /** Shows the state at a time within the round. */
  render(timeMs: number): void
  /** False once there is nothing left to move. An endless motion would otherwise keep the page drawing. */
  hasTarget(): boolean
  /** Called once, however it ends. */
  end?(): void
}

/** The animations under one id. */
type RecordedAnimationGroup = Map<LibraryAnimation, { motion: Motion; resolve(): void }>

/** Plays motions on the animation library and keeps them by id, so that they can be replaced and cancelled. */
export class RecordedAnimations {
  private readonly groups = new Map<string, RecordedAnimationGroup>()
  private hasStepped = false
  private releaseTicker?: () => void

  constructor(private readonly engine: QEVEngine) {}

  /** Joins whatever runs under the id. Resolves when the motion ends or is cancelled, and never rejects. */
  play(id: string, motion: Motion): Promise<void> {
    // Not a frame later: in a replay the next operation follows at once, and would cancel it unplayed.
    if (motion.duration <= 0) {
      this.render(id, motion, 0)
      motion.end?.()
      return Promise.resolve()
    }
    const animation = createTimer({
      duration: motion.duration,
      loop: motion.loop,
      autoplay: false,
      onUpdate: (timer) => {
        if (!this.isRecorded(id, timer) || timer.currentTime >= timer.duration) return
        this.keepTickerAwake()
        if (!this.render(id, motion, timer.iterationCurrentTime)) this.end(id, timer)
      },
      onComplete: (timer) => {
        if (this.isRecorded(id, timer)) this.render(id, motion, motion.duration)
        this.end(id, timer)
      },
    })
    const ended = createDeferred()
    getOrCreate(this.groups, id, () => new Map()).set(animation, { motion, resolve: ended.resolve })
    animation.play()
    const registry = getPerformanceAnimeRegistry(this.engine.getPerformanceAnimationClock())
    registry.track(animation, () => this.isRecorded(id, animation))
    return ended.promise
  }

  /** What runs under the id ends, unless it has values left to take to their end. An endless one stops whole. */
  replace(id: string, motion: Motion): Promise<void> {
    for (const [animation, { motion: earlier }] of [...(this.groups.get(id) ?? [])]) {
      if (isEndless(earlier) || !earlier.hasTarget()) this.end(id, animation)
    }
    return this.play(id, motion)
  }

  /** Every value jumps to its end. An endless animation goes on. */
  finish(id: string): void {
    for (const [animation, { motion }] of [...(this.groups.get(id) ?? [])]) {
      if (isEndless(motion)) continue
      this.render(id, motion, motion.duration)
      this.end(id, animation)
    }
  }

  finishAll(): void {
    for (const id of [...this.groups.keys()]) this.finish(id)
  }

  /** Every value stays where it stands. */
  remove(id: string): void {
    const group = this.groups.get(id)
    if (!group) return
    for (const animation of [...group.keys()]) {
      removalLog.debug(() => `Animation ${animation.id} for id [${id}] removed`)
      this.end(id, animation)
    }
    removalLog.debug(() => `Animation for id [${id}] removed`)
  }

  removeAll(): void {
    for (const id of [...this.groups.keys()]) this.remove(id)
  }

  private isRecorded(id: string, animation: LibraryAnimation): boolean {
    return this.groups.get(id)?.has(animation) ?? false
  }

  /** Returns whether the motion can go on. All animations of the page share one loop, which an error would break. */
  private render(id: string, motion: Motion, timeMs: number): boolean {
    if (!motion.hasTarget()) return false
    try {
      motion.render(timeMs)
      return true
    } catch (error) {
      log.error(`动画更新失败 id=${id}`, error)
      return false
    }
  }

  /**
   * The library steps ahead of the stage's ticker in each frame. A ticker that fell asleep after drawing would be
   * woken too late for the next one, and every other step would go undrawn. It sleeps after a frame without a step.
   */
  private keepTickerAwake(): void {
    this.hasStepped = true
    this.releaseTicker ??= this.engine.onBeforeRenderFrame(() => {
      if (!this.hasStepped) {
        this.releaseTicker?.()
        this.releaseTicker = undefined
      }
      this.hasStepped = false
    })
  }

  private end(id: string, animation: LibraryAnimation): void {
    const group = this.groups.get(id)
    const recorded = group?.get(animation)
    if (!group || !recorded) return
    group.delete(animation)
    if (group.size === 0) this.groups.delete(id)
    attempt(
      () => animation.cancel(),
      (error) => log.warn(`cancel 动画失败 id=${id}`, error),
    )
    recorded.motion.end?.()
    recorded.resolve()
  }
}

function isEndless({ duration, loop }: Motion): boolean {
  return !Number.isFinite(duration) || !Number.isFinite(loop)
}

/** The library would repeat for ever on -1, and a story that waits for it would hang. */
export function normalizeLoop(loop: number | undefined): number {
  return Math.max(0, Math.floor(Number(loop)) || 0)
}
