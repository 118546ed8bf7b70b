import type { GameUINodesState, UIContainerNode } from '@engine/types/ui'

/** Above every system screen whose place the project has fixed. */
const DEFAULT_SORT_ORDER = 1000

interface Sortable {
  sortOrder?: number
}

export function containerSortOrder({ sortOrder }: Sortable): number {
  return sortOrder ?? DEFAULT_SORT_ORDER
}

/** Back to front; equals keep their order. Key routing and the views must agree on which modal is last. */
export function inStackingOrder<Container extends Sortable>(containers: readonly Container[]): Container[] {
  return [...containers].sort((a, b) => containerSortOrder(a) - containerSortOrder(b))
}

export function selectNodes({ ui_list, activated_ui }: GameUINodesState) {
  const activeNodes = inStackingOrder(ui_list.filter(({ id }) => activated_ui.includes(id)))
  const modals = activeNodes.filter(({ modal }) => modal)
  const topBlocker = modals.findLast(({ ui }) => !ui.allowsPointerEventsPassthrough())
  return {
    activeNodes,
    topModalId: modals.at(-1)?.id ?? null,
    isBlockedByModal: (node: UIContainerNode) =>
      topBlocker !== undefined && containerSortOrder(topBlocker) >= containerSortOrder(node),
  }
}
