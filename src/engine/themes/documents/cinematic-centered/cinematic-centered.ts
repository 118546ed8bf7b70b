import { GALGAME_SYSTEM_RECIPES } from '../../data/recipes'
import { CLEAR_CSS } from '../../families/flat-look'
import { collectionCss } from '../../families/galgame-system'
import type { ThemeDesign } from '../theme-design'

const { palette } = GALGAME_SYSTEM_RECIPES['cinematic-centered']

/** No button in a list has a surface of its own, those of the templates included. */
const plainList = {
  style: {
    customCss: collectionCss({
      palette,
      rows: 2,
      cardRatio: '320 / 220',
      button: 'button',
    }),
  },
}

/** Behind the picture of a card, it shows where a locked card has none. */
const plate = { fill: palette.surface, radius: 4 }

/** In proportions that make the thumb round, in the middle of its row. */
const switchAt = (y: number) => ({ rect: { y, w: 80, h: 40 }, props: { thumbOffFill: palette.textMuted } })

export const cinematicCentered: ThemeDesign = {
  themeId: 'cinematic-centered',
  isDressedByRules: true,
  pages: {
    'choice-dialog': {
      change: {
        'choice-dialog-list': {
          style: {
            customCss: `${CLEAR_CSS} & .vui-choice-number, & .vui-choice-line { visibility: hidden !important; }`,
          },
        },
      },
    },
    'dialogue-box': {
      name: '对话框 · 电影居中',
      recipeBase: 'centred-dialogue',
      change: { 'dialogue-text': { rect: { y: 825 } }, 'dialogue-name': { rect: { y: 767 } } },
    },
    'gallery-screen': {
      change: {
        'cg-item/surface': { rect: { h: 164 }, style: plate },
        'cg-image': { style: { radius: 4 } },
        'cg-character-tabs/cg-character-tabs': { style: { fontSize: 20, radius: 4 } },
        'fragment-item/surface': { rect: { h: 158 }, style: plate },
      },
    },
    'history-screen': { firstTemplateId: 'mtxhmk1q-3128', change: { 'history-list': plainList } },
    'input-dialog': {
      firstTemplateId: 'mtxhmk1r-3171',
      change: { 'input-dialog-standard': { rect: { x: 421, w: 1079 } } },
    },
    'loading-screen': {
      change: {
        'loading-progress': { props: { trackColor: 'rgba(127,212,200,0.2)', fillColor: '#7fd4c8' } },
      },
    },
    'message-alert': { firstTemplateId: 'mtxhmk1s-3223' },
    'message-confirm': { firstTemplateId: 'mtxhmk1s-3223' },
    'save-screen': { firstTemplateId: 'mtxhmk1v-3455', change: { 'save-grid': plainList } },
    'settings-screen': { change: { 'stopvoice-switch': switchAt(644), 'display-switch': switchAt(254) } },
    // "QS" and "QL" would touch their labels.
    toolbar: {
      change: {
        'toolbar-icon': { style: { fontSize: 20, textAlign: 'center' } },
        'toolbar-label': { style: { textAlign: 'center' } },
      },
    },
  },
}
