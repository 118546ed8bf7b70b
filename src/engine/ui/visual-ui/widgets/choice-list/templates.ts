// What the renderer needs to know of a choice list: its look, and the elements that serve it as templates.
import { isOneOf, readNumeric } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import {
  explicitChoiceListId,
  TEMPLATE_SLOT_BY_TYPE,
  VISUAL_UI_CHOICE_TEMPLATE_TYPES,
} from '../../document/choice-markers'
import { VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } from '../../document/template-markers'
import { resolveVisualUIOpacity } from '../../styles/element-style'

export type ChoiceTemplateSet = Partial<Record<'item' | 'indicator' | 'number' | 'text', VisualUIElement>>

interface ChoiceTemplates {
  byChoiceListId: ReadonlyMap<string, ChoiceTemplateSet>
  /** A list draws these once for each option; the page does not draw them. */
  templateElements: ReadonlySet<VisualUIElement>
}

/** Only top-level elements count. Of two templates for one slot the first is used, and the second is drawn nowhere. */
export function resolveVisualUIChoiceTemplates({ elements }: VisualUIDocument): ChoiceTemplates {
  const listIds = new Set(elements.filter(isSplitChoiceList).map(({ id }) => id))
  const byChoiceListId = new Map<string, ChoiceTemplateSet>()
  const templateElements = new Set<VisualUIElement>()
  for (const el of elements) {
    const listId = explicitChoiceListId(el)
    if (!isOneOf(el.type, VISUAL_UI_CHOICE_TEMPLATE_TYPES) || !listIds.has(listId)) continue
    templateElements.add(el)
    byChoiceListId.set(listId, { [TEMPLATE_SLOT_BY_TYPE[el.type]]: el, ...byChoiceListId.get(listId) })
  }
  return { byChoiceListId, templateElements }
}

/** A choice list in the template look. */
export function isSplitChoiceList({ type, props }: VisualUIElement): boolean {
  return type === 'choice-list' && props?.choiceTemplateSchema === VISUAL_UI_CHOICE_TEMPLATE_SCHEMA
}

/**
 * A layer cannot blur what lies behind it while an ancestor is translucent. So such a list does not fade as a whole:
 * its layers fade one by one, following "--vui-choice-presence" and "--vui-choice-page-presence".
 */
export function splitChoiceNeedsLayeredMotion(el: VisualUIElement, templates: ChoiceTemplateSet = {}): boolean {
  const blurs = (layer: VisualUIElement) => (readNumeric(layer.style?.backdropBlur) ?? 0) > 0
  return isSplitChoiceList(el) && [el, ...Object.values(templates)].some(blurs)
}

/** The opacity of the box around an element. A list in the template look applies its own, layer by layer. */
export function frameOpacity(el: VisualUIElement): number {
  return isSplitChoiceList(el) ? 1 : resolveVisualUIOpacity(el.style)
}
