/*
 * Lays out one page for both saving and loading: two mode tabs, a grid of slot cards and the
 * paging controls. Filled and empty slots are two lists of parts that share the same rectangles,
 * so a card keeps its layout when a save appears in it. The parts carry roles, and the grid's CSS
 * finds them by role to paint the ribbon and the empty frame and to move them on hover. The
 * exported design removes the template's own slot parts and puts these lists into the slot
 * containers that remain.
 */
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { SAVE_SLOT_DELETE_ACTION } from '@engine/ui/visual-ui/templates/trees/save'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { buttonCss, closeButton, gridPaper, INK, LATIN_FONT, pageBackground, UNPAINTED, writing } from './look'
import { CLEAR_MASK } from './page-parts'
import { templatePart } from './template-part'

const TITLE_INK = '#2e4053'
/**
 * For the time and duration of a filled slot. FADED does the same for an empty one, and also
 * colours its plus sign.
 */
const GREY = '#62696b'
const FADED = '#aaa397'

/**
 * Left, top, width and height. The rectangles below are measured from this card's top left corner.
 * The same value sizes the slot containers and the paper in them, so the paper covers the whole
 * card.
 */
const SLOT: RectRow = [0, 0, 504, 276]
/**
 * Ends at x 239, which leaves 27px before the column of texts at 266. The empty slot draws its
 * dashed frame in the same place.
 */
const PICTURE: RectRow = [20, 20, 219, 216]
const NUMBER: RectRow = [266, 18, 120, 58]
/**
 * Sits between the summary, which ends at y 121, and the time, which starts at 145. Its right end
 * at 482 leaves 22px to the card's edge.
 */
const RULE: RectRow = [266, 132, 216, 2]
const TIME: RectRow = [266, 145, 218, 27]
/**
 * Starts 8px below the time, which ends at y 172.
 */
const DURATION: RectRow = [266, 180, 218, 27]

/**
 * Used both in the style of the plus sign and in GRID_CSS, which does the actual painting.
 * GRID_CSS takes the fill, colour and radius from here but writes the 2px width by hand, so a new
 * width has to be entered in both places.
 */
const EMPTY_FRAME = {
  fill: 'rgba(247,243,235,.54)',
  borderColor: 'rgba(134,127,113,.4)',
  borderWidth: 2,
  radius: 10,
}

/**
 * The underline is an `::after` that waits at opacity 0 and three quarters of its width, then
 * fades in and stretches on hover, focus or selection. On a tab that ends at y 235 it lies at 237
 * to 240 before its slight turn, just under the page's rule at 234 to 236. The selected attribute
 * appears both in `rest` and in `raisedWhile`, because the first governs the underline and the
 * second the text colour.
 */
const MODE_TAB_CSS = buttonCss({
  rest: `
&::after {
  content: ""; position: absolute; left: 9%; right: 9%; bottom: -5px; height: 3px; background: ${INK.tabRed};
  opacity: 0; transform: rotate(-1.8deg) scaleX(.75); transition: opacity 150ms ease, transform 180ms ease;
}
&:hover::after, &:focus-visible::after, &[data-visual-ui-selected="true"]::after {
  opacity: 1; transform: rotate(-1.8deg) scaleX(1);
}
`,
  easedMs: { color: 150, transform: 150 },
  raised: `color: ${INK.tabRed}; outline: none;`,
  raisedWhile: '[data-visual-ui-selected="true"]',
  pressed: 'transform: translateY(2px) scale(.98);',
})

interface ModeTab {
  id: string
  name: string
  text: string
  /**
   * Passed on to the `system.openSlot` event, and also decides which tab starts out selected.
   */
  slot: 'save' | 'load'
  /**
   * Left edge on the page. Tabs are 232 wide, so 1177 and 1409 make them touch, and both together
   * span the 464px rule below them.
   */
  x: number
}

/**
 * Both tabs name the same `pressSelectionGroup`, which ties their selection together. UNPAINTED
 * follows the writing style and clears fill and border, so that only the text and the underline of
 * MODE_TAB_CSS are seen.
 */
function modeTab({ id, name, text, slot, x }: ModeTab): VisualUIElement {
  // Sets the starting state only: the save tab begins in red and pressed, whichever way the page
  // was opened.
  const isSelected = slot === 'save'
  return {
    id,
    type: 'button',
    name,
    rect: rectOf([x, 181, 232, 54]),
    anchor: 'tl',
    style: {
      ...writing({ size: 24, color: isSelected ? INK.tabRed : TITLE_INK, spacing: 2 }),
      ...UNPAINTED,
      opacity: 100,
      customCss: MODE_TAB_CSS,
    },
    props: {
      text,
      pressSelectionGroup: 'campus-notes-save-mode',
      pressSelected: isSelected,
      pressSelectionOnPointerEnter: false,
    },
    events: { onClick: { type: 'system.openSlot', slot } },
  }
}

