import { deepEqual, isRecord } from '@engine/base/records'
import { byId, isElementList, isIdentified, listOf, memberOf, presentKeys } from './values'

export interface EditedValue<Value> {
  /** What the author started from. */
  base: Value
  /** What the author made of it. */
  current: Value
  /** The form in which edits are carried over: `current`, or its counterpart in the new theme's colours. */
  pick: Value
  /** What the new theme makes of the base. */
  themed: Value
}

interface RestoreOptions {
  /** Leaves out elements that the theme dropped and the author never touched. */
  strict?: boolean
}

/** The themed value, with the author's where the author changed something. Shares its parts with the arguments. */
export function restoreAuthoredThemeOverrides<Value>(states: EditedValue<Value>, options?: RestoreOptions): Value
export function restoreAuthoredThemeOverrides(states: EditedValue<unknown>, { strict = false }: RestoreOptions = {}) {
  return restore(states, strict)
}

function restore({ base, current, pick, themed }: EditedValue<unknown>, strict: boolean): unknown {
  if (deepEqual(base, current)) return themed
  // A plain element may have no parts while a theme draws it from several, of which the author changed some.
  const hasThemedParts = base === undefined && isElementList(themed)
  if (Array.isArray(current) && (Array.isArray(base) || hasThemedParts)) {
    const lists = { base: listOf(base), current, pick: listOf(pick), themed: listOf(themed) }
    if (Object.values(lists).some(isElementList)) return restoreElements(lists, strict)
    if (Object.values(lists).every(({ length }) => length === current.length)) {
      return current.map((item, index) =>
        restore(
          { base: lists.base[index], current: item, pick: lists.pick[index], themed: lists.themed[index] },
          strict,
        ),
      )
    }
  }
  if (!isRecord(current) || !isRecord(base)) return pick === undefined ? current : pick

  const restored = isRecord(themed) ? { ...themed } : {}
  for (const key of presentKeys(base, current)) {
    const states = {
      base: memberOf(base, key),
      current: memberOf(current, key),
      pick: memberOf(pick, key),
      themed: memberOf(themed, key),
    }
    const value = states.current === undefined ? undefined : restore(states, strict)
    if (value === undefined) delete restored[key]
    else restored[key] = value
  }
  return restored
}

function restoreElements(lists: EditedValue<readonly unknown[]>, strict: boolean): unknown[] {
  const current = lists.current.filter(isIdentified)
  const themed = lists.themed.filter(isIdentified)
  const [bases, edits, picks] = [
    byId(lists.base.filter(isIdentified)),
    byId(current),
    byId(lists.pick.filter(isIdentified)),
  ]
  const kept = themed.flatMap((element) => {
    const base = bases.get(element.id)
    const edit = edits.get(element.id)
    if (!edit) return base ? [] : [element]
    const pick = picks.get(element.id) ?? edit
    return [base ? restore({ base, current: edit, pick, themed: element }, strict) : pick]
  })
  const themedIds = new Set(themed.map(({ id }) => id))
  const added = current.filter((edit) => !themedIds.has(edit.id) && !(strict && deepEqual(edit, bases.get(edit.id))))
  return [...kept, ...added.map((edit) => picks.get(edit.id) ?? edit)]
}
