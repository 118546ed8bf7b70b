/*
 * Reads the variables a screen declares for itself and converts values to their declared types.
 * Definitions are read in order, each checked against those already accepted, and bad ones are
 * skipped with a warning. The same conversion also serves the value actions, so initial and later
 * values follow the same rules.
 */
import { isRecord } from '@engine/base/records'
import { configuredValueType, emptyInputValue } from '@engine/content/input-value'
import { unlessEmpty } from '@engine/content/members'
import { readLooseNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIStateDefinition, VisualUIStateType, VisualUIStateValue } from '@engine/types/visual-ui'
import { skipped } from './fields'

const FALSE_TEXTS = new Set(['', 'false', '0'])

/** @public For an editor, when its user adds a variable to a screen. */
export function defaultVisualUIStateValue(type: VisualUIStateType): VisualUIStateValue {
  return emptyInputValue(type)
}

/** Converts any value to the type. What cannot be converted gives the type's default. */
export function normalizeVisualUIStateValue(value: unknown, type: VisualUIStateType): VisualUIStateValue {
  switch (type) {
    case 'string':
      // null is an object to `typeof`, so it gives an empty text like records and arrays do, not
      // "null".
      return value === undefined || typeof value === 'object' ? '' : String(value)
    case 'number':
      // The result may be written to a game variable, and no save can hold -0.
      return readLooseNumber(value, 0) || 0
    case 'bool':
      // Text is judged by its content: " False " and "0" are false, while "no" is true.
      return typeof value === 'string' ? !FALSE_TEXTS.has(value.trim().toLowerCase()) : Boolean(value)
  }
}

export function parseStateDefinitions(value: unknown, warnings: string[]): VisualUIStateDefinition[] | undefined {
  if (value === undefined) return undefined
  if (!Array.isArray(value)) return skipped(warnings, 'state 不是数组，已忽略')
  // Keeps the authored order and lets each entry be checked against the earlier ones; the first of
  // a repeated id wins.
  const definitions = new Map<string, VisualUIStateDefinition>()
  for (const [index, entry] of value.entries()) {
    const definition = parseStateDefinition(entry, `state[${index}]`, definitions, warnings)
    if (definition) definitions.set(definition.id, definition)
  }
  return unlessEmpty([...definitions.values()])
}

function parseStateDefinition(
  entry: unknown,
  label: string,
  accepted: ReadonlyMap<string, VisualUIStateDefinition>,
  warnings: string[],
): VisualUIStateDefinition | undefined {
  if (!isRecord(entry)) return skipped(warnings, `${label} 不是对象，已跳过`)
  const id = readTrimmed(entry.id)
  if (!id) return skipped(warnings, `${label} 缺 id，已跳过`)
  if (accepted.has(id)) return skipped(warnings, `界面状态 id "${id}" 重复，后者已跳过`)

  const configuredType = configuredValueType(entry.type)
  if (!configuredType) warnings.push(`${label}.type 非法，已按 string 处理`)
  // The initial value is converted to this type too, so with an invalid type a 5 becomes "5".
  const type = configuredType ?? 'string'
  // Numbered by accepted definitions, not by index: if `state[0]` was skipped, an unnamed
  // `state[1]` is called 状态 1.
  const name = readTrimmed(entry.name, `状态 ${accepted.size + 1}`)
  return { id, name, type, initialValue: normalizeVisualUIStateValue(entry.initialValue, type) }
}
