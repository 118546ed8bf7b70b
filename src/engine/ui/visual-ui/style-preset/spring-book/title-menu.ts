// The menu of the title page. Stored pages get it too, so the parser of screen documents loads this file.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type ElementPatches, image, rect, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'

/**
 * Every entry that titleMenuPatches builds carries this prop, with the number below as its value.
 */
export const TITLE_MENU_SCHEMA_PROP = '__springBookTitleMenuSchema'
export const TITLE_MENU_SCHEMA = 2
export const TITLE_MENU_GROUP = 'spring-book-title-menu'
export const TITLE_MENU_PRESS_FEEDBACK_MS = 260

/** An entry that older title pages had. */
export const CONTINUE_ENTRY_ID = 'spring-book-menu-continue'
/** Older title pages marked the selected entry with these two elements of the page. */
export const SELECTION_MARK_IDS = ['spring-book-selected-line', 'spring-book-selected-petal']

/**
 * Each row holds the id, the printed number, the label and the top edge. The tops are 72 apart and
 * an entry is 72 high, so the rows touch without overlapping: 500 + 72 = 572. The ids become the
 * keys of the patches, so they have to match the ids of the page's own menu elements.
 */
const ENTRIES = [
  ['menu-start', '01', '开始游戏', 500],
  ['menu-load', '02', '读取记录', 572],
  ['menu-gallery', '03', '回忆鉴赏', 644],
  ['menu-settings', '04', '环境设置', 716],
  ['menu-exit', '05', '退出游戏', 788],
] as const
/**
 * This entry starts out selected. It also gets the darker hover colour and the longer activation
 * delay.
 */
const INITIAL_ENTRY_ID = 'menu-start'

const EASE = 'cubic-bezier(.22,1,.36,1)'
/**
 * These selectors count positions, and the positions come from the order in entryChildren: number,
 * label, line, petal. Inserting or reordering a part there would send the colours and animations
 * to the wrong part, with no type error to show it.
 */
const [LABEL, LINE, PETAL] = [
  '.vui-group > :nth-child(2) span',
  '.vui-group > :nth-child(3) > div',
  '.vui-group > :nth-child(4) > div',
]

/** The label's own colour and size are inline styles, which only an important declaration overrules. */
const entryCss = (hoverColor: string) =>
  [
    `cursor: default; transition: filter 180ms ${EASE}, transform 180ms ${EASE};`,
    `&::before { content: ""; position: absolute; inset: 8px 0 8px 43px; border: 1px solid rgba(122,149,158,.12); border-radius: 7px 22px 22px 7px; background: linear-gradient(90deg, rgba(255,253,246,.06), rgba(116,150,160,.12)); opacity: 0; transform: scaleX(.86); transform-origin: left center; transition: opacity 180ms ${EASE}, transform 180ms ${EASE}; pointer-events: none; }`,
    '&:hover::before, &:focus-visible::before { opacity: 1; transform: scaleX(1); }',
    `& ${LABEL} { transition: color 180ms ${EASE}, font-size 180ms ${EASE}; }`,
    // The line's own custom CSS is not drawn inside a group.
    `& ${LINE} { background: linear-gradient(90deg, #df8177, rgba(223,129,119,0)); opacity: 0; transform: scaleX(.16); transform-origin: left center; transition: opacity 180ms ${EASE}, transform 260ms ${EASE}; pointer-events: none; }`,
    `& ${PETAL} { opacity: 0; transform: translate(16px, -7px) rotate(-14deg) scale(.76); transition: opacity 150ms ${EASE}, transform 360ms ${EASE}; pointer-events: none; }`,
    '&:hover { transform: translateX(9px); }',
    `&:hover ${LABEL} { color: ${hoverColor} !important; }`,
    '&:active, &[data-visual-ui-pressed="true"] { filter: saturate(1.08); transform: translateX(14px) scale(.985); }',
    `&[data-visual-ui-selected="true"] ${LABEL} { color: #3e4a4e !important; font-size: 34px !important; }`,
    `&[data-visual-ui-selected="true"] ${LINE} { opacity: 1; transform: scaleX(1); }`,
    `&[data-visual-ui-selected="true"] ${PETAL} { opacity: 1; transform: rotate(-10deg); animation: spring-book-title-petal-arrive 420ms ${EASE}; }`,
    '&:focus-visible { outline: 2px solid rgba(214,123,113,.68); outline-offset: 3px; }',
    '@keyframes spring-book-title-petal-arrive { 0% { opacity: 0; transform: translate(22px, -12px) rotate(18deg) scale(.72); } 58% { opacity: 1; transform: translate(-3px, 2px) rotate(-16deg) scale(1.06); } 100% { opacity: 1; transform: rotate(-10deg); } }',
  ].join(' ')

