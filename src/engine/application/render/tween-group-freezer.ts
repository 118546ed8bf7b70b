import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { finiteOr } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import { type Tween, type TweenGroup, tweenNow, tweenTiming } from '@engine/base/tweens'
import type { PreviewAnimationHandle, PreviewAnimationSource } from '@engine/types/render'
import { registerPerformancePreviewAnimationSource } from './preview-animations'

const log = createLogger('[TweenGroupFreezer]')

const freezers = new WeakMap<TweenGroup, TweenGroupFreezer>()

/** Makes a group follow a clock. Layers leave a frozen group alone; on thaw its tweens go on as if no time passed. */
class TweenGroupFreezer implements PreviewAnimationSource {
  private frozenAt: number | undefined
  private readonly addedWhileFrozen = new Map<Tween, number>()
  private readonly previewOffsets = new WeakMap<Tween, number>()
  /** Moving a tween takes it out of the group and back, which must not count as a new tween. */
  private shifting = false
  private readonly subscriptions: (() => void)[]

  constructor(
    private readonly group: TweenGroup,
    clock: PerformanceClock,
  ) {
    this.subscriptions = [
      group.onAdd((tween) => this.noteAdded(tween)),
      clock.subscribe(({ paused }) => (paused ? this.freeze() : this.thaw())),
      registerPerformancePreviewAnimationSource(clock, this),
    ]
    if (clock.isPaused()) this.freeze()
  }

  isFrozen(): boolean {
    return this.frozenAt !== undefined
  }

  listPreviewAnimations(): PreviewAnimationHandle[] {
    return this.group
      .getAll()
      .filter((tween) => tween.isPlaying())
      .map((tween) => this.previewHandle(tween))
  }

  dispose(): void {
    this.thaw()
    for (const unsubscribe of this.subscriptions) unsubscribe()
    if (freezers.get(this.group) === this) freezers.delete(this.group)
  }

  private freeze(): void {
    this.frozenAt ??= tweenNow()
  }

  private thaw(): void {
    if (!this.isFrozen()) return
    const now = tweenNow()
    for (const tween of this.group.getAll()) {
      const stoppedAt = this.timeOf(tween)
      if (now <= stoppedAt) continue
      attempt(
        () => this.shift(tween, stoppedAt, now - stoppedAt),
        (error) => log.warn('补间后移失败（忽略）', error),
      )
    }
    this.frozenAt = undefined
    this.addedWhileFrozen.clear()
  }

  private noteAdded(tween: Tween): void {
    if (this.shifting || !this.isFrozen() || this.addedWhileFrozen.has(tween)) return
    this.addedWhileFrozen.set(tween, tweenNow())
  }

  /** The time at which the tween stands. */
  private timeOf(tween: Tween): number {
    return this.addedWhileFrozen.get(tween) ?? this.frozenAt ?? tweenNow()
  }

  /** The library has no setter for a tween's start, but adds the length of a pause to it. */
  private shift(tween: Tween, at: number, laterByMs: number): void {
    this.shifting = true
    try {
      tween.pause(at).resume(at + laterByMs)
    } finally {
      this.shifting = false
    }
  }

  private previewHandle(tween: Tween): PreviewAnimationHandle {
    const isAlive = () => tween.isPlaying() && this.group.getAll().includes(tween)
    return {
      key: tween,
      isAlive,
      seek: (elapsedMs) => {
        if (isAlive()) this.seekTween(tween, elapsedMs)
      },
      overshoot: (elapsedMs) => {
        const timing = tweenTiming(tween)
        return timing ? Math.max(0, elapsedMs - timing.delay - timing.duration) : 0
      },
      settle: () => {
        if (isAlive()) this.group.settle(tween)
      },
    }
  }

  private seekTween(tween: Tween, elapsedMs: number): void {
    const offset = Math.max(0, finiteOr(elapsedMs, 0))
    const step = offset - (this.previewOffsets.get(tween) ?? 0)
    this.previewOffsets.set(tween, offset)
    const time = this.timeOf(tween)
    try {
      if (step !== 0) this.shift(tween, time, -step)
      if (tween.update(time, false) && tween.isPlaying()) return
    } catch (error) {
      log.warn('预览快进补间失败（忽略）', error)
      return
    }
    this.addedWhileFrozen.delete(tween)
    this.group.remove(tween)
  }
}

/** A group has one freezer at most, for the first clock it is given. */
export function ensureTweenGroupFreezer(group: TweenGroup, clock: PerformanceClock): TweenGroupFreezer {
  return getOrCreate(freezers, group, () => new TweenGroupFreezer(group, clock))
}

/** @public For an editor that moves a preview through its time. */
export function getTweenGroupFreezer(group: TweenGroup): TweenGroupFreezer | undefined {
  return freezers.get(group)
}

export function isTweenGroupFrozen(group: TweenGroup): boolean {
  return freezers.get(group)?.isFrozen() ?? false
}
