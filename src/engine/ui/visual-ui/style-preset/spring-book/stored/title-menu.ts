// Title menus of older spring-book pages, brought to the current form.
import { readLooseNumber, readText } from '@engine/content/read'
import { TITLE_MENU_IDS } from '@engine/themes/data/document-tools'
import { SPRING_BOOK_PROJECT_PRESET_DIR } from '@engine/themes/data/spring-book-assets'
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { applyElementPatches } from '../elements'
import {
  CONTINUE_ENTRY_ID,
  SELECTION_MARK_IDS,
  TITLE_MENU_GROUP,
  TITLE_MENU_PRESS_FEEDBACK_MS,
  TITLE_MENU_SCHEMA,
  TITLE_MENU_SCHEMA_PROP,
  titleMenuPatches,
  withoutOldMenuParts,
} from '../title-menu'
import { isSpringBookDocument } from './stored-page'

/**
 * Without the global flag, replace changes the first match alone, and test keeps no position
 * between calls. With it, repeated tests of one shared pattern could give different answers. The
 * closing semicolon is required for a match.
 */
const POINTER_CURSOR = /cursor\s*:\s*(?:pointer|not-allowed)\s*;/i

/** Both forms are older than the press selection of entries. */
function isLegacySpringBookTitleMenu(document: VisualUIDocument): boolean {
  if (!isSpringBookDocument(document)) return false
  const find = (id: string) => document.elements.find((element) => element.id === id)
  const start = find('menu-start')
  const next = find(CONTINUE_ENTRY_ID)
  // Both entries must be there and be of one type; a menu half changed by its author is left
  // alone.
  if (!start || !next || start.type !== next.type) return false
  // The result follows the order of SELECTION_MARK_IDS, so the line must come first there and the
  // petal second.
  const [selectedLine, selectedPetal] = SELECTION_MARK_IDS.map(find)
  switch (start.type) {
    case 'button':
      // Only position is compared for the second entry, so its size may differ. A selected line
      // rules this form out, as the old buttons had none.
      return (
        hasRect(start, { x: 185, y: 520, w: 400, h: 64 }) &&
        start.props?.text === '开始游戏' &&
        hasCss(start, 'translateX(9px)', 'box-shadow: inset 0 -2px 0') &&
        hasRect(next, { x: 185, y: 584 }) &&
        !selectedLine
      )
    case 'group':
      // An entry that already names a selection group is newer and is left to the cursor upgrade
      // below.
      return (
        hasRect(start, { x: 132, y: 520, w: 440, h: 64 }) &&
        start.props?.pressSelectionGroup === undefined &&
        hasCss(
          start,
          '&:active { filter: saturate(1.08); transform: translateX(14px) scale(.985); }',
          '&:hover > div > div:nth-child(2) > div > div',
        ) &&
        [start, next].every(hasOnlyIndexAndLabel) &&
        selectedLine !== undefined &&
        selectedPetal !== undefined
      )
    default:
      return false
  }
}

export function upgradeLegacySpringBookTitleMenu(document: VisualUIDocument): VisualUIDocument {
  if (!isLegacySpringBookTitleMenu(document)) return document
  const patches = titleMenuPatches(SPRING_BOOK_PROJECT_PRESET_DIR)
  // Old parts are removed before the patches are applied, so the patches meet just the elements
  // that stay.
  return { ...document, elements: applyElementPatches(withoutOldMenuParts(document.elements), patches) }
}

/** The first entries with a press selection showed the hand cursor, which the current ones do not. */
function isGeneratedSpringBookTitleMenuWithPointer({
  id,
  type,
  props = {},
  style,
  children = [],
}: VisualUIElement): boolean {
  const css = readText(style?.customCss)
  // All conditions must hold, so that a menu with other feedback or styles keeps its cursor. A
  // missing schema is read as 1, which is below the current one.
  return (
    TITLE_MENU_IDS.includes(id) &&
    type === 'group' &&
    props.pressSelectionGroup === TITLE_MENU_GROUP &&
    props.pressFeedbackMs === TITLE_MENU_PRESS_FEEDBACK_MS &&
    readLooseNumber(props[TITLE_MENU_SCHEMA_PROP], 1) < TITLE_MENU_SCHEMA &&
    ['line', 'petal'].every((mark) => children.some((child) => child.id === `${id}-selected-${mark}`)) &&
    POINTER_CURSOR.test(css) &&
    css.includes('[data-visual-ui-selected="true"]') &&
    css.includes('spring-book-title-petal-arrive')
  )
}

export function upgradeLegacySpringBookTitleMenuCursor(document: VisualUIDocument): VisualUIDocument {
  if (!isSpringBookDocument(document)) return document
  if (!document.elements.some(isGeneratedSpringBookTitleMenuWithPointer)) return document
  const elements = document.elements.map((element) => {
    if (!isGeneratedSpringBookTitleMenuWithPointer(element)) return element
    // Replaces the first match alone: from "cursor: pointer; cursor: pointer;" the second
    // declaration remains.
    const customCss = readText(element.style?.customCss).replace(POINTER_CURSOR, 'cursor: default;')
    // Writing the current schema makes the test above fail on the next load, so a pointer that the
    // author adds later is kept.
    return {
      ...element,
      style: { ...element.style, customCss },
      props: { ...element.props, [TITLE_MENU_SCHEMA_PROP]: TITLE_MENU_SCHEMA },
    }
  })
  return { ...document, elements }
}

function hasRect({ rect }: VisualUIElement, expected: Partial<VisualUIRect>): boolean {
  // Laying the expected sides over the actual ones means that a side not named is compared with
  // itself and passes. Expecting x 185 and y 584 thus accepts any width and height.
  return Object.entries({ ...rect, ...expected }).every(([side, value]) => Reflect.get(rect, side) === value)
}

function hasCss({ style }: VisualUIElement, ...parts: string[]): boolean {
  const css = readText(style?.customCss)
  return parts.every((part) => css.includes(part))
}

function hasOnlyIndexAndLabel({ id, children = [] }: VisualUIElement): boolean {
  // Joining the ids checks number, order and names at once: menu-start must give
  // "menu-start-index,menu-start-label". No children give an empty text, which does not match.
  return children.map((child) => child.id).join() === [`${id}-index`, `${id}-label`].join()
}
