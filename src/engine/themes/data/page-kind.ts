import type { VisualUIElement } from '@engine/types/visual-ui'

/** The id of the element that gives a system page away. The first line that matches decides. */
const SENTINELS = [
  ['menu-start', 'title'],
  ['save-grid', 'save'],
  ['settings-tabs', 'settings'],
  ['history-list', 'history'],
  ['cg-gallery', 'gallery'],
  ['dialogue-frame', 'dialogue'],
  ['paragraph', 'paragraph'],
  ['toolbar', 'toolbar'],
  ['choice-dialog-list', 'choice'],
  ['input-dialog-standard', 'input'],
  ['message-box-standard', 'message'],
  ['loading-progress', 'loading'],
] as const

export type ThemePageKind = (typeof SENTINELS)[number][1] | 'unknown'

/** Looks at the given elements only, not at their children. */
export function detectVisualUIThemePage(elements: readonly VisualUIElement[]): ThemePageKind {
  return SENTINELS.find(([sentinel]) => elements.some(({ id }) => id === sentinel))?.[1] ?? 'unknown'
}
