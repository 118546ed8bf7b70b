import { VISUAL_UI_SUB_TEMPLATE_ROLE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ThemePageDesign } from '../theme-pages'
import { campusPicture, closeButton, INK, PALETTE, PAPER_BUTTON, UNPAINTED, VEIL, writing } from './look'

const CARD = campusPicture('player-input-frame.png')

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
      style: { color: PALETTE.text, fill: 'rgba(251, 244, 232, 0.98)', borderColor: PALETTE.accent },
      props: {
        title: '你的名字',
        description: '故事中的同学该怎样称呼你？',
        maxLength: 12,
        dismissible: true,
        backgroundImage: CARD,
        // The control style of this theme is for dark fields, where the placeholder is nearly white.
        textAppearances: { placeholder: { color: 'rgba(20,42,69,.5)' } },
      },
    },
    'input-content': { rect: { w: 1613, h: 846 } },
    'input-background': { rect: { w: 1613, h: 846 }, props: { asset: CARD } },
    'input-title': {
      rect: rectOf([579, 108, 480, 78]),
      style: writing({ size: 45, color: '#f7ead3', spacing: 5 }),
    },
    'input-description': {
      rect: rectOf([322, 229, 997, 48]),
      style: writing({ size: 37, color: '#172431', spacing: 3 }),
    },
    'input-divider': { rect: rectOf([292, 303, 1057, 2]), style: { fill: 'rgba(76,93,103,.25)' } },
    'input-field-surface': {
      rect: rectOf([325, 353, 992, 92]),
      style: {
        fill: 'rgba(255,252,245,.78)',
        borderColor: 'rgba(30,55,84,.86)',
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
      style: { ...PAPER_BUTTON, color: '#f7ead3', fill: INK.navy, borderColor: INK.navy, borderWidth: 2 },
    },
  },
}
