import { ownValue } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { useMemo, useState } from 'react'
import { emptyTabKey, resolveTabsActiveIndex, type VisualUITabsState } from '../contexts'

interface Options {
  isClosing(): boolean
  /** As `useEmptyTabs` names them. The first of the other tabs stands in for them. */
  emptyTabs: ReadonlySet<string>
  /** The editor's choice of tabs, which replaces the player's. */
  fixed?: Readonly<Record<string, number>>
}

export function useTabsState({ isClosing, emptyTabs, fixed }: Options): VisualUITabsState {
  const [chosen, setChosen] = useState<Readonly<Record<string, number>>>({})
  return useMemo(
    () => ({
      get(tabsId, fallbackIndex) {
        const isEmpty = (index: number) => emptyTabs.has(emptyTabKey(tabsId, index))
        const wanted = ownValue(fixed ?? chosen, tabsId) ?? fallbackIndex
        if (!isEmpty(wanted)) return wanted
        let first = 0
        while (isEmpty(first)) first++
        return first
      },
      set(tabsId, index) {
        if (!isClosing()) setChosen((now) => (ownValue(now, tabsId) === index ? now : { ...now, [tabsId]: index }))
      },
    }),
    [chosen, fixed, isClosing, emptyTabs],
  )
}

/** An element whose `tab` names no top-level "tabs" element is in no tab. */
export function isInInactiveTab(
  { tab }: VisualUIElement,
  elements: readonly VisualUIElement[],
  state: VisualUITabsState,
): boolean {
  if (!tab) return false
  const tabs = elements.find(({ id, type }) => type === 'tabs' && id === tab.of)
  return tabs !== undefined && resolveTabsActiveIndex(tabs, state) !== tab.index
}

/** Panels and rules lie around what a tab shows, and are nothing to look at without it. */
const isGround = ({ type, events }: VisualUIElement) => (type === 'rect' || type === 'line') && !events

/**
 * For a host without full screen, whose settings hide the switch for it: that may leave its tab empty, and for good. All
 * other tabs are offered, since what is hidden in them may show again while the player looks at it.
 */
export function useEmptyTabs(
  elements: readonly VisualUIElement[],
  isVisible: (el: VisualUIElement) => boolean,
): ReadonlySet<string> {
  const empty = new Set(
    elements.flatMap(({ tab, props }) => (tab && props?.bind === 'fullscreen' ? emptyTabKey(tab.of, tab.index) : [])),
  )
  if (empty.size > 0) {
    for (const el of elements) {
      if (el.tab && !isGround(el) && isVisible(el)) empty.delete(emptyTabKey(el.tab.of, el.tab.index))
    }
  }
  const key = JSON.stringify([...empty])
  return useMemo(() => new Set<string>(JSON.parse(key)), [key])
}