/**
 * The ribbon shows on the first button of its parent, which is every slot's, and under the pointer. Texts paint neither
 * fill nor border, so the grid paints those of the ribbon and of the empty frame.
 */
const GRID_CSS = `
& [data-visual-ui-navigation-mode] { --vui-save-hover-border: ${INK.tabRed}; --vui-save-focus: ${INK.tabRed}; }
& [data-visual-ui-template-role="slot-favorite"] { background: ${INK.gold}; }
& [data-visual-ui-template-role="slot-empty-decoration"] {
  background: ${EMPTY_FRAME.fill}; border: 2px ${EMPTY_FRAME.borderColor}; border-radius: ${EMPTY_FRAME.radius}px;
}
& button { --vui-save-hover-border: ${INK.tabRed}; --vui-save-hover-shadow: 0 6px 14px rgba(72,51,37,.16); }
& button [data-visual-ui-template-role="slot-favorite"] {
  opacity: 0 !important; transform: translateY(-10px); transition: opacity 140ms ease, transform 180ms ease;
}
& button:first-child [data-visual-ui-template-role="slot-favorite"],
& button:hover [data-visual-ui-template-role="slot-favorite"],
& button:focus-visible [data-visual-ui-template-role="slot-favorite"] { opacity: 1 !important; transform: translateY(0); }
& button:not([data-visual-ui-template-action]):hover,
& button:not([data-visual-ui-template-action]):focus-visible { transform: translateY(-2px) !important; }
& button:not([data-visual-ui-template-action]):active { transform: translateY(1px) scale(.99) !important; }`

/** On the body, as its fill would cover what the box around it paints. */
const gridPaperCss = (line: string, sheet: string, more = '') =>
  `& .vui-fill { background: ${gridPaper(line, sheet)} !important; ${more} }`

/**
 * Dashes of 3px with gaps of 2px. Over the 216px rule that gives 43 full repeats and a last dash
 * of 1px.
 */
const dashesCss = (color: string) => `background: repeating-linear-gradient(90deg,${color} 0 3px,transparent 3px 5px);`

/**
 * Sets no weight, spacing or alignment, so callers add these after spreading it. It is the Latin
 * counterpart of `writing`.
 */
const caption = (size: number, color: string): VisualUIStyle => ({ fontFamily: LATIN_FONT, fontSize: size, color })

/**
 * The paper comes first and the ribbon after the picture, which it overlaps from x 20 to 59. The
 * `{{slot.…}}` texts are placeholders and stay plain strings here. A role has to match the name
 * used in GRID_CSS: with another role the ribbon would lose its gold background and its hiding and
 * showing. The clip path cuts a notch into the ribbon's lower edge, up to 78% of its height.
 */
