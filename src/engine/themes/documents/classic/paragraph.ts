import type { ThemePageDesign } from '../theme-design'

const textShadows = [{ offsetX: 0, offsetY: 2, blur: 5, color: 'rgba(62, 74, 94, 0.28)' }]

/** The named paragraph pages are as the rules make them. */
export const paragraph: ThemePageDesign = {
  change: {
    'background-mask': { style: { fill: '#000000a1', opacity: 56 } },
    paragraph: {
      rect: { h: 960 },
      style: {
        fontSize: 35,
        color: '#f2ede4',
        textStroke: { mode: 'outer', width: 0.5, color: '#56657a' },
        textShadows,
      },
      props: { gap: 19, textShadows },
    },
  },
}
