// The game's name over the town, above the place of the title menu.
import { box, linear, moved, shape, tag } from '../pictures/svg.mjs'

const INK = '#141414'
const RED = '#c51926'

/** @type {(x: number, y: number, size: number, fill: string, text: string, edge?: string) => string} */
const lettering = (x, y, size, fill, text, edge = INK) =>
  tag(
    'text',
    {
      x,
      y,
      fill,
      stroke: edge,
      'stroke-width': size / 7,
      'paint-order': 'stroke',
      'font-size': size,
      'font-weight': 900,
      'font-family': "'Noto Sans CJK SC', sans-serif",
      'letter-spacing': 4,
    },
    text,
  )

/** In pixels of the map. */
export const title = () => [
  box(0, 0, 1672, 941, linear(0, 0, 1000, 0, '#141414e6, #141414b3 0.45, #14141400')),
  moved(
    'translate(122 96) rotate(-4)',
    shape('M14 14H560L536 128H-10Z', INK),
    shape('M0 0H546L522 114H-24Z', RED),
    lettering(62, 88, 84, '#fffdfa', '八天以后，'),
  ),
  moved(
    'translate(270 222) rotate(-4)',
    shape('M14 12H396L376 106H-6Z', INK),
    shape('M0 0H382L362 94H-20Z', '#fbf1dc'),
    lettering(62, 74, 76, RED, '试玩会', '#fffdfa'),
  ),
]
