import { getOrCreate } from '@engine/base/maps'
import { deepEqual } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { byId, idsOf } from './values'

type Elements = readonly VisualUIElement[]

interface ReorderedPage {
  /** The default page. */
  base: Elements
  /** The author's page. */
  current: Elements
  /** The theme's page. */
  themed: Elements
  /** The merged page, whose elements are put in order. */
  result: VisualUIElement[]
}

/** Keeps what the author moved or added in the author's place. The theme's decorations stay before their neighbours. */
export function preserveAuthoredRootElementOrder({ base, current, themed, result }: ReorderedPage): VisualUIElement[] {
  const inResult = byId(result)
  const inBase = byId(base)
  const inThemed = byId(themed)
  const currentOrder = idsOf(current).filter((id) => inResult.has(id))
  const baseOrder = idsOf(base).filter((id) => currentOrder.includes(id))
  const currentBaseOrder = currentOrder.filter((id) => inBase.has(id))
  const themedBaseOrder = idsOf(themed).filter((id) => inBase.has(id) && inResult.has(id))

  const isReordered = !deepEqual(currentBaseOrder, baseOrder) && !deepEqual(currentBaseOrder, themedBaseOrder)
  if (isReordered) return inAuthoredOrder(result, currentOrder)
  const added = currentOrder.filter((id) => !inBase.has(id) && !inThemed.has(id))
  return added.length > 0 ? placeAdded(result, added, currentOrder, inBase) : result
}

/** Each added element stands before the base element that follows it on the author's page. */
export function placeAdded<Element extends { readonly id: string }>(
  result: readonly Element[],
  added: readonly string[],
  currentOrder: readonly string[],
  inBase: ReadonlyMap<string, unknown>,
): Element[] {
  const before = new Map<string | undefined, Element[]>()
  for (const addedId of added) {
    const follower = currentOrder.slice(currentOrder.indexOf(addedId) + 1).find((id) => inBase.has(id))
    getOrCreate(before, follower, () => []).push(...result.filter(({ id }) => id === addedId))
  }
  const others = result.filter(({ id }) => !added.includes(id))
  return [
    ...others.flatMap((element) => [...(before.get(element.id) ?? []), element]),
    ...(before.get(undefined) ?? []),
  ]
}

function inAuthoredOrder(result: Elements, currentOrder: readonly string[]): VisualUIElement[] {
  const decorationsBefore = new Map<string | undefined, VisualUIElement[]>()
  let follower: string | undefined
  for (const element of result.toReversed()) {
    if (currentOrder.includes(element.id)) follower = element.id
    else getOrCreate(decorationsBefore, follower, () => []).unshift(element)
  }
  const ordered = currentOrder.flatMap((id) => [
    ...(decorationsBefore.get(id) ?? []),
    ...result.filter((element) => element.id === id),
  ])
  return [...ordered, ...(decorationsBefore.get(undefined) ?? [])]
}
