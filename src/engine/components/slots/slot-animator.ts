import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { createTween, type TweenGroup } from '@engine/base/tweens'

const log = createLogger('[CustomSlot]')

export interface SlotAnimation {
  group: TweenGroup
  duration: number
  /** Called while the linear progress is below 1. */
  update(progress: number): void
  complete(): void
  /** Asked on every frame; true jumps to the end. */
  isCutShort?(): boolean
  /** Undoes what an unfinished run leaves behind. */
  discard?(): void
  /** Puts the target on its resting frame, for the animation that takes over. */
  settleForReplacement?(): void
}

interface SlotAnimationHandle {
  animation: SlotAnimation
  finished: Promise<void>
  settle(): void
}

/** Runs at most one slot animation on each sprite or element. */
export class SlotAnimator {
  private readonly tweens = new Map<object, SlotAnimationHandle>()

  /** Resolves when the animation ends or is cancelled, and never rejects. */
  play(target: object, animation: SlotAnimation): Promise<void> {
    this.cancel(target)
    const clock = { progress: 0 }
    const tween = createTween(clock, animation.group).to({ progress: 1 }, animation.duration)
    const { promise: finished, resolve: release } = createDeferred()
    const handle: SlotAnimationHandle = {
      animation,
      finished,
      settle: () => {
        tween.stop()
        animation.group.remove(tween)
        if (this.tweens.get(target) === handle) this.tweens.delete(target)
        release()
      },
    }
    this.tweens.set(target, handle)
    tween.onUpdate(() => this.step(handle, clock.progress)).start()
    return handle.finished
  }

  whenFinished(target: object): Promise<void> {
    return this.tweens.get(target)?.finished ?? Promise.resolve()
  }

  /** Leaves the target where it stands. */
  cancel(target: object): void {
    const handle = this.tweens.get(target)
    if (handle) this.end(handle, () => handle.animation.discard?.())
  }

  cancelForReplacement(target: object): void {
    const handle = this.tweens.get(target)
    if (handle?.animation.settleForReplacement) this.end(handle, () => handle.animation.settleForReplacement?.())
    else this.cancel(target)
  }

  cancelAll(): void {
    for (const target of [...this.tweens.keys()]) this.cancel(target)
  }

  /** A target that can no longer be written ends its own animation, not the frame of the whole group. */
  private step(handle: SlotAnimationHandle, progress: number): void {
    const { animation } = handle
    if (progress >= 1 || animation.isCutShort?.()) {
      this.end(handle, () => animation.complete())
      return
    }
    try {
      animation.update(progress)
    } catch (error) {
      reportFailure(error)
      this.end(handle, () => animation.discard?.())
    }
  }

  private end(handle: SlotAnimationHandle, lastWrite: () => void): void {
    attempt(lastWrite, reportFailure)
    handle.settle()
  }
}

function reportFailure(error: unknown): void {
  log.warn('槽位动画写入失败（忽略）', error)
}
