// Save-slot templates of older spring-book pages, brought to the current form.
import { ownValue } from '@engine/base/records'
import { SPRING_BOOK_PROJECT_PRESET_DIR } from '@engine/themes/data/spring-book-assets'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { templateGroup, templateRole, text } from '../elements'
import { normalizeSpringBookElementFonts, normalizeSpringBookFonts, PAPER_SERIF } from '../fonts'
import {
  SAVE_SLOT_CANVAS,
  SAVE_SLOT_ID,
  springBookEmptySaveSlotTemplate,
  springBookSaveSlotTemplate,
} from '../save-slots'
import { isSpringBookDocument, isUntouched } from './stored-page'

/**
 * The name takes part in the comparison of isUntouched, so changing this text would stop the first
 * two old forms from being recognised.
 */
const OLD_NAME = '春日书简 · 存档格子模板'
/** The parts of the empty card that the second form had, under its own ids. */
const INTERIM_IDS = {
  'spring-empty-save-decoration': 'spring-save-empty-decoration',
  'spring-empty-save-label': 'spring-save-empty',
  'spring-empty-save-date': 'spring-save-empty-date',
  'spring-empty-save-duration': 'spring-save-empty-duration',
}
const PLAY_TIME_ID = 'spring-save-duration'

/**
 * Both combined forms share this id, name and role; they differ in their children alone.
 */
function oldSaveSlot(children: VisualUIElement[]): VisualUIElement {
  return normalizeSpringBookElementFonts(
    templateGroup(SAVE_SLOT_ID, OLD_NAME, 'save-slot', ...SAVE_SLOT_CANVAS, children),
  )
}

/**
 * Old forms are derived from the current builder by leaving out one part. A change to any other
 * part of the current card therefore also changes which stored cards count as old.
 */
function partsWithoutPlayTime(): VisualUIElement[] {
  return (springBookSaveSlotTemplate().children ?? []).filter(({ id }) => id !== PLAY_TIME_ID)
}

/** The first form: one template for filled and empty slots. */
export function createLegacySpringBookSaveSlotTemplate(): VisualUIElement {
  const emptyLabel = text('spring-save-empty', '空槽提示', '✿   空存档位', [82, 112, 400, 52], {
    fontSize: 24,
    color: '#aaa8a2',
    fontFamily: PAPER_SERIF,
    letterSpacing: 4,
    textAlign: 'center',
  })
  // The empty label comes last, after the filled parts. Child order matters here, because the
  // comparison goes through children position by position.
  return oldSaveSlot([...partsWithoutPlayTime(), templateRole(emptyLabel, 'slot-empty')])
}

/** The second form: still one template, with the parts of both current ones. */
export function createInterimCombinedSpringBookSaveSlotTemplate(assetFolder: string): VisualUIElement {
  // Takes the first child as the surface, so the builder has to keep it in front. The empty card's
  // decoration is later put directly behind it.
  const [surface, ...filledParts] = springBookSaveSlotTemplate().children ?? []
  // Renames the parts listed in INTERIM_IDS and drops the rest, such as a second surface: flatMap
  // turns an empty array into no part. The copy leaves the builder's own element unchanged.
  const emptyParts = (springBookEmptySaveSlotTemplate(assetFolder).children ?? []).flatMap((part) => {
    const id = ownValue(INTERIM_IDS, part.id)
    return id ? [{ ...part, id }] : []
  })
  // Relies on the decoration being the first of the renamed parts in the empty card; the others
  // are treated as its texts and go to the end.
  const [decoration, ...emptyTexts] = emptyParts
  // A missing child list would leave surface or decoration undefined, so such gaps are filtered
  // out before the group is built.
  return oldSaveSlot([surface, decoration, ...filledParts, ...emptyTexts].filter((part) => part !== undefined))
}

export function upgradeLegacySpringBookSaveSlotTemplate(
  document: VisualUIDocument,
  assetFolder: string = SPRING_BOOK_PROJECT_PRESET_DIR,
): VisualUIDocument {
  // Each old card gives way to two, one for filled and one for empty slots. The forms are passed
  // as functions, so nothing is built for a page of another design.
  return replaceSaveSlots(
    document,
    () => [createLegacySpringBookSaveSlotTemplate(), createInterimCombinedSpringBookSaveSlotTemplate(assetFolder)],
    () => [springBookSaveSlotTemplate(), springBookEmptySaveSlotTemplate(assetFolder)],
  )
}

/** The third form lacked only the play time. */
export function upgradeLegacySpringBookSaveDurationTemplate(document: VisualUIDocument): VisualUIDocument {
  return replaceSaveSlots(
    document,
    () => [{ ...springBookSaveSlotTemplate(), children: partsWithoutPlayTime() }],
    () => [springBookSaveSlotTemplate()],
  )
}

/**
 * Swaps untouched old cards inside the top-level save grids of a page. A page without any comes
 * back as the same object, and the input is not changed in either case.
 */
function replaceSaveSlots(
  document: VisualUIDocument,
  oldForms: () => VisualUIElement[],
  currentForms: () => VisualUIElement[],
): VisualUIDocument {
  if (!isSpringBookDocument(document)) return document
  // The id is checked first, so the old forms are built for save-slot children and not for every
  // child of the grid.
  const isOld = (child: VisualUIElement) => child.id === SAVE_SLOT_ID && isUntouched(child, oldForms())
  const isGridWithOld = ({ id, children = [] }: VisualUIElement) => id === 'save-grid' && children.some(isOld)
  if (!document.elements.some(isGridWithOld)) return document
  const elements = document.elements.map((grid) => {
    if (!isGridWithOld(grid)) return grid
    // The current cards take the exact place of the old one: own, old, own becomes own, filled,
    // empty, own after a split. Fonts are normalised on each fresh card before it is put in.
    const replaced = (grid.children ?? []).flatMap((child) =>
      isOld(child) ? currentForms().map((form) => normalizeSpringBookElementFonts(form)) : [child],
    )
    return { ...grid, children: replaced }
  })
  return normalizeSpringBookFonts({ ...document, elements })
}
