import type { ThemePageDesign } from '../theme-design'

const EDGE = '#111318'
const SHADE = 'rgba(0, 0, 0, 0.78)'

const outer = { width: 1, color: EDGE }
const outlined = { style: { textStroke: { mode: 'outer', width: 1, color: SHADE, outer } } }

export const titleScreen: ThemePageDesign = {
  change: {
    'menu-start': outlined,
    'menu-load': outlined,
    'menu-gallery': outlined,
    'menu-settings': outlined,
    'menu-exit': {
      style: {
        color: '#ffffff',
        textStroke: { mode: 'outer', width: 0.75, color: EDGE, outer },
        textShadows: [{ offsetX: 0, offsetY: 2, blur: 2, color: SHADE }],
      },
    },
  },
}
