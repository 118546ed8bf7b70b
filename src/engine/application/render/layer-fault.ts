import { attempt } from '@engine/base/errors'
import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'
import type { TweenGroup } from '@engine/base/tweens'

const log = createLogger()

const LISTENER_FAILURE = '[渲染层] 结算故障动画时出错:'

/** A faulted layer never ticks again, so whatever waits for its frames is ended here instead of hanging. */
export class LayerFault {
  private fault: { error: unknown } | undefined
  private readonly listeners = new Listeners<unknown>(LISTENER_FAILURE)
  private readonly groupsToDrain = new WeakSet<TweenGroup>()

  get isRaised(): boolean {
    return this.fault !== undefined
  }

  get error(): unknown {
    return this.fault?.error
  }

  subscribe(listener: (fault: unknown) => void): () => void {
    if (!this.isRaised) return this.listeners.add(listener)
    attempt(
      () => listener(this.error),
      (error) => log.error(LISTENER_FAILURE, error),
    )
    return () => {}
  }

  raise(error: unknown, groups: readonly TweenGroup[]): void {
    this.fault = { error }
    this.listeners.notify(error)
    this.listeners.clear()
    for (const group of groups) settleTweens(group)
  }

  /** Waits a microtask: a tween joins its group before it has finished starting. */
  drainSoon(group: TweenGroup): void {
    if (this.groupsToDrain.has(group)) return
    this.groupsToDrain.add(group)
    queueMicrotask(() => {
      this.groupsToDrain.delete(group)
      if (this.isRaised) settleTweens(group)
    })
  }

  clear(): void {
    this.fault = undefined
    this.listeners.clear()
  }
}

function settleTweens(group: TweenGroup): void {
  group.settleAll((error) => log.error('[渲染层] 结束故障图层补间时出错:', error))
}
