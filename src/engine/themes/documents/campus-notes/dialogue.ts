/*
 * Builds two designs for the same five dialogue elements: a narrower box and a wide layout. One
 * factory holds the shared colours, styles and CSS, and the two calls at the end supply the name,
 * the backdrop style and four rects. The paper and the cloth are drawn with gradients and
 * pseudo-elements in CSS strings, while the pencil is a picture. It is all built once, when the
 * module loads, so the two designs share objects and strings that must not be mutated.
 */
import type { VisualUIRect } from '@engine/types/visual-ui'
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { campusPicture, INK, ruledPaperCss, writing } from './look'

/**
 * The frame and the name tag both switch their gradient off with this one object, since their
 * surfaces come from the custom CSS.
 */
const NO_GRADIENT = { enabled: false, angle: 0, startColor: 'transparent', endColor: 'transparent' }

/** A ring-bound sheet. The pseudo-elements draw its rings and the rule below the name. */
const NOTEBOOK_CSS = `
position: relative; overflow: visible; background: transparent; filter: drop-shadow(0 22px 34px rgba(5,13,24,.28));
& > [data-visual-ui-dialogue-layer="frame"] {
  overflow: hidden; border-radius: 16px 35px 28px 16px !important;
  ${ruledPaperCss({
    speck: 'radial-gradient(circle at 15% 25%,rgba(255,255,255,.76) 0 1px,transparent 1.7px)',
    tile: '27px 14px',
    fibre: 'rgba(109,87,60,.018)',
    ruleEveryPx: 57,
    rule: 'rgba(80,92,101,.19)',
    sheet: 'linear-gradient(112deg,rgba(255,251,243,.995),rgba(246,238,224,.99) 54%,rgba(251,246,236,.995))',
  })}
  box-shadow: inset 0 1px rgba(255,255,255,.96), inset 0 -1px rgba(122,98,67,.16);
}
&::before {
  content: ""; position: absolute; z-index: 5; top: 15px; bottom: 14px; left: 0; width: 72px;
  border-right: 1px dashed rgba(48,58,67,.16);
  background: radial-gradient(circle at 32px 11px,rgba(255,255,255,.22) 0 3px,#4f504e 4px 10px,rgba(28,27,25,.62) 10px 11px,transparent 12px) 0 0 / 72px 52px repeat-y;
  pointer-events: none;
}
&::after {
  content: ""; position: absolute; z-index: 4; top: 93px; left: 72px; right: 55px; height: 1px;
  background: rgba(74,84,92,.19); pointer-events: none;
}`

/**
 * The first gradient listed lies on top: faint 1px stripes that repeat every 5px over the blue.
 * The tag and its name layer both use it.
 */
const CLOTH =
  'repeating-linear-gradient(7deg,rgba(255,255,255,.024) 0 1px,transparent 1px 5px), linear-gradient(120deg,#132741,#1f3858 68%,#182e4b)'
/**
 * Shared by the loops and the two straight stitches, so that they match. It must stand before
 * LOOP, which reads it at once.
 */
const THREAD = 'rgba(229,209,167,.7)'
/**
 * A ring, clear inside 3px and again from 6px. The stops are measured sideways; in the 15 by 8px
 * tile the ellipse is flattened by 8/15, so the thread 4 to 5px out sideways lies only about 2.1
 * to 2.7px out vertically and fits the tile.
 */
const LOOP = `radial-gradient(ellipse at center,transparent 0 3px,${THREAD} 4px 5px,transparent 6px)`

/** A cloth tag. The pseudo-elements draw its seam and the ornament below the name. */
const NAME_TAG_CSS = `
position: relative; overflow: visible; background: ${CLOTH};
box-shadow: 0 8px 15px rgba(8,21,37,.32), inset 0 0 0 4px rgba(240,219,175,.12);
& > [data-visual-ui-dialogue-layer="name"] {
  padding: 3px 42px 0; border-radius: 11px 14px 13px 11px !important; background: ${CLOTH} !important;
}
&::before {
  content: ""; position: absolute; z-index: 2; inset: 6px; border: 1px dashed rgba(238,217,174,.57);
  border-radius: 6px 8px 8px 6px; pointer-events: none;
}
&::after {
  content: ""; position: absolute; z-index: 3; left: 16px; right: 16px; bottom: 9px; height: 9px;
  background:
    linear-gradient(${THREAD},${THREAD}) left bottom / 35px 1px no-repeat,
    linear-gradient(${THREAD},${THREAD}) right bottom / 35px 1px no-repeat,
    ${LOOP} 28px 1px / 15px 8px no-repeat,
    ${LOOP} calc(100% - 28px) 1px / 15px 8px no-repeat;
  pointer-events: none;
}`

