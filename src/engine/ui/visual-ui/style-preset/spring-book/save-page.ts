/*
 * Gives a stored save page the spring-book look. Patches move and restyle the elements that it
 * knows by id, the grid receives the templates that it lacks, and two tabs and a hint are placed
 * on top. Earlier copies of those three are dropped first, so the page can be laid out again
 * without doubling them.
 */
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { appendMissingSpringBookSubTemplates } from './complete-widget'
import { applyElementPatches, button, type ElementPatches, text } from './elements'
import { PAPER_SERIF } from './fonts'
import { closeButtonPatch, exitOf, paperMaskPatch, withExit, withQuickPaperExit } from './paper-look'

const GRID_ID = 'save-grid'
/**
 * In the order in which they are appended to the grid. A kind that the grid already holds keeps
 * the author's version.
 */
const TEMPLATE_KINDS = ['save-slot', 'save-empty-slot', 'save-pagination', 'save-scrollbar']

/**
 * Three columns by two rows show 6 slots at a time, so 18 slots fill three pages. Two gaps of 24
 * leave (1724 - 48) / 3, about 558.7, for a column, which matches the card template's width of
 * 559.
 */
const PATCHES: ElementPatches = {
  mask: paperMaskPatch(),
  eyebrow: {
    rect: { x: 166, y: 174, w: 510, h: 34 },
    style: {
      fontSize: 20,
      color: '#77756f',
      fontFamily: PAPER_SERIF,
      letterSpacing: 15,
      textAlign: 'center',
      customCss: 'text-transform: none; text-shadow: none;',
    },
    props: { text: '—  ✿  春 日 书 简  ✿  —' },
  },
  title: {
    rect: { x: 166, y: 66, w: 660, h: 96 },
    style: { fontSize: 82, color: '#3f4142', fontFamily: PAPER_SERIF, fontWeight: 500, letterSpacing: 8 },
    props: { text: '存档 / 读档' },
  },
  'title-accent': { hidden: true },
  'close-btn': closeButtonPatch(1782, 58),
  [GRID_ID]: {
    rect: { x: 98, y: 280, w: 1724, h: 690 },
    style: { radius: 14 },
    props: { cols: 3, rows: 2, gap: 24, totalSlots: 18, textMaxLength: 24, navigationMode: 'pagination' },
  },
}

const TAB_STYLE = { fontSize: 27, fill: 'transparent', borderWidth: 0, fontFamily: PAPER_SERIF, letterSpacing: 4 }

/** Stored as they look while the page is open for loading. The renderer fits them to saving. */
const TABS: readonly VisualUIElement[] = [
  button(
    'spring-book-save-tab',
    '保存存档页签',
    '保存存档',
    [1170, 174, 240, 68],
    { ...TAB_STYLE, color: '#85837f' },
    { events: { onClick: { type: 'system.openSlot', slot: 'save' } } },
  ),
  button(
    'spring-book-load-tab',
    '读取存档页签',
    '读取存档  ✿',
    [1410, 174, 240, 68],
    { ...TAB_STYLE, color: '#e77968', borderColor: '#e77968', customCss: 'border-bottom: 4px solid #e77968;' },
    { events: { onClick: { type: 'system.openSlot', slot: 'load' } } },
  ),
]
const HINT = text('spring-book-save-helper', '存读档操作提示', '✿  点击存档位读取  ✿', [700, 1010, 520, 30], {
  fontSize: 18,
  color: '#85837d',
  fontFamily: PAPER_SERIF,
  letterSpacing: 3,
  textAlign: 'center',
})

export function springBookSave(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  // Additions borrow the exits of elements already on the page, read before any patch is applied.
  // The accent line is hidden rather than removed, so a second run still finds its exit.
  const added = [
    ...TABS.map((tab) => withExit(tab, exitOf(document, 'title-accent'))),
    withExit(HINT, exitOf(document, 'eyebrow')),
  ]
  const addedIds = new Set(added.map(({ id }) => id))
  // Matching by id also removes tabs that someone has edited; the stock ones replace them.
  const patched = applyElementPatches(document.elements, PATCHES)
    .filter(({ id }) => !addedIds.has(id))
    .map((element) =>
      element.id === GRID_ID
        ? appendMissingSpringBookSubTemplates(element, GRID_ID, TEMPLATE_KINDS, assetFolder)
        : element,
    )
  return { ...document, elements: [...withQuickPaperExit(patched), ...added] }
}
