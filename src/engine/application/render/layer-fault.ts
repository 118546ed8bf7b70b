import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { TweenGroup } from '@engine/base/tweens'

const log = createLogger('[渲染层]')

type FaultListener = (fault: unknown) => void

/** A faulted layer never ticks again, so whatever waits for its frames is ended here instead of hanging. */
export class LayerFault {
  private fault: { error: unknown } | undefined
  private readonly listeners = new Set<FaultListener>()
  private readonly groupsToDrain = new WeakSet<TweenGroup>()

  get isRaised(): boolean {
    return this.fault !== undefined
  }

  get error(): unknown {
    return this.fault?.error
  }

  subscribe(listener: FaultListener): () => void {
    if (this.isRaised) this.tell(listener)
    else this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  raise(error: unknown, groups: readonly TweenGroup[]): void {
    this.fault = { error }
    const listeners = [...this.listeners]
    this.listeners.clear()
    for (const listener of listeners) this.tell(listener)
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

  private tell(listener: FaultListener): void {
    attempt(
      () => listener(this.error),
      (error) => log.error('结算故障动画时出错:', error),
    )
  }
}

function settleTweens(group: TweenGroup): void {
  group.settleAll((error) => log.error('结束故障图层补间时出错:', error))
}
