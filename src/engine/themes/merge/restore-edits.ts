import { isRecord, type UnknownRecord } from '@engine/base/records'
import { placeAdded } from './root-order'
import { sameValue } from './same-value'
import { byId, elementsOf, type Identified, idsOf, isElementList, listOf, memberOf, presentKeys } from './values'

interface EditedValue<Value> {
  /** What the author started from. */
  base: Value
  /** What the author made of it. */
  current: Value
  /** The form in which edits are carried over: `current`, or its counterpart in the new theme's colours. */
  pick: Value
  /** What the new theme makes of the base. */
  themed: Value
}

/** A motion means nothing without its preset, so one that a theme left out comes back whole when its author edits it. */
const MOTIONS = ['enter', 'exit']

interface RestoreOptions {
  /** Leaves out elements that the theme dropped and the author never touched. */
  strict?: boolean
}

/** The themed value, with the author's where the author changed something. Shares its parts with the arguments. */
export function restoreAuthoredThemeOverrides<Value>(states: EditedValue<Value>, options?: RestoreOptions): Value
export function restoreAuthoredThemeOverrides(
  { base, current, pick = current, themed }: EditedValue<unknown>,
  options: RestoreOptions = {},
): unknown {
  if (sameValue(base, current)) return themed
  if (isRecord(base) && isRecord(current)) return restoreMembers({ base, current, pick, themed }, options)
  // A plain element may have no parts while a theme draws it from several, of which the author changed some.
  const isList = Array.isArray(base) || (base === undefined && isElementList(themed))
  if (!isList || !Array.isArray(current)) return pick
  return restoreList({ base: listOf(base), current, pick: listOf(pick), themed: listOf(themed) }, options)
}

function restoreMembers({ base, current, pick, themed }: EditedValue<unknown>, options: RestoreOptions): UnknownRecord {
  const restored = isRecord(themed) ? { ...themed } : {}
  for (const key of presentKeys(base, current)) {
    const states = {
      base: memberOf(base, key),
      current: memberOf(current, key),
      pick: memberOf(pick, key),
      themed: memberOf(themed, key),
    }
    if (MOTIONS.includes(key) && !sameValue(states.base, states.current)) states.themed ??= states.base
    const value = states.current === undefined ? undefined : restoreAuthoredThemeOverrides(states, options)
    if (value === undefined) delete restored[key]
    else restored[key] = value
  }
  return restored
}

function restoreList(lists: EditedValue<readonly unknown[]>, options: RestoreOptions): readonly unknown[] {
  const { base, current, pick, themed } = lists
  const all = [base, current, pick, themed]
  if (all.some(isElementList)) return restoreElements(lists, options)
  if (all.some(({ length }) => length !== current.length)) return pick
  return current.map((item, index) =>
    restoreAuthoredThemeOverrides(
      { base: base[index], current: item, pick: pick[index], themed: themed[index] },
      options,
    ),
  )
}

function restoreElements(lists: EditedValue<readonly unknown[]>, options: RestoreOptions): Identified[] {
  const [current, themed] = [elementsOf(lists.current), elementsOf(lists.themed)]
  const [bases, picks] = [byId(elementsOf(lists.base)), byId(elementsOf(lists.pick))]
  const [edits, inTheme] = [byId(current), byId(themed)]
  const kept = themed.flatMap((element) => {
    const base = bases.get(element.id)
    const edit = edits.get(element.id)
    if (!edit) return base ? [] : [element]
    const pick = picks.get(element.id) ?? edit
    return [base ? restoreAuthoredThemeOverrides({ base, current: edit, pick, themed: element }, options) : pick]
  })
  const added = current
    .filter((edit) => !inTheme.has(edit.id) && !(options.strict && sameValue(edit, bases.get(edit.id))))
    .map((edit) => picks.get(edit.id) ?? edit)
  // At the end of the list, a panel that the author put behind a text would cover it.
  return placeAdded(kept, added, idsOf(current))
}
