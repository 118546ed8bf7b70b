/*
 * Chooses the element trees that draw a save grid's cards and fills a card with one slot's values.
 * `resolveSaveGridTemplates` settles which template serves occupied slots and which serves empty
 * ones, and `cardTemplate` sets the delete element apart in each. `fillCard` then hides the roles
 * that don't suit the slot's state and puts the slot's plain values in place of the tokens. One
 * template may serve both states, so `isForEmptySlots` has to travel with it.
 */
import { readRecord } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../../document/template-markers'
import { resolvePresetVisualUISubTemplate, type VisualUISubTemplate } from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { findVisualUISubTemplateContainer } from '../../templates/sub-templates'
import { SAVE_SLOT_DELETE_ACTION } from '../../templates/trees/save'
import { pad2 } from './formats'
import type { SlotContent } from './slots'

/**
 * Hidden when the slot holds a save.
 */
const EMPTY_ROLES = ['slot-empty', 'slot-empty-decoration', 'slot-empty-date', 'slot-empty-duration']
/**
 * Hidden when an empty slot is drawn with the template it shares with occupied slots.
 */
const SAVE_ROLES = ['slot-image', 'slot-time', 'slot-duration', 'slot-text']
const EMPTY_INDEX_COLOR = 'rgba(143,141,135,.48)'

export interface CardTemplate extends VisualUISubTemplate {
  /** Drawn apart from the card, which lies inside a button. */
  deleteElement?: VisualUIElement
  /** Made for empty slots alone, so an empty slot hides nothing of it. */
  isForEmptySlots: boolean
}

export type SaveGridTemplates = ReturnType<typeof resolveSaveGridTemplates>

/**
 * Compares the action's type alone, so other fields of the click event make no difference.
 */
export function isVisualUISaveSlotDeleteAction(element: VisualUIElement): boolean {
  return readRecord(element.events?.onClick).type === SAVE_SLOT_DELETE_ACTION.type
}

export function resolveSaveGridTemplates(el: VisualUIElement, preset: VisualUIStylePreset) {
  const resolve = (kind: string) => resolvePresetVisualUISubTemplate(el, 'save-grid', kind, preset)

  const slot = resolve('save-slot')
  // A slot template with `slot-empty…` roles draws both states itself.
  const isCombined = slot?.elements.some((element) => visualUISubTemplateRole(element)?.startsWith('slot-empty'))
  const hasOwnEmpty = findVisualUISubTemplateContainer(el, 'save-grid', 'save-empty-slot') !== null
  // An empty-slot container of the element's own wins even over a combined slot template. Without
  // one, a combined template leaves this undefined, and `empty` below falls back to the occupied
  // card.
  const emptySlot = hasOwnEmpty || !isCombined ? resolve('save-empty-slot') : undefined
  const occupied = slot && cardTemplate(slot, false)
  return {
    occupied,
    empty: emptySlot ? cardTemplate(emptySlot, true) : occupied,
    pagination: resolve('save-pagination'),
    scrollbar: resolve('save-scrollbar'),
  }
}

function cardTemplate({ elements, ...template }: VisualUISubTemplate, isForEmptySlots: boolean): CardTemplate {
  // Without a delete element this is undefined, and the filter below keeps the whole list.
  const deleteElement = elements.find(isVisualUISaveSlotDeleteAction)
  const shown = elements.filter((element) => element !== deleteElement)
  return { ...template, elements: shown, deleteElement, isForEmptySlots }
}

export function slotTokens(slot: SlotContent): Record<string, string> {
  return {
    'slot.index': pad2(slot.id),
    'slot.image': slot.image,
    'slot.time': slot.timeLabel,
    'slot.title': slot.title,
    'slot.duration': slot.duration,
    'slot.text': slot.text,
  }
}

export function fillCard(template: CardTemplate, slot: SlotContent, { saveGrid }: PageLook): VisualUIElement[] {
  const tokens = slotTokens(slot)
  if (template.isForEmptySlots) return materializeVisualUISubTemplate(template.elements, { tokens })
  if (slot.occupied) {
    // An image without an address would show the authors' "no picture chosen" notice.
    const hiddenRoles = new Set(slot.image ? EMPTY_ROLES : [...EMPTY_ROLES, 'slot-image'])
    // With a picture four roles are hidden, without one five.
    return materializeVisualUISubTemplate(template.elements, { tokens, hiddenRoles })
  }
  return materializeVisualUISubTemplate(template.elements, {
    tokens,
    hiddenRoles: new Set(saveGrid.numbersEmptySlots ? SAVE_ROLES : [...SAVE_ROLES, 'slot-index']),
    // Matters when the look numbers empty slots, since otherwise `slot-index` is hidden above. The
    // colour comes after the spread so that it overrides the authored one.
    roleStyle: (role, style) => (role === 'slot-index' ? { ...style, color: EMPTY_INDEX_COLOR } : style),
  })
}