/**
 * The rects are relative to the entry, which is 496 by 72: the label starts at 61, where the
 * number's box ends, and the petal ends at 383 + 59 = 442. Every entry gets a line and a petal,
 * selected or not; entryCss keeps both at opacity 0 until the entry carries
 * data-visual-ui-selected="true".
 */
function entryChildren(id: string, number: string, label: string, assetFolder: string): VisualUIElement[] {
  return [
    text(`${id}-index`, `${label} · 编号`, number, [0, 0, 61, 72], {
      fontSize: 15,
      color: '#a2afb3',
      fontFamily: LATIN_SERIF,
      letterSpacing: 2,
      textAlign: 'left',
    }),
    text(`${id}-label`, `${label} · 文字`, label, [61, 0, 371, 72], {
      fontSize: 30,
      color: '#68777c',
      fontFamily: PAPER_SERIF,
      fontWeight: 500,
      letterSpacing: 9,
      textAlign: 'left',
    }),
    rect(`${id}-selected-line`, `${label} · 选中横线`, [61, 62, 207, 2], {
      fill: 'transparent',
      customCss: 'background: linear-gradient(90deg, #df8177, rgba(223,129,119,0)); pointer-events: none;',
    }),
    image(`${id}-selected-petal`, `${label} · 选中花瓣`, `${assetFolder}/selected-petal.png`, [383, 7, 59, 59], {}),
  ]
}

/** The entries keep the actions of the page that the patches are applied to. */
export function titleMenuPatches(assetFolder: string): ElementPatches {
  const patches = ENTRIES.map(([id, number, label, y]) => {
    // The initial entry hovers in #3e4a4e, the colour of a selected label, and the others in a
    // lighter one. In entryCss the selected rule stands after the hover rule with equal weight, so
    // a selected label keeps its colour under the pointer.
    const isInitial = id === INITIAL_ENTRY_ID
    // The type has to be a group, because the number, label, line and petal are its children and
    // the selectors of entryCss start at .vui-group. The 420 ms delay of the initial entry is as
    // long as the petal's arrival animation.
    const patch = {
      type: 'group',
      rect: { x: 132, y, w: 496, h: 72 },
      style: { customCss: entryCss(isInitial ? '#3e4a4e' : '#526368') },
      props: {
        [TITLE_MENU_SCHEMA_PROP]: TITLE_MENU_SCHEMA,
        pressSelectionGroup: TITLE_MENU_GROUP,
        pressSelected: isInitial,
        pressFeedbackMs: TITLE_MENU_PRESS_FEEDBACK_MS,
        activationDelayMs: isInitial ? 420 : 320,
      },
      children: entryChildren(id, number, label, assetFolder),
    }
    // The const assertion keeps the pair a tuple; as a plain array it would mix ids and patches in
    // one type, which Object.fromEntries could not turn into a typed record.
    return [id, patch] as const
  })
  return Object.fromEntries(patches)
}

/**
 * Each entry now draws its own line and petal, so the page-level marks would show a second
 * selection. Only the top level of the list is searched, and the order of the remaining elements
 * stays. The new parts have ids such as menu-start-selected-line, which this filter does not
 * match.
 */
export function withoutOldMenuParts(elements: readonly VisualUIElement[]): VisualUIElement[] {
  return elements.filter(({ id }) => id !== CONTINUE_ENTRY_ID && !SELECTION_MARK_IDS.includes(id))
}
