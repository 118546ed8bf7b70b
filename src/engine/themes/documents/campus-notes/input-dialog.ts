/*
 * Dresses the input dialog as a notebook page with a picture behind it. There are two layouts to
 * keep alike: the name question is made of separate elements placed by rect over the picture,
 * while the plain layout is reached through a CSS string on the dialog element. Both draw on the
 * same constants for field, title and buttons. A change to a shared constant therefore shows in
 * both, but a change to a rect affects the name question alone, and its counterpart in the CSS has
 * to be adjusted by hand.
 */
import { VISUAL_UI_SUB_TEMPLATE_ROLE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { partCss } from '../part-css'
import type { ThemePageDesign } from '../theme-design'
import {
  campusPicture,
  closeButton,
  INK,
  PAGE_FONT,
  PALETTE,
  PAPER_BUTTON,
  TURNING_CLOSE_CSS,
  UNPAINTED,
  VEIL,
  writing,
} from './look'

/**
 * Given both to the dialog as its backgroundImage and to the input-background element as its
 * asset, so the two layouts lie on the same picture.
 */
const CARD = campusPicture('player-input-frame.png')
/**
 * The field's colours for both layouts. The plain one receives them as CSS variables, with the
 * same fill when focused, and also uses the fill behind its radio answers.
 */
const FIELD = { fill: 'rgba(255,252,245,.78)', border: 'rgba(30,55,84,.86)' }
/**
 * For text on dark ground: the title and the label of the navy confirm button, in both layouts.
 */
const CREAM = '#f7ead3'

/**
 * Questions for a number or for yes or no have a layout of their own. It knows nothing of the notebook in the picture,
 * and would put its buttons beside the page.
 */
const PLAIN_LAYOUT_CSS = [
  `& .vui-plain-dialog { padding: 100px 256px 171px 281px; font-family: ${PAGE_FONT}; font-weight: 700; color: ${INK.body}; --vui-dialog-input-border: ${FIELD.border}; --vui-dialog-input-background: ${FIELD.fill}; --vui-dialog-input-focus-background: ${FIELD.fill}; }`,
  `& .vui-plain-dialog-title { padding: 0; font-size: 39px; font-weight: 700; line-height: 72px; white-space: nowrap; color: ${CREAM}; }`,
  '& .vui-plain-dialog-description { flex: none; height: 100px; margin: 16px 0 0; border-color: rgba(76,93,103,.25); font-size: 30px; line-height: 1.4; color: #172431; }',
  '& :is(.vui-plain-dialog-box, .vui-plain-dialog-answers) { height: 85px; margin: 39px 0 0; }',
  '& .vui-plain-dialog-box { border-width: 3px; border-radius: 6px; box-shadow: inset 0 0 0 4px rgba(255,255,255,.58); font-size: 34px; }',
  '& .vui-plain-dialog-label { border-color: rgba(57,76,94,.26); font-size: 25px; }',
  `& [role="radio"] { border: 2px solid rgba(111,92,64,.48); border-radius: 6px; background: ${FIELD.fill}; font-size: 30px; }`,
  `& [role="radio"][aria-checked="true"] { border-color: ${INK.navy}; background: ${INK.navy}; box-shadow: none; }`,
  '& .vui-plain-dialog-note { font-size: 20px; }',
  '& .vui-plain-dialog-buttons { gap: 41px; }',
  partCss(
    '.vui-plain-dialog-buttons > button',
    `width: 235px; height: 91px; border: 2px solid ${PAPER_BUTTON.borderColor}; border-radius: 6px; background: ${PAPER_BUTTON.fill}; font-size: 25px; ${PAPER_BUTTON.customCss}`,
  ),
  `& .vui-plain-dialog-buttons > [type="submit"] { border-color: ${INK.navy}; background: ${INK.navy}; color: ${CREAM}; }`,
  partCss(
    '.vui-plain-dialog-close',
    `top: 135px; right: 139px; width: 58px; height: 58px; border: 2px solid ${INK.navy}; border-radius: 50%; background: none; font-size: 44px; color: ${INK.navy}; ${TURNING_CLOSE_CSS}`,
  ),
].join(' ')

/**
 * The close button gets a new id but carries the role input-close, which marks it as the successor
 * of the dropped one. The input has no paint of its own: the surface behind it, x 325 to 1317,
 * draws the box for label, divider and input together. Error and counter line up with its left and
 * right edges (979 + 338 = 1317). The confirm button spreads PAPER_BUTTON first, so its navy
 * colours win. The plain layout's paddings are fitted to the dialog's 1394 by 784 and leave 857 by
 * 513 for content, so resizing the dialog means changing them too.
 */
export const inputDialog: ThemePageDesign = {
  name: '姓名输入 · 放课后纪事',
  firstTemplateId: 'mtxhmjxc-295',
  drop: ['input-title-icon', 'input-close'],
  place: [
    {
      into: 'input-content',
      elements: [
        closeButton({
          id: 'button-mu2dei1y-209',
          at: [1385, 146],
          props: { [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: 'input-close' },
        }),
      ],
    },
  ],
  change: {
    'input-dialog-mask': VEIL,
    'input-dialog-standard': {
      rect: rectOf([263, 148, 1394, 784]),
      style: {
        color: PALETTE.text,
        fill: 'rgba(251, 244, 232, 0.98)',
        borderColor: PALETTE.accent,
        customCss: PLAIN_LAYOUT_CSS,
      },
      props: {
        title: '你的名字',
        description: '故事中的同学该怎样称呼你？',
        maxLength: 12,
        dismissible: true,
        backgroundImage: CARD,
      },
    },
    'input-content': { rect: { w: 1613, h: 846 } },
    'input-background': { rect: { w: 1613, h: 846 }, props: { asset: CARD } },
    'input-title': {
      rect: rectOf([579, 108, 480, 78]),
      style: writing({ size: 45, color: CREAM, spacing: 5 }),
    },
    'input-description': {
      rect: rectOf([322, 229, 997, 48]),
      style: writing({ size: 37, color: '#172431', spacing: 3 }),
    },
    'input-divider': { rect: rectOf([292, 303, 1057, 2]), style: { fill: 'rgba(76,93,103,.25)' } },
    'input-field-surface': {
      rect: rectOf([325, 353, 992, 92]),
      style: {
        fill: FIELD.fill,
        borderColor: FIELD.border,
        borderWidth: 3,
        radius: 6,
        customCss: 'box-shadow: inset 0 0 0 4px rgba(255,255,255,.58),0 8px 17px rgba(25,37,50,.11);',
      },
    },
    'input-label': {
      rect: rectOf([326, 354, 248, 90]),
      style: writing({ size: 27, color: '#3d4b57', spacing: 3, align: 'center' }),
    },
    'input-label-divider': { rect: rectOf([573, 370, 2, 58]), style: { fill: 'rgba(57,76,94,.26)' } },
    'input-control': {
      rect: rectOf([575, 354, 650, 90]),
      style: { ...UNPAINTED, ...writing({ size: 41, color: '#142a45', spacing: 4 }) },
    },
    'input-error': {
      rect: rectOf([325, 462, 420, 30]),
      style: writing({ size: 21, color: '#c84c43', spacing: 1, align: 'left' }),
    },
    'input-counter': {
      rect: rectOf([979, 462, 338, 30]),
      style: writing({ size: 21, color: '#748795', spacing: 3, align: 'right' }),
    },
    'input-cancel': { rect: rectOf([727, 563, 272, 99]), style: { ...PAPER_BUTTON, borderWidth: 2 } },
    'input-confirm': {
      rect: rectOf([1046, 563, 272, 99]),
      style: { ...PAPER_BUTTON, color: CREAM, fill: INK.navy, borderColor: INK.navy, borderWidth: 2 },
    },
  },
}
