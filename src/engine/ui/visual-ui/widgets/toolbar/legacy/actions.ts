import { isOneOf, readOneOf } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import { TOOLBAR_LABELS } from '../../../elements/toolbar-composition'
import { TOOLBAR_TEMPLATE_ACTIONS } from '../../../templates/trees/toolbar'

/** The default template has no place for two of the actions. */
const MARKS: Readonly<Partial<Record<VisualUIToolbarAction, string>>> = {
  ...Object.fromEntries(TOOLBAR_TEMPLATE_ACTIONS.map(({ id, icon }) => [id, icon])),
  jumpToChoice: '»|',
  mute: '♪',
}

/** Shown on the built-in button of a mode while it is on. */
export const ACTIVE_BADGE = 'ON'

export function actionLabel(action: VisualUIToolbarAction, { toolbar }: PageLook): string {
  return toolbar.wording[action]?.label ?? TOOLBAR_LABELS[action]
}

/** The text that stands for the action's icon: on a built-in button, and in the look's default template. */
export function actionMark(action: VisualUIToolbarAction, { toolbar }: PageLook): string | undefined {
  return toolbar.wording[action]?.icon ?? MARKS[action]
}

/** Each offered action once, in the authored order. Without a list, those of the default template. */
export function toolbarItems(items: unknown): readonly VisualUIToolbarAction[] {
  if (!Array.isArray(items)) return TOOLBAR_TEMPLATE_ACTIONS.map(({ id }) => id)
  return [...new Set(items)].filter((item) => isOneOf(item, VISUAL_UI_TOOLBAR_ACTIONS))
}

export function toolbarActionFromRole(
  role: string | null,
  prefix: 'toolbar-action-' | 'toolbar-icon-' | 'toolbar-label-',
): VisualUIToolbarAction | undefined {
  return role?.startsWith(prefix)
    ? readOneOf(role.slice(prefix.length), VISUAL_UI_TOOLBAR_ACTIONS, undefined)
    : undefined
}
