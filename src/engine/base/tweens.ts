import { Group, Tween as LibraryTween } from '@tweenjs/tween.js'
import { attempt } from './errors'
import { Listeners } from './listeners'
import { positiveOr } from './numbers'

export { Easing as TweenEasing } from '@tweenjs/tween.js'

export type Tween<Target extends object = object> = LibraryTween<Target>

/** A group that tells when a tween joins it, so that an idle stage can wake up. Resuming a tween joins it again. */
export class TweenGroup extends Group {
  private readonly addListeners = new Listeners<Tween>('[TweenGroup] listener error:')

  override add(tween: Tween): void {
    super.add(tween)
    this.addListeners.notify(tween)
  }

  onAdd(listener: (tween: Tween) => void): () => void {
    return this.addListeners.add(listener)
  }

  get isEmpty(): boolean {
    return this.getAll().length === 0
  }

  /** Jumps the tween to its end values and runs its completion; the library alone would leave it in the group. */
  settle(tween: Tween): void {
    try {
      tween.end()
    } finally {
      this.remove(tween)
    }
  }

  /** A completion that fails does not keep the others from theirs. */
  settleAll(onError: (error: unknown) => void): void {
    for (const tween of this.getAll()) attempt(() => this.settle(tween), onError)
  }
}

/** The group is required: a tween of the library's default group would never be advanced. */
export function createTween<Target extends object>(target: Target, group: TweenGroup): Tween<Target> {
  return new LibraryTween(target, group)
}

/** The time base on which the library measures its tweens. */
export function tweenNow(): number {
  return performance.now()
}

export function tweenTiming(tween: Tween): { duration: number; delay: number } | undefined {
  const duration = tween.getDuration()
  if (!Number.isFinite(duration)) return undefined
  // The library has a setter for the delay but no getter.
  const delay: unknown = Reflect.get(tween, '_delayTime')
  return {
    duration: Math.max(0, duration),
    delay: positiveOr(delay, 0),
  }
}
