import { isOneOf, readOneOf } from '@engine/content/read'
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import { TOOLBAR_LABELS } from '../../../elements/toolbar-composition'
import { SPRING_BOOK_TOOLBAR_TEMPLATE_CONTENT, TOOLBAR_TEMPLATE_ACTIONS } from '../../../templates/trees/toolbar'

type ByAction<Value> = Readonly<Partial<Record<VisualUIToolbarAction, Value>>>

const SPRING_BOOK_CONTENT: ByAction<{ label: string; icon?: string }> = {
  ...SPRING_BOOK_TOOLBAR_TEMPLATE_CONTENT,
  // The paper strip gives every button the same share, which the usual label overruns.
  jumpToChoice: { label: '下个选项' },
}

/** The default template has no place for two of the actions. */
const MARKS: ByAction<string> = {
  ...Object.fromEntries(TOOLBAR_TEMPLATE_ACTIONS.map(({ id, icon }) => [id, icon])),
  jumpToChoice: '»|',
  mute: '♪',
}

/** Shown on the built-in button of a mode while it is on. */
export const ACTIVE_BADGE = 'ON'

export function actionLabel(action: VisualUIToolbarAction, preset: VisualUIStylePreset): string {
  return (preset === 'spring-book' && SPRING_BOOK_CONTENT[action]?.label) || TOOLBAR_LABELS[action]
}

/** The text that stands for the action's icon: on a built-in button, and in the preset's default template. */
export function actionMark(action: VisualUIToolbarAction, preset: VisualUIStylePreset): string | undefined {
  return (preset === 'spring-book' && SPRING_BOOK_CONTENT[action]?.icon) || MARKS[action]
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
