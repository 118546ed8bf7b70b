import { resolveInputValueType } from '@engine/content/input-value'
import { isOneOf, readList, readLooseNumber } from '@engine/content/read'
import type { VisualUIAction, VisualUIStateValue } from '@engine/types/visual-ui'
import { normalizeVisualUIStateValue } from './state'

const VISUAL_UI_VALUE_ACTION_TYPES = ['value.set', 'value.toggle', 'value.increment', 'value.cycle'] as const

export function isVisualUIValueAction(action: VisualUIAction): boolean {
  return isOneOf(action.type, VISUAL_UI_VALUE_ACTION_TYPES)
}

/** Whether the action changes the document's own state instead of a game variable. */
export function isVisualUILocalStateAction(action: VisualUIAction): boolean {
  return isVisualUIValueAction(action) && action.source === 'ui'
}

/** The value to store, or undefined when the action changes nothing. */
export function nextVisualUIActionValue(action: VisualUIAction, current: unknown): VisualUIStateValue | undefined {
  // Actions are not validated: one that names no type keeps the type its value was written in.
  const typed = (value: unknown) => normalizeVisualUIStateValue(value, resolveInputValueType(action.valueType, value))
  switch (action.type) {
    case 'value.set':
      return typed(action.value)
    case 'value.toggle':
      return !current
    case 'value.increment':
      return readLooseNumber(current, 0) + readLooseNumber(action.amount, 0)
    case 'value.cycle': {
      const values = readList(action.values).map(typed)
      const position = values.findIndex((value) => Object.is(value, current))
      return values[position + 1] ?? values[0]
    }
    default:
      return undefined
  }
}