const SLOT_PARTS = [
  templatePart({
    id: 'campus-save-surface',
    type: 'rect',
    name: '存档卡片纸面',
    role: 'surface',
    at: SLOT,
    style: {
      fill: 'rgba(250,247,239,.93)',
      borderColor: 'rgba(107,100,86,.17)',
      borderWidth: 2,
      radius: 14,
      customCss: gridPaperCss(
        'rgba(117,123,118,.08)',
        'rgba(250,247,239,.93)',
        'box-shadow: 0 4px 9px rgba(65,55,40,.13), inset 0 0 0 1px rgba(255,255,255,.72);',
      ),
    },
  }),
  templatePart({
    id: 'campus-save-image',
    type: 'image',
    name: '存档截图',
    role: 'slot-image',
    at: PICTURE,
    style: { radius: 10 },
    props: { asset: '{{slot.image}}', fit: 'cover' },
  }),
  templatePart({
    id: 'campus-save-favorite',
    type: 'text',
    name: '收藏丝带',
    role: 'slot-favorite',
    at: [17, 0, 42, 61],
    style: {
      ...caption(24, '#fff6dc'),
      fill: INK.gold,
      textAlign: 'center',
      customCss: 'clip-path: polygon(0 0,100% 0,100% 100%,50% 78%,0 100%);',
    },
    props: { text: '★' },
  }),
  templatePart({
    id: 'campus-save-index',
    type: 'text',
    name: '存档编号',
    role: 'slot-index',
    at: NUMBER,
    style: { ...caption(49, TITLE_INK), fontWeight: 400, textAlign: 'center' },
    props: { text: '{{slot.index}}' },
  }),
  templatePart({
    id: 'campus-save-text',
    type: 'text',
    name: '存档摘要',
    role: 'slot-text',
    at: [266, 83, 216, 38],
    style: writing({ size: 20, color: TITLE_INK, spacing: 1, align: 'left' }),
    props: { text: '{{slot.text}}' },
  }),
  templatePart({
    id: 'campus-save-copy-rule',
    type: 'rect',
    name: '摘要分隔线',
    role: 'slot-rule',
    at: RULE,
    style: { fill: 'rgba(112,103,87,.35)', customCss: dashesCss('rgba(112,103,87,.35)') },
  }),
  templatePart({
    id: 'campus-save-time',
    type: 'text',
    name: '存档时间',
    role: 'slot-time',
    at: TIME,
    style: { ...caption(13, GREY), textAlign: 'left' },
    props: { text: '▣  {{slot.time}}' },
  }),
  templatePart({
    id: 'campus-save-duration',
    type: 'text',
    name: '游玩时长',
    role: 'slot-duration',
    at: DURATION,
    style: caption(13, GREY),
    props: { text: '◷  {{slot.duration}}' },
  }),
  // Shows once an author lets the grid delete saves.
  {
    id: 'button-mu5yy6bd-148',
    type: 'button',
    name: '删除存档按钮',
    rect: rectOf([465, 7, 31, 31]),
    anchor: 'c',
    style: {
      fill: 'rgba(9,16,24,.72)',
      borderColor: 'rgba(255,255,255,.42)',
      borderWidth: 1,
      radius: 999,
      color: '#fff',
      fontSize: 20,
      opacity: 100,
    },
    props: { text: '×' },
    events: { onClick: SAVE_SLOT_DELETE_ACTION },
  },
] satisfies VisualUIElement[]

/**
 * Keeps the roles for surface, index and rule, and uses roles of its own for what only an empty
 * slot has. The plus sign stands where the picture would be. GRID_CSS gives its frame a width and
 * colour but no border style, which in CSS means no visible border, so `border-style: dashed
 * !important` on the part is what makes the frame appear.
 */
const EMPTY_SLOT_PARTS = [
  templatePart({
    id: 'campus-save-empty-surface',
    type: 'rect',
    name: '空存档卡片纸面',
    role: 'surface',
    at: SLOT,
    style: {
      fill: 'rgba(250,247,239,.72)',
      borderColor: 'rgba(134,127,113,.35)',
      borderWidth: 2,
      radius: 14,
      customCss: gridPaperCss('rgba(117,123,118,.06)', 'rgba(250,247,239,.72)'),
    },
  }),
  templatePart({
    id: 'campus-save-empty-image',
    type: 'text',
    name: '空槽加号',
    role: 'slot-empty-decoration',
    at: PICTURE,
    style: {
      ...caption(58, FADED),
      fontWeight: 300,
      ...EMPTY_FRAME,
      textAlign: 'center',
      customCss: 'border-style: dashed !important;',
    },
    props: { text: '+' },
  }),
  templatePart({
    id: 'campus-save-empty-index',
    type: 'text',
    name: '空槽编号',
    role: 'slot-index',
    at: NUMBER,
    style: caption(49, 'rgba(143,141,135,.6)'),
    props: { text: '{{slot.index}}' },
  }),
  templatePart({
    id: 'campus-save-empty-label',
    type: 'text',
    name: '空槽说明',
    role: 'slot-empty',
    at: [266, 86, 216, 38],
    style: writing({ size: 20, color: '#9e988d' }),
    props: { text: '空存档位' },
  }),
  templatePart({
    id: 'campus-save-empty-rule',
    type: 'rect',
    name: '空槽分隔线',
    role: 'slot-rule',
    at: RULE,
    style: { fill: 'rgba(112,103,87,.25)', customCss: dashesCss('rgba(112,103,87,.25)') },
  }),
  templatePart({
    id: 'campus-save-empty-date',
    type: 'text',
    name: '空槽日期',
    role: 'slot-empty-date',
    at: TIME,
    style: caption(13, FADED),
    props: { text: '▣  ----/--/-- --:--' },
  }),
  templatePart({
    id: 'campus-save-empty-duration',
    type: 'text',
    name: '空槽时长',
    role: 'slot-empty-duration',
    at: DURATION,
    style: caption(13, FADED),
    props: { text: '◷  --:--:--' },
  }),
]

