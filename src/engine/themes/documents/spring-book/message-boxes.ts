/*
 * Dresses the question box and the alert box as paper notes, mostly through CSS strings attached
 * to the elements. `tagCss` builds the two tag-shaped buttons from their colours, and both boxes
 * share the texts, the confirm button and the close button. They differ in the title: the question
 * box replaces the generated one, while the alert box keeps it and changes its place and style.
 */
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { VISUAL_UI_SUB_TEMPLATE_ROLE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { ICON_FONT } from '@engine/ui/visual-ui/style-preset/spring-book/fonts'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'

const SONG = "'Songti SC', 'SimSun', serif"
const INK = '#394149'
/**
 * The points are at half height on the left and right, and the slants take 7% of the width: 28px
 * at each end of a tag 400px wide. Percentages let the same shape fit both the rim and the smaller
 * face.
 */
const HEXAGON = 'polygon(7% 0, 93% 0, 100% 50%, 93% 100%, 7% 100%, 0 50%)'

const TITLE_STYLE: VisualUIStyle = {
  fontFamily: SONG,
  fontSize: 38,
  fontWeight: 500,
  color: INK,
  letterSpacing: 6,
  textAlign: 'center',
  opacity: 100,
  // The text must give up its full width for the ring to stand beside it.
  customCss: [
    'display: flex; align-items: center; justify-content: center; line-height: 1; white-space: nowrap;',
    '& > * { width: auto !important; }',
    '& [data-visual-ui-text-paint] { white-space: nowrap !important; }',
    `&::before { content: "!"; display: inline-flex; align-items: center; justify-content: center; flex: 0 0 43px; width: 43px; height: 43px; margin-right: 20px; box-sizing: border-box; border: 3px solid currentColor; border-radius: 50%; color: ${INK}; font-family: ${ICON_FONT}; font-size: 29px; font-weight: 500; letter-spacing: 0; line-height: 1; }`,
  ].join(' '),
}

/** A round button is placed by a transform, so its glyph turns in its stead. */
const CLOSE_CSS = [
  `font-family: ${ICON_FONT}; line-height: 1; transition: border-color 180ms ease, color 180ms ease, background 180ms ease;`,
  '& > * { transition: transform 260ms ease; }',
  '&:hover { border-color: #ee8172 !important; color: #ee8172 !important; background: rgba(255,250,244,.86) !important; }',
  '&:hover > * { transform: rotate(90deg); }',
  '&:focus-visible { outline: 3px solid rgba(239,127,112,.52); outline-offset: 7px; }',
].join(' ')

interface PaperTag {
  /**
   * A background, painted over the whole button behind the face.
   */
  rim: string
  /**
   * A background too, inset by 4px, which is the width of rim left showing.
   */
  face: string
  flower: string
  /**
   * Whole declarations, not a colour. They also apply while the button is pressed in the sense of
   * `aria-pressed`.
   */
  hover: string
  /**
   * The arguments of `drop-shadow`: offsets, blur and colour.
   */
  focusGlow: string
  /**
   * Further declarations for the button itself, joined on directly after a semicolon.
   */
  more?: string
}

/**
 * A paper tag with pointed ends. Its rim and its face are clipped one by one: on the button itself, the clip path would
 * cut off the glow that shows the pointer and the focus.
 */
function tagCss({ rim, face, flower, hover, focusGlow, more = '' }: PaperTag): string {
  // `isolation` keeps the rim's z-index of -1 within the button; without it, the rim could slip
  // behind the backgrounds of the elements around. The glow is a filter because `drop-shadow`
  // follows the clipped outline, where a box shadow would follow the rectangle. The flower is a
  // pseudo-element, which `& > *` does not match, so the face's clip path leaves it whole.
  return [
    `isolation: isolate; border: 0 !important; background: none !important; transition: color 180ms ease, translate 180ms ease, filter 180ms ease;${more}`,
    `&::before { content: ""; position: absolute; inset: 0; z-index: -1; background: ${rim}; clip-path: ${HEXAGON}; }`,
    `& > * { inset: 4px; background: ${face}; clip-path: ${HEXAGON}; }`,
    `&::after { content: "❀"; position: absolute; top: 50%; right: 35px; translate: 0 -50%; color: ${flower}; font-size: 33px; letter-spacing: 0; line-height: 1; }`,
    `&:hover, &[aria-pressed="true"] { translate: 0 -2px; ${hover} }`,
    `&:focus-visible { outline: none; filter: drop-shadow(${focusGlow}); }`,
  ].join(' ')
}

const CANCEL_CSS = tagCss({
  rim: 'rgba(120,148,178,.85)',
  face: 'radial-gradient(circle at 13% 55%, rgba(188,197,200,.32), transparent 26%), rgba(250,247,239,.86)',
  flower: 'rgba(154,171,180,.33)',
  hover: 'color: #30363a !important; filter: drop-shadow(0 0 9px rgba(98,139,184,.36));',
  focusGlow: '0 0 10px rgba(98,139,184,.42)',
})
const CONFIRM_CSS = tagCss({
  rim: 'rgba(239,127,112,.96)',
  face: 'radial-gradient(circle at 88% 50%, rgba(255,229,216,.26), transparent 30%), linear-gradient(135deg, #f39a8d, #e87869)',
  flower: 'rgba(255,239,227,.52)',
  hover: 'filter: drop-shadow(0 0 10px rgba(238,119,102,.35));',
  focusGlow: '0 0 10px rgba(238,119,102,.4)',
  more: ' text-shadow: 0 1px 1px rgba(106,54,47,.12);',
})

/**
 * The hover colour comes from `CLOSE_CSS`, so the prop for it is emptied. Only the x differs
 * between the boxes, by one.
 */
const closeButton = (x: number): ElementEdit => ({
  rect: { x, y: 173 },
  style: { customCss: CLOSE_CSS },
  props: { hoverBorderColor: undefined },
})

/**
 * Spread first in both boxes, so an entry of a box under the same key would replace the shared one
 * entirely, font included.
 */
const TEXTS_AND_CONFIRM: Readonly<Record<string, ElementEdit>> = {
  'message-message': { style: { fontFamily: SONG } },
  'message-description': { style: { fontFamily: SONG } },
  'message-confirm': { style: { fontFamily: SONG, customCss: CONFIRM_CSS } },
}

const CONFIRM_TITLE_ROW: RectRow = [676, 177, 325, 45]

/** Replaces the generated title, and has been stored under this id. */
const CONFIRM_TITLE: VisualUIElement = {
  id: 'text-mu14guin-3822',
  type: 'text',
  name: '标题',
  rect: rectOf(CONFIRM_TITLE_ROW),
  anchor: 'c',
  style: TITLE_STYLE,
  props: { text: '{{message.title}}', [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: 'message-title' },
  events: {},
}

/**
 * The generated title is dropped and its replacement carries the 'message-title' role, so the box
 * still has one element in that role.
 */
export const confirmBox: ThemePageDesign = {
  firstTemplateId: 'mtxhmk13-2887',
  drop: ['message-title'],
  place: [{ into: 'message-content', elements: [CONFIRM_TITLE] }],
  change: {
    ...TEXTS_AND_CONFIRM,
    'message-close': closeButton(1447),
    'message-cancel': { style: { fontFamily: SONG, fill: 'rgba(235, 227, 220, 1)', customCss: CANCEL_CSS } },
  },
}

/**
 * An alert has nothing to refuse, so the cancel button is dropped. The title keeps its id here,
 * and can be changed in place.
 */
export const alertBox: ThemePageDesign = {
  firstTemplateId: 'mtxhmk13-2887',
  drop: ['message-cancel'],
  change: {
    ...TEXTS_AND_CONFIRM,
    'message-close': closeButton(1448),
    'message-title': { rect: rectOf([660, 169, 325, 45]), style: TITLE_STYLE },
  },
}
