import { createLogger } from '@engine/base/log'
import { yieldToEventLoop } from '@engine/base/signals'
import type { TweenGroup } from '@engine/base/tweens'

const log = createLogger('[QEVSceneSystem]')

/** Runs scene operations one after another. A failure reaches its own caller, and the next operation runs. */
export class SceneOperationChain {
  private tail: Promise<void> = Promise.resolve()
  private pendingCount = 0

  get isBusy(): boolean {
    return this.pendingCount > 0
  }

  enqueue(operation: () => Promise<void>): Promise<void> {
    this.pendingCount++
    const completion = this.tail.then(operation).finally(() => this.pendingCount--)
    this.tail = completion.catch(() => {})
    return completion
  }

  /** Fast-forwards until nothing is queued, by ending every tween of the group as it appears. Needs no frames. */
  async drain(tweenGroup: TweenGroup, keepGoing: () => boolean): Promise<void> {
    while (this.isBusy && keepGoing()) {
      const hasTweens = !tweenGroup.isEmpty
      tweenGroup.settleAll((error) => log.warn('快进场景补间失败（忽略）', error))
      // With no tween to end, the operation is waiting for something else, such as a download.
      await (hasTweens ? undefined : Promise.race([this.tail, yieldToEventLoop()]))
    }
  }
}
