import { keysOf } from '@engine/base/records'
import { isOneOf, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'

/** The schema of the `choiceLegacyMigration` record in the props of a choice list that was made from an older style. */
export const VISUAL_UI_CHOICE_LEGACY_MIGRATION_SCHEMA = 'qev.visual-ui.choice-legacy-migration/v1'

export const TEMPLATE_SLOT_BY_TYPE = {
  'choice-item': 'item',
  'choice-indicator': 'indicator',
  'choice-number': 'number',
  'choice-text': 'text',
} as const

export const VISUAL_UI_CHOICE_TEMPLATE_TYPES = keysOf(TEMPLATE_SLOT_BY_TYPE)

export const DEFAULT_PREVIEW_CHOICES = ['继续追问她', '保持沉默', '转身离开'] as const

/** @public For an editor of screens. */
export function isVisualUIChoiceTemplateElement({ type }: VisualUIElement): boolean {
  return isOneOf(type, VISUAL_UI_CHOICE_TEMPLATE_TYPES)
}

/** The list that a template element says it belongs to; "" when it names none. */
export function explicitChoiceListId({ props }: VisualUIElement): string {
  return readTrimmed(props?.choiceListId)
}
