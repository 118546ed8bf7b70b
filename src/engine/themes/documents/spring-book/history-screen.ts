import type { VisualUIElement } from '@engine/types/visual-ui'
import { legacyVisualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import { springBookHistoryTemplate } from '@engine/ui/visual-ui/style-preset/spring-book/history-template'
import type { ThemePageDesign } from '../theme-design'
import { CLOSE_CSS } from './look'

/** The generated element that each one stands for. */
const COUNTERPARTS: Readonly<Record<string, string | undefined>> = {
  'spring-book-history-item-template': 'group-mtxhmk10-2866',
  'spring-history-surface': 'rect-mtxhmk10-2867',
  'spring-history-index': 'text-mtxhmk10-2868',
  'spring-history-speaker': 'text-mtxhmk10-2869',
  'spring-history-text': 'text-mtxhmk10-2870',
  'spring-history-voice': 'button-mtxhmk10-2871',
}

/** The entries have ids of their own here, but the selector ids by which pages already refer to the generated ones. */
function withStoredSelectorIds(element: VisualUIElement): VisualUIElement {
  const counterpart = COUNTERPARTS[element.id]
  return {
    ...element,
    ...(counterpart && { selectorId: legacyVisualUISelectorId(counterpart, 'spring-book/history-screen') }),
    ...(element.children && { children: element.children.map(withStoredSelectorIds) }),
  }
}

export const historyScreen: ThemePageDesign = {
  firstTemplateId: 'mtxhmk10-2866',
  drop: ['history-item'],
  place: [{ into: 'history-list', elements: [withStoredSelectorIds(springBookHistoryTemplate())] }],
  change: { 'close-btn': { style: { customCss: CLOSE_CSS } } },
}
