// What the renderer needs to know of a choice list: its look, and the elements that serve it as templates.
import { readNumeric } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } from '../../document/template-markers'
import { resolveVisualUIOpacity } from '../../styles/element-style'

export type ChoiceTemplateSet = Partial<Record<'item' | 'indicator' | 'number' | 'text', VisualUIElement>>

export interface ChoiceTemplates {
  byChoiceListId: ReadonlyMap<string, ChoiceTemplateSet>
  /** A list draws these once for each option; the page does not draw them. */
  templateElements: ReadonlySet<VisualUIElement>
}

const NO_CHOICE_TEMPLATES: ChoiceTemplates = { byChoiceListId: new Map(), templateElements: new Set() }

/** Finds no templates until the choice list exists. */
export function resolveVisualUIChoiceTemplates(_document: VisualUIDocument): ChoiceTemplates {
  return NO_CHOICE_TEMPLATES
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
