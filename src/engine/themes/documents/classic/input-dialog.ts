import type { ThemePageDesign } from '../theme-design'

export const inputDialog: ThemePageDesign = {
  firstTemplateId: 'mtxhmjxc-295',
  change: {
    'input-dialog-standard': { rect: { x: 490, w: 941 } },
    'input-title': { rect: { x: 0, y: 49, w: 1424 }, style: { fontSize: 60 } },
    'input-close': { rect: { x: 1331, y: 49 } },
    'input-description': { rect: { x: 2, w: 1422 } },
    'input-label': { rect: { x: 170, w: 230 } },
  },
}
