import type { EngineSDKContext } from '@qev-studio/sdk'
import { isRecord } from './unlock-lists'

/** Takes absent members out of the stored lists, since a save refuses a value that has one. */
export function keepListsClean(context: EngineSDKContext, variableNames: readonly string[]): void {
  const { variables } = context
  const cleanLists = new WeakSet<object>()

  function cleanAll(): void {
    for (const name of variableNames) {
      const list = variables.get(name)
      if (!Array.isArray(list) || cleanLists.has(list)) continue
      const cleaned = stripUndefinedDeep(list)
      if (cleaned !== list) variables.set(name, cleaned)
      cleanLists.add(cleaned)
    }
  }

  cleanAll()
  context.subscribe('runtime:started', cleanAll)
  context.subscribe('archive:changed', cleanAll)
}

/** The value without absent members at any depth; the very same value when there are none. */
function stripUndefinedDeep<Value>(value: Value): Value
function stripUndefinedDeep(value: unknown): unknown {
  if (Array.isArray(value)) {
    const cleaned = value.map((item) => stripUndefinedDeep(item))
    return cleaned.some((item, index) => item !== value[index]) ? cleaned : value
  }
  if (!isRecord(value)) return value
  const members = Object.entries(value)
  const cleaned = members.flatMap(([key, member]) => (member === undefined ? [] : [[key, stripUndefinedDeep(member)]]))
  const isClean =
    cleaned.length === members.length && cleaned.every(([, member], index) => member === members[index]?.[1])
  return isClean ? value : Object.fromEntries(cleaned)
}
