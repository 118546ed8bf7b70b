/*
 * Gives a choice page its spring-book look through patches keyed by element id. `springBookChoice`
 * builds the patches for an asset folder and hands them to `applyElementPatches` with the
 * document's elements. The patches set geometry, pictures and the colours of each state, while
 * `LIST_CSS`, attached to the list, adds motion, shadows and the look of the active option. The
 * two halves have to agree on times, colours and the number of options.
 */
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { applyElementPatches, type ElementPatches } from './elements'
import { LATIN_SERIF, PAPER_SERIF } from './fonts'

const INK = '#344b5b'
/**
 * Shared by number and text, so that both change together. `LIST_CSS` repeats the pressed colour
 * for the active option, so the two have to be changed together.
 */
const STATE_COLORS = { hoverColor: '#456878', pressedColor: '#c84f47', disabledColor: '#9ba0a0' }

/**
 * Has no `&` of its own: each selector in a comma list needs one in front, or it would not be tied
 * to the list element.
 */
const ENABLED = '[data-choice-disabled="false"]'
/**
 * Already begins with `&`, so it can only stand at the start of a selector.
 */
const ACTIVE = '& [data-choice-active="true"]'
/**
 * Gets its shadow by `drop-shadow()`, which follows the outline of the option's picture, where a
 * box shadow would follow the rectangle.
 */
const SURFACE = '.vui-choice-item-surface'

/** An entrance that kept its last frame would hold the options down under the pointer. */
const LIST_CSS = [
  '& .vui-choice-menu { overflow: visible !important; }',
  '& [data-visual-ui-choice-mode="runtime"] .vui-choice-option { animation: spring-book-choice-in 470ms cubic-bezier(0.2, 0.84, 0.28, 1) backwards; transition: transform 180ms ease, filter 180ms ease; }',
  ...[90, 160, 230, 300].map(
    (delayMs, index) =>
      `& [data-visual-ui-choice-mode="runtime"] [data-choice-index="${index}"] { animation-delay: ${delayMs}ms; }`,
  ),
  `& ${ENABLED}:hover, & ${ENABLED}:focus-visible { outline: none !important; box-shadow: none; transform: translateY(-3px); }`,
  `& ${SURFACE} { overflow: visible; background: none !important; box-shadow: none !important; filter: drop-shadow(0 10px 16px rgba(37, 50, 57, 0.12)); }`,
  `& ${ENABLED}:hover ${SURFACE}, & ${ENABLED}:focus-visible ${SURFACE} { filter: drop-shadow(0 13px 18px rgba(37, 50, 57, 0.17)); }`,
  `${ACTIVE} ${SURFACE} { filter: drop-shadow(0 13px 20px rgba(177, 86, 73, 0.18)); }`,
  `& [data-choice-disabled="true"] ${SURFACE} { filter: drop-shadow(0 7px 10px rgba(37, 50, 57, 0.07)); }`,
  `${ACTIVE} [data-choice-image-states] { opacity: 0 !important; }`,
  `${ACTIVE} [data-choice-image-states~="pressed"] { opacity: 1 !important; }`,
  `${ACTIVE} .vui-choice-number, ${ACTIVE} .vui-choice-text, ${ACTIVE} .vui-choice-text-paint { color: #c84f47 !important; }`,
  '& [data-choice-confirmed="true"] { animation: spring-book-choice-confirm 390ms ease !important; }',
  '@keyframes spring-book-choice-in { from { opacity: 0; transform: translateY(20px); } to { opacity: 1; transform: none; } }',
  '@keyframes spring-book-choice-confirm { 0%, 100% { transform: scale(1); } 45% { transform: scale(0.985); filter: drop-shadow(0 0 28px rgba(232, 121, 110, 0.42)); } }',
].join(' ')

/**
 * A function because the picture paths depend on the folder, which is passed without a trailing
 * slash.
 */
function patchesFor(assetFolder: string): ElementPatches {
  // The list has room for exactly four options: 4 × 116 + 3 × 20 = 524. The entrance delays in the
  // CSS also cover indexes 0 to 3, so a fifth option would start without delay. Item, indicator
  // and number share the list's corner at 490, 278, and the text starts 188 further right, clear
  // of the 142 wide number. The confirm delay of 410 ms outlasts the confirm animation of 390 ms.
  return {
    'choice-dialog-list': {
      rect: { x: 490, y: 278, w: 940, h: 524 },
      style: {
        fill: 'transparent',
        borderColor: 'transparent',
        borderWidth: 0,
        radius: 0,
        fontFamily: PAPER_SERIF,
        fontSize: 30,
        fontWeight: 500,
        letterSpacing: 5,
        color: INK,
        customCss: LIST_CSS,
      },
      // The options come in one by one, by the CSS of the list.
      animation: { exit: { preset: 'fade', durationMs: 190, delayMs: 0 } },
      props: {
        direction: 'vertical',
        gap: 20,
        itemHeight: 116,
        showNumbers: true,
        previewChoices: ['去海边看看', '留在车站等下一班车', '把那封信交给她', '暂时保持沉默'],
        previewDisabledIndex: 3,
        previewSelectedIndex: 1,
        confirmDelayMs: 410,
      },
    },
    'choice-dialog-item': {
      rect: { x: 490, y: 278, w: 940, h: 116 },
      style: { fill: 'transparent', borderColor: 'transparent', borderWidth: 0, radius: 0 },
      props: {
        itemImage: `${assetFolder}/choice-item-default.svg`,
        itemHoverImage: `${assetFolder}/choice-item-hover.svg`,
        itemPressedImage: `${assetFolder}/choice-item-focus.svg`,
        itemDisabledImage: `${assetFolder}/choice-item-disabled.svg`,
        hoverFill: 'transparent',
        pressedFill: 'transparent',
        disabledFill: 'transparent',
        focusColor: '#6a94a4',
      },
    },
    'choice-dialog-indicator': { rect: { x: 490, y: 278, w: 1, h: 1 }, hidden: true },
    'choice-dialog-number': {
      rect: { x: 490, y: 278, w: 142, h: 116 },
      style: {
        fontSize: 33,
        fontWeight: 400,
        letterSpacing: 2,
        color: INK,
        opacity: 92,
        fontFamily: LATIN_SERIF,
        textAlign: 'center',
      },
      props: {
        numberFormat: 'leading-zero',
        numberStart: 1,
        ...STATE_COLORS,
        hoverOpacity: 92,
        pressedOpacity: 92,
        disabledOpacity: 63,
      },
    },
    'choice-dialog-text': {
      rect: { x: 678, y: 278, w: 482, h: 116 },
      style: {
        fontSize: 30,
        fontWeight: 500,
        color: INK,
        fontFamily: PAPER_SERIF,
        letterSpacing: 5,
        textAlign: 'left',
      },
      props: { ...STATE_COLORS, lineHeight: 1 },
    },
  }
}

/**
 * Returns a new document object; everything but the elements is carried over from the one passed
 * in.
 */
export function springBookChoice(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  return { ...document, elements: applyElementPatches(document.elements, patchesFor(assetFolder)) }
}
