import { createLogger } from '@engine/base/log'
import { type DeepPartial, deepMerge } from '@engine/base/records'

const log = createLogger('[slot-hook-chain]')

type Hook<Params, Data> = (params: Params, data: Data) => DeepPartial<Data> | null | undefined

interface SlotHookChain<Params, Data> {
  /** Returns the hook's remover. */
  add(hook: Hook<Params, Data>): () => void
  /** All hooks in the order of adding, as one; null while there are none. */
  toHook(): ((params: Params, data: Data) => Data) | null
}

/** A hook answers only what it changes. */
export function applySlotHook<Params, Data extends object>(data: Data, params: Params, hook: Hook<Params, Data>): Data {
  const change = hook(params, data)
  return change ? deepMerge(data, change) : data
}

export function createSlotHookChain<Params, Data extends object>(): SlotHookChain<Params, Data> {
  // Wrapped, so that a hook added twice has two entries and two removers.
  const entries = new Set<{ hook: Hook<Params, Data> }>()

  function runAll(params: Params, data: Data): Data {
    let current = data
    for (const { hook } of [...entries]) {
      try {
        current = applySlotHook(current, params, hook)
      } catch (error) {
        log.error('hook 执行出错,已跳过:', error)
      }
    }
    return current
  }

  return {
    add(hook) {
      const entry = { hook }
      entries.add(entry)
      return () => void entries.delete(entry)
    },
    toHook: () => (entries.size > 0 ? runAll : null),
  }
}
