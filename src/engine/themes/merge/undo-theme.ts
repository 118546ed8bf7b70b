// Takes a theme off a page. Whatever still is as the theme made it becomes the base's value again; all else is the
// author's and stays. Results share their parts with the arguments.
import { isRecord } from '@engine/base/records'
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

export function reconcileElementArrays<Element extends { readonly id: string }>({
  base,
  rendered,
  current,
}: ThemedValue<readonly Element[]>): Element[] {
  const [bases, renderings, edits] = [byId(base), byId(rendered), byId(current)]
  const own = current.flatMap((element) => {
    const themed = renderings.get(element.id)
    if (!themed) return [element]
    const original = bases.get(element.id)
    if (original) return [reconcileThemeValue({ base: original, rendered: themed, current: element })]
    return sameValue(element, themed) ? [] : [element]
  })
  // The theme dropped these, so the author never saw them and can't have deleted them.
  const dropped = base.filter(({ id }) => !edits.has(id) && !renderings.has(id))

  const order = idsOf(current)
  const isMoved = !sameValue(
    order.filter((id) => bases.has(id) && renderings.has(id)),
    idsOf(rendered).filter((id) => bases.has(id) && edits.has(id)),
  )
  if (isMoved) return placeAdded(own, dropped, idsOf(base))

  // The base's order holds. The theme's could put a background of the next theme on top.
  const remaining = byId([...own, ...dropped])
  const kept = base.flatMap(({ id }) => remaining.get(id) ?? [])
  const others = own.filter(({ id }) => !bases.has(id))
  const added = others.filter(({ id }) => !renderings.has(id))
  const decorations = others.filter(({ id }) => renderings.has(id))
  const page = placeAdded(kept, added, order)
  // A changed picture of the theme lies right above what it lay on. Any higher, it could cover the page.
  return placeAdded(page.toReversed(), decorations.toReversed(), order.toReversed(), bases).toReversed()
}