/**
 * Both designs pass this as fixedDefaultRect. The box still places its own pencil at x 1692, which
 * ends at 1745, inside its frame's right edge at 149 + 1622 = 1771.
 */
const PENCIL_RECT = rectOf([1756, 963, 53, 53])

/**
 * Holds just what differs between the two designs. The rects share one coordinate system and are
 * not relative to the frame, so moving the frame means moving the other three as well.
 */
interface Layout {
  name: string
  /**
   * Spread after the transparent fill, so a fill given here would replace it.
   */
  backdrop: ElementEdit['style']
  frame: VisualUIRect
  text: VisualUIRect
  nameTag: VisualUIRect
  pencil: VisualUIRect
}

/**
 * Spread order matters: keys written after writing(...) win over what it returns. The line height
 * of the text is given in both style and props, and the two values must stay equal.
 */
const dialoguePage = ({ name, backdrop, frame, text, nameTag, pencil }: Layout): ThemePageDesign => ({
  name,
  change: {
    'dialogue-backdrop': { style: { fill: 'transparent', ...backdrop } },
    'dialogue-frame': {
      rect: frame,
      style: {
        fill: '#f8f1e5',
        borderColor: 'rgba(96,79,58,.28)',
        borderWidth: 1,
        radius: 16,
        opacity: 99,
        backdropBlur: 0,
        customCss: NOTEBOOK_CSS,
      },
      props: { linearGradient: NO_GRADIENT },
    },
    'dialogue-text': {
      rect: text,
      style: { ...writing({ size: 43, color: INK.body, spacing: 5 }), lineHeight: 1.68 },
      props: { lineHeight: 1.68, textShadows: [] },
    },
    'dialogue-name': {
      rect: nameTag,
      style: {
        ...writing({ size: 41, color: '#f7edda', spacing: 8, align: 'center' }),
        fill: '#172b48',
        borderColor: 'rgba(186,157,103,.86)',
        borderWidth: 2,
        radius: 11,
        customCss: NAME_TAG_CSS,
      },
      props: { linearGradient: NO_GRADIENT, textShadows: [], textStroke: { width: 0, color: 'transparent' } },
    },
    'dialogue-wait-cursor': {
      rect: pencil,
      style: { color: '#ad783f', opacity: 88 },
      props: {
        fixedDefaultRect: PENCIL_RECT,
        source: 'image',
        imageAsset: campusPicture('dialogue-pencil.svg'),
        accentColor: '#ad783f',
        animation: 'sway',
        durationMs: 1600,
      },
    },
  },
})

/** The box of a preset, narrower than that of the dialogue page. */
export const dialogueBox = dialoguePage({
  name: '对话框 · 放课后纪事',
  backdrop: { opacity: 0 },
  frame: rectOf([149, 776, 1622, 274]),
  text: rectOf([288, 827, 1394, 155]),
  nameTag: rectOf([195, 711, 291, 82]),
  pencil: rectOf([1692, 964, 53, 53]),
})

/**
 * The backdrop is visible here, unlike in the box, where its opacity is 0. Its gradient stays
 * clear down to 58% of the height and then darkens to .18 at the bottom edge, and pointer events
 * pass through it. The pencil stands exactly on its default rect.
 */
export const dialogueLayout = dialoguePage({
  name: '对白布局 · 放课后纪事',
  backdrop: {
    opacity: 100,
    customCss:
      'background: linear-gradient(180deg, transparent 0%, transparent 58%, rgba(21,43,75,.18) 100%); pointer-events: none;',
  },
  frame: rectOf([43, 744, 1838, 310]),
  text: rectOf([186, 863, 1547, 113]),
  nameTag: rectOf([127, 715, 291, 82]),
  pencil: PENCIL_RECT,
})
