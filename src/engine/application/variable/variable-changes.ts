import type { VariableChange, VariableListener } from '@engine/types/variables'
import { log } from './log'
import { cloneSessionVariableValue } from './session-value'

/** Tells listeners about changes: at once, or during a seek each variable's net change when the seek ends. */
export class VariableChanges {
  /** Replaced rather than changed, so that a listener may subscribe or leave while it is being called. */
  private subscriptions: readonly { listener: VariableListener }[] = []
  private held = new Map<string, { change: VariableChange; asCopies: boolean }>()
  private batchDepth = 0

  subscribe(listener: VariableListener): () => void {
    const subscription = { listener }
    this.subscriptions = [...this.subscriptions, subscription]
    return () => {
      this.subscriptions = this.subscriptions.filter((other) => other !== subscription)
    }
  }

  /** With `asCopies` every listener gets values of its own. */
  publish(change: VariableChange, asCopies: boolean): void {
    if (this.batchDepth === 0) {
      this.notify(change, asCopies)
      return
    }
    const earlier = this.held.get(change.key)
    this.held.set(change.key, {
      change: earlier ? { ...change, oldValue: earlier.change.oldValue } : change,
      asCopies: asCopies || earlier?.asCopies === true,
    })
  }

  beginBatch(): void {
    this.batchDepth++
  }

  endBatch(): void {
    if (this.batchDepth === 0 || --this.batchDepth > 0) return
    const held = this.held
    this.held = new Map()
    for (const { change, asCopies } of held.values()) this.notify(change, asCopies)
  }

  clear(): void {
    this.subscriptions = []
    this.held.clear()
    this.batchDepth = 0
  }

  private notify(change: VariableChange, asCopies: boolean): void {
    for (const { listener } of this.subscriptions) {
      try {
        listener(asCopies ? copyChange(change) : change)
      } catch (error) {
        log.error(`变量 "${change.key}" 的监听器抛错 (忽略):`, error)
      }
    }
  }
}

function copyChange({ key, oldValue, newValue }: VariableChange): VariableChange {
  return { key, oldValue: cloneSessionVariableValue(oldValue), newValue: cloneSessionVariableValue(newValue) }
}
