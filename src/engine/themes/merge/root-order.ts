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
  result: Elements
}

/** Keeps what the author moved or added in the author's place. The theme's decorations stay before their neighbours. */
export function preserveAuthoredRootElementOrder({ base, current, themed, result }: ReorderedPage): VisualUIElement[] {
  const [inBase, inThemed, inResult] = [byId(base), byId(themed), byId(result)]
  const authored = current.flatMap(({ id }) => inResult.get(id) ?? [])
  const authoredOrder = idsOf(authored)
  const baseOrder = idsOf(base).filter((id) => authoredOrder.includes(id))
  const authoredBaseOrder = authoredOrder.filter((id) => inBase.has(id))
  const themedBaseOrder = idsOf(themed).filter((id) => inBase.has(id) && inResult.has(id))

  const isReordered = !deepEqual(authoredBaseOrder, baseOrder) && !deepEqual(authoredBaseOrder, themedBaseOrder)
  if (isReordered) {
    const decorations = result.filter((element) => !authored.includes(element))
    return placeAdded(authored, decorations, idsOf(result))
  }
  const added = authored.filter(({ id }) => !inBase.has(id) && !inThemed.has(id))
  const others = result.filter((element) => !added.includes(element))
  return placeAdded(others, added, authoredOrder, inBase)
}

/** Puts each added element before the next anchor in `order`, or at the end if none follows. */
export function placeAdded<Element extends { readonly id: string }>(
  others: readonly Element[],
  added: readonly Element[],
  order: readonly string[],
  anchors: ReadonlyMap<string, unknown> = byId(others),
): Element[] {
  const before = new Map<string | undefined, Element[]>()
  for (const element of added) {
    const follower = order.slice(order.indexOf(element.id) + 1).find((id) => anchors.has(id))
    getOrCreate(before, follower, () => []).push(element)
  }
  return [
    ...others.flatMap((element) => [...(before.get(element.id) ?? []), element]),
    ...(before.get(undefined) ?? []),
  ]
}
