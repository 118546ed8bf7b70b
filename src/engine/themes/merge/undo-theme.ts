// Takes a theme off a page. Whatever still is as the theme made it becomes the base's value again; all else is the
// author's and stays. Results share their parts with the arguments.
import { isRecord } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import { placeAdded } from './root-order'
import { sameValue } from './same-value'
import { byId, type Identified, idsOf, isElementList, listOf, memberOf, presentKeys } from './values'

/** Three states of one value: before the theme, as the theme made it, and as the author left it. */
interface ThemedValue<Value> {
  base: Value
  rendered: Value
  current: Value
}

export function reconcileThemeValue<Value>(states: ThemedValue<Value>): Value
export function reconcileThemeValue({ base, rendered, current }: ThemedValue<unknown>): unknown {
  if (sameValue(current, rendered)) return base
  if (Array.isArray(current) && Array.isArray(rendered)) return reconcileLists(listOf(base), rendered, current)
  if (!isRecord(current) || !isRecord(rendered)) return current

  const members = presentKeys(base, rendered, current).flatMap((key) => {
    const states = { base: memberOf(base, key), rendered: memberOf(rendered, key), current: memberOf(current, key) }
    // What the theme dropped, the author never saw and can't have removed.
    if (states.current === undefined && states.rendered !== undefined) return []
    // Without the theme's colour, a widened outline would take that of its text in the next theme.
    if (key === 'textStroke' && !sameValue(memberOf(states.current, 'width'), memberOf(states.rendered, 'width'))) {
      states.base = { color: memberOf(states.current, 'color'), ...readRecord(states.base) }
    }
    const value = reconcileThemeValue(states)
    return value === undefined ? [] : [[key, value]]
  })
  return Object.fromEntries(members)
}

function reconcileLists(base: readonly unknown[], rendered: unknown[], current: unknown[]): readonly unknown[] {
  if (isElementList(current) && isElementList(rendered)) {
    if (base.length === 0) return reconcileElementArrays<Identified>({ base: [], rendered, current })
    if (isElementList(base)) return reconcileElementArrays<Identified>({ base, rendered, current })
  }
  if (current.length !== rendered.length) return current
  return current
    .map((item, index) => reconcileThemeValue({ base: base[index], rendered: rendered[index], current: item }))
    .filter((item) => item !== undefined)
}

export function reconcileElementArrays<Element extends { readonly id: string }>(
  states: ThemedValue<readonly Element[]>,
): Element[] {
  const [bases, renderings, edits] = [byId(states.base), byId(states.rendered), byId(states.current)]
  const own = states.current.flatMap((current) => {
    const rendered = renderings.get(current.id)
    if (!rendered) return [current]
    const base = bases.get(current.id)
    if (base) return [reconcileThemeValue({ base, rendered, current })]
    return sameValue(current, rendered) ? [] : [current]
  })
  // The theme dropped these, so the author never saw them and can't have deleted them.
  const dropped = states.base.filter(({ id }) => !edits.has(id) && !renderings.has(id))
  const themedOrder = idsOf(states.rendered).filter((id) => bases.has(id) && edits.has(id))
  const currentOrder = idsOf(states.current).filter((id) => bases.has(id) && renderings.has(id))
  return sameValue(currentOrder, themedOrder)
    ? inBaseOrder([...own, ...dropped], states)
    : placeAdded(own, dropped, idsOf(states.base))
}

/**
 * The author moved nothing, so the base's order holds. The theme's could put a background of the next theme on top.
 */
function inBaseOrder<Element extends { readonly id: string }>(
  elements: readonly Element[],
  { base, rendered, current }: ThemedValue<readonly Element[]>,
): Element[] {
  const [bases, renderings, remaining] = [byId(base), byId(rendered), byId(elements)]
  const kept = base.flatMap(({ id }) => remaining.get(id) ?? [])
  const added = elements.filter(({ id }) => !bases.has(id) && !renderings.has(id))
  const decorations = elements.filter(({ id }) => !bases.has(id) && renderings.has(id))
  const order = idsOf(current)
  const page = placeAdded(kept, added, order)
  // A changed picture of the theme lies right above what it lay on. Any higher, it could cover the page.
  return placeAdded(page.toReversed(), decorations.toReversed(), order.toReversed(), bases).toReversed()
}
