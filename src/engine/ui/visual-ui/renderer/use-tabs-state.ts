import { ownValue } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { useMemo, useState } from 'react'
import { resolveTabsActiveIndex, type VisualUITabsState } from '../contexts'

/** `fixed` is the editor's choice of tabs, which replaces the player's. */
export function useTabsState(isClosing: () => boolean, fixed?: Readonly<Record<string, number>>): VisualUITabsState {
  const [chosen, setChosen] = useState<Readonly<Record<string, number>>>({})
  return useMemo(
    () => ({
      get: (tabsId, fallbackIndex) => ownValue(fixed ?? chosen, tabsId) ?? fallbackIndex,
      set(tabsId, index) {
        if (!isClosing()) setChosen((now) => (ownValue(now, tabsId) === index ? now : { ...now, [tabsId]: index }))
      },
    }),
    [chosen, fixed, isClosing],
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