/**
 * `x` is measured inside the 334px wide pagination. Arrows at 0 and 266, each 68 wide, reach both
 * of its ends, and the label from 86 to 248 leaves 18px on either side. The radius has to come
 * after UNPAINTED, which would otherwise reset it to 0. While the arrow is pressed, its scale of
 * .94 replaces the hover scale of 1.08, as the `:active` rule comes later in the CSS.
 */
const pageArrow = (x: number): ElementEdit => ({
  rect: rectOf([x, 0, 68, 60]),
  style: {
    ...caption(50, INK.tabRed),
    ...UNPAINTED,
    radius: 7,
    textAlign: 'center',
    customCss: buttonCss({
      easedMs: { color: 150, transform: 150 },
      raised: `color: ${INK.tabRed}; outline: none; transform: scale(1.08);`,
      pressed: 'transform: scale(.94);',
    }),
  },
})

/**
 * 'save-slot' and 'save-empty-slot' must not be dropped, since the two lists of parts are placed
 * into them. GRID_CSS belongs on 'save-grid' because its selectors look for buttons and roles
 * among the descendants of that element. The tabs and their rule are inserted before the grid, the
 * picture goes to the back, and the hint and close button go to the front.
 */
export const saveScreen: ThemePageDesign = {
  name: '存读档 · 放课后纪事',
  firstTemplateId: 'mtxhmjxg-320',
  drop: ['title-accent', 'close-btn', 'surface', 'slot-image', 'slot-index', 'slot-time', 'slot-text', 'slot-empty'],
  place: [
    {
      at: 'back',
      elements: [
        pageBackground({
          id: 'campus-notes-save-load-background',
          name: '存读档装饰背景',
          file: 'save-load-background.png',
        }),
      ],
    },
    {
      before: 'save-grid',
      elements: [
        modeTab({ id: 'save-mode-save', name: '模式_存档', text: '存储档案', slot: 'save', x: 1177 }),
        modeTab({ id: 'save-mode-load', name: '模式_读档', text: '读取档案', slot: 'load', x: 1409 }),
        {
          id: 'save-mode-rule',
          type: 'rect',
          name: '存读档模式底线',
          rect: rectOf([1177, 234, 464, 2]),
          anchor: 'tl',
          style: { fill: 'rgba(67,69,67,.55)', radius: 0, opacity: 100 },
          props: {},
        },
      ],
    },
    { into: 'save-slot', elements: SLOT_PARTS },
    { into: 'save-empty-slot', elements: EMPTY_SLOT_PARTS },
    {
      at: 'front',
      elements: [
        {
          id: 'save-read-hint',
          type: 'text',
          name: '读取提示',
          rect: rectOf([762, 971, 429, 30]),
          anchor: 'tl',
          style: { ...writing({ size: 20, color: '#44515a', spacing: 1, align: 'center' }), opacity: 100 },
          props: { text: '★  点击存档位读取  ★' },
        },
        closeButton({ id: 'button-mu2k7xq5-493', at: [1715, 79] }),
      ],
    },
  ],
  change: {
    mask: CLEAR_MASK,
    eyebrow: {
      rect: rectOf([228, 113, 300, 22]),
      style: {
        ...caption(13, TITLE_INK),
        fontWeight: 600,
        letterSpacing: 3,
        customCss: 'text-transform: uppercase;',
      },
      props: { text: 'SAVE / LOAD' },
    },
    title: {
      rect: rectOf([228, 140, 430, 67]),
      style: {
        ...writing({ size: 60, color: TITLE_INK, spacing: 5 }),
        customCss: 'border-bottom: 2px solid rgba(46,64,83,.72);',
      },
      props: { text: '存档 / 读档' },
    },
    'save-grid': {
      rect: rectOf([195, 279, 1554, 624]),
      style: { radius: 14, customCss: GRID_CSS },
      props: { gap: 22, totalSlots: 18, textMaxLength: 11 },
    },
    'save-slot': { rect: rectOf(SLOT) },
    'save-empty-slot': { rect: rectOf(SLOT) },
    'save-pagination': { rect: { w: 334, h: 60 } },
    'pagination-previous': pageArrow(0),
    'pagination-next': pageArrow(266),
    'pagination-label': {
      rect: rectOf([86, 11, 162, 38]),
      style: {
        ...caption(26, '#303b42'),
        letterSpacing: 2,
        textAlign: 'center',
        fill: 'transparent',
        borderColor: 'transparent',
        borderWidth: 0,
      },
    },
  },
}
