import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'

/** The template token of every action's label. */
export function labelTokens(labelOf: (action: VisualUIToolbarAction) => string): Record<string, string> {
  return Object.fromEntries(VISUAL_UI_TOOLBAR_ACTIONS.map((action) => [`toolbar.${action}.label`, labelOf(action)]))
}
