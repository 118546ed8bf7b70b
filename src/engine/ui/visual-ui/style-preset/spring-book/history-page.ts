/*
 * Turns a stored history page into the spring-book design. Patches restyle the known elements, and
 * the list gets its item template if that is missing. A blurred scene and a paper veil are then
 * inserted low in the stack, and a back key is put on top. The added elements have fixed ids, by
 * which copies from an earlier run are removed first.
 */
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { SPRING_BOOK_DECORATION_ID } from '../spring-book-decoration'
import { appendMissingSpringBookSubTemplates } from './complete-widget'
import { applyElementPatches, type ElementPatches, image, rect, text } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'
import { closeButtonPatch, paperMaskPatch } from './paper-look'

const LIST_ID = 'history-list'
/**
 * The close button reads this colour while the patches are being built, so the declaration must
 * stay above them.
 */
const INK = '#778da2'

/**
 * Only the style of the shared mask patch is used, and the undefined customCss must follow the
 * spread to clear the CSS from both the patch and the stored mask.
 */
const PATCHES: ElementPatches = {
  mask: { style: { ...paperMaskPatch().style, customCss: undefined } },
  eyebrow: {
    rect: { x: 258, y: 62, w: 560, h: 28 },
    style: { fontSize: 18, color: INK, fontFamily: LATIN_SERIF, letterSpacing: 8, customCss: undefined },
    props: { text: 'NARRATIVE LOG' },
  },
  title: {
    rect: { x: 250, y: 94, w: 430, h: 86 },
    style: { fontSize: 72, color: '#434647', fontFamily: PAPER_SERIF, fontWeight: 500, letterSpacing: 10 },
    props: { text: '历史记录' },
  },
  'title-accent': { hidden: true },
  hint: {
    rect: { x: 620, y: 123, w: 480, h: 34 },
    style: { fontSize: 20, color: INK, fontFamily: PAPER_SERIF, letterSpacing: 3, textAlign: 'left' },
    props: { text: '滚动回看 · 点击重放语音' },
  },
  'close-btn': closeButton(),
  [SPRING_BOOK_DECORATION_ID]: { style: { opacity: 58 }, props: { fit: 'fill' } },
  [LIST_ID]: {
    rect: { x: 224, y: 226, w: 1468, h: 650 },
    style: {
      fill: 'transparent',
      color: '#46494a',
      borderWidth: 0,
      radius: 0,
      fontFamily: PAPER_SERIF,
      fontSize: 26,
      customCss: undefined,
    },
    props: {
      gap: 0,
      accentColor: '#e77c69',
      previewSelectedIndex: 2,
      previewTimelineLabels: [
        '14:05:12',
        '14:05:38',
        '14:06:07',
        '14:06:42',
        '14:07:15',
        '14:07:46',
        '14:08:03',
        '14:08:29',
      ],
    },
  },
}

/**
 * The veil is thinnest around 78% 76% and thickens from .42 to .97 away from there, so the scene
 * shows most at the lower right. The paper grain sits in a pseudo-element so that its multiply
 * blend applies to the grain alone.
 */
const VEIL = rect('spring-book-history-veil', '历史记录纸张蒙版', [0, 0, 1920, 1080], {
  fill: 'transparent',
  customCss: [
    'background: radial-gradient(circle at 78% 76%, rgba(249,245,237,.42) 0%, rgba(249,245,237,.78) 38%, rgba(249,245,237,.97) 79%);',
    '&::after { content: ""; position: absolute; inset: 0; background: repeating-linear-gradient(8deg, rgba(111,96,76,.018) 0 1px, transparent 1px 5px), repeating-linear-gradient(98deg, rgba(255,255,255,.08) 0 1px, transparent 1px 7px); mix-blend-mode: multiply; }',
  ].join(' '),
})

/**
 * The children are placed within the group: the keycap at x 18 is at 877 + 18 = 895 on the page.
 * The click event sits on the group, so key, label and the space between them act as one button.
 */
const BACK_KEY: VisualUIElement = {
  id: 'spring-book-history-back',
  type: 'group',
  name: '返回快捷键',
  rect: { x: 877, y: 972, w: 166, h: 58 },
  anchor: 'tl',
  style: {
    opacity: 100,
    customCss:
      'cursor: default; transition: transform 180ms ease; &:hover { transform: translateY(-2px); } &:focus-visible { outline: 3px solid rgba(231,124,105,.48); outline-offset: 4px; }',
  },
  events: { onClick: { type: 'ui.close' } },
  children: [
    rect('spring-history-back-keycap', 'ESC 键帽', [18, 10, 56, 38], {
      fill: 'transparent',
      borderColor: INK,
      borderWidth: 1,
      radius: 5,
    }),
    text('spring-history-back-key', 'ESC', 'ESC', [18, 10, 56, 38], {
      fontSize: 20,
      color: INK,
      fontFamily: LATIN_SERIF,
      textAlign: 'center',
    }),
    text('spring-history-back-label', '返回', '返回', [87, 10, 61, 38], {
      fontSize: 25,
      color: INK,
      fontFamily: PAPER_SERIF,
      letterSpacing: 3,
      textAlign: 'center',
    }),
  ],
}

function closeButton() {
  const { style, ...patch } = closeButtonPatch(1776, 54, 70)
  return {
    ...patch,
    style: {
      ...style,
      color: INK,
      fill: 'rgba(250,247,240,.48)',
      borderColor: 'rgba(119,141,162,.75)',
      borderWidth: 2,
      fontSize: 46,
    },
  }
}

/** The blurred scene and a veil of paper lie under everything but the page's ground. */
export function springBookHistory(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  // Blurring softens the edges of the picture. The scale pushes them out of view, by 1920 × .025 /
  // 2 = 24 on the left and right and 13.5 at top and bottom.
  const scene = image(
    'spring-book-history-scene',
    '历史记录淡化背景',
    `${assetFolder}/spring-background.png`,
    [0, 0, 1920, 1080],
    { opacity: 34, customCss: 'filter: blur(5px) saturate(.58); transform: scale(1.025);' },
  )
  // The image helper takes no further props, so the fit is added afterwards. Spreading the scene's
  // props keeps its asset.
  const layers = [{ ...scene, props: { ...scene.props, fit: 'cover' } }, VEIL]
  const addedIds = new Set([...layers, BACK_KEY].map(({ id }) => id))
  const patched = applyElementPatches(document.elements, PATCHES)
    .filter(({ id }) => !addedIds.has(id))
    .map((element) =>
      element.id === LIST_ID
        ? appendMissingSpringBookSubTemplates(element, LIST_ID, ['history-item'], assetFolder)
        : element,
    )
  // The layers go directly below the decoration, but never below the first element, which is taken
  // as the ground. A decoration at index 3 gives 3; one at 0, or none at all (-1), gives 1. The
  // index must be searched in the filtered list, since old layers would shift it.
  const position = Math.max(
    1,
    patched.findIndex(({ id }) => id === SPRING_BOOK_DECORATION_ID),
  )
  // For [mask, decoration, title] the position is 1 and the result is [mask, scene, veil,
  // decoration, title, back key]. Running it again on that result gives the same order.
  return { ...document, elements: [...patched.slice(0, position), ...layers, ...patched.slice(position), BACK_KEY] }
}
