// Paints the atlas page of the cat in spine-cat.mjs.
import { box, cel, dot, faded, line, linear, mirrored, moved, oval, shape, vertical } from '../pictures/svg.mjs'
import { CAT_PAGE, CAT_REGIONS } from './spine-cat.mjs'

/** @import { Drawing } from '../pictures/svg.mjs' */

const INK = '#4a3430'
const FUR = '#fbead2'
const GINGER = '#eda559'
const GOLD = '#f3c453'

/** @type {(light: string, dark: string) => Drawing} */
const coat = (light, dark) => [
  cel(
    'M-62 -144H62C104 -120 122 20 134 128Q0 162 -134 128C-122 20 -104 -120 -62 -144Z',
    vertical(-150, 150, `${light}, ${dark}`),
    INK,
    line('M-140 104Q0 138 140 104', GOLD, 8),
    line('M0 -140V150', INK, 2),
    mirrored(box(52, 36, 50, 44, dark, 8)),
  ),
  mirrored(cel('M0 -92L70 -142L84 -112L36 -66Z', '#fffaf0', INK)),
  dot(0, 66, 8, GOLD),
  dot(0, 98, 8, GOLD),
]

/** @type {(light: string, dark: string) => Drawing} */
const cap = (light, dark) => [
  cel('M-66 24L-84 -26Q0 -72 84 -26L66 24Z', light, INK, box(-90, 2, 180, 24, dark)),
  cel('M-70 22H70Q60 50 0 50Q-60 50 -70 22Z', '#35303c', INK),
  dot(0, -16, 13, GOLD),
]

/** @type {(outline: string) => Drawing} */
const openMouth = (outline) => cel(outline, '#8c3540', INK, oval(0, 22, 18, 14, '#f08f98'))

/** @type {Record<string, Drawing>} Each is drawn around its middle. */
const PARTS = {
  head: [
    mirrored(cel('M52 -78L132 -144Q156 -80 140 -10Z', GINGER, INK, shape('M84 -66L126 -112L130 -36Z', '#f7c3bb'))),
    cel(
      'M0 -98C96 -98 152 -40 156 40C160 116 84 144 0 144C-84 144 -160 116 -156 40C-152 -40 -96 -98 0 -98Z',
      FUR,
      INK,
      oval(104, -50, 84, 66, GINGER),
      mirrored(faded(0.55, oval(98, 72, 26, 14, '#f59c94'))),
    ),
    shape('M-11 50H11L0 63Z', '#d9767a'),
    mirrored(line('M122 56L166 48M124 74L166 80', INK, 2.5)),
  ],
  'blue/coat': coat('#5b8fd0', '#2f5590'),
  'red/coat': coat('#e2685a', '#a63838'),
  'blue/cap': cap('#5b8fd0', '#2f5590'),
  'red/cap': cap('#e2685a', '#a63838'),
  arm: cel('M-24 -66Q0 -104 24 -66L30 52C30 98 -30 98 -30 52Z', FUR, INK, oval(0, 60, 13, 11, '#f7b3ab')),
  tail: [
    line('M-34 98C30 70 -16 -20 8 -72Q16 -94 30 -92', INK, 42),
    line('M-34 98C30 70 -16 -20 8 -72Q16 -94 30 -92', GINGER, 37),
    line('M8 -72Q16 -94 30 -92', FUR, 37),
  ],
  feet: mirrored(cel('M22 -38H76V0C106 8 100 36 76 36H36Q20 36 20 16Z', FUR, INK, line('M58 22V36M76 20V36', INK))),
  badge: [
    dot(0, 0, 43, INK),
    dot(0, 0, 41, '#c98f2c'),
    cel('M-25 -17H25V17H-25Z', '#e8dcc0', INK),
    line('M-25 -17L0 4L25 -17', INK),
  ],
  glint: shape('M-2 -58H24L2 58H-24Z', linear(-24, 0, 24, 0, '#ffffff40, #ffffffb0, #ffffff40')),
  'eyes/open': [-62, 62].map((x) => [
    oval(x, 0, 21, 28, INK),
    oval(x, 10, 13, 13, '#5fa58a'),
    dot(x - 6, -11, 8, '#fff'),
  ]),
  'eyes/happy': mirrored(line('M38 10Q62 -26 86 10', INK, 8)),
  'mouth/calm': line('M-26 -20Q-13 -2 0 -22Q13 -2 26 -20', INK, 4),
  'mouth/grin': [shape('M10 -9L17 4L22 -14Z', '#fff'), line('M-32 -22Q0 6 32 -22', INK, 4)],
  'mouth/a': openMouth('M-26 -20Q0 -28 26 -20C30 44 -30 44 -26 -20Z'),
  'mouth/i': openMouth('M-34 -20Q0 -24 34 -20C24 8 -24 8 -34 -20Z'),
  'mouth/o': openMouth('M0 -24C24 -24 24 20 0 20C-24 20 -24 -24 0 -24Z'),
}

/** @type {(entry: [string, import('./spine-cat.mjs').Region]) => Drawing} */
function pack([name, { x, y, width, height, rotated }]) {
  const [across, down] = rotated ? [height, width] : [width, height]
  return moved(`translate(${x + across / 2} ${y + down / 2}) rotate(${rotated ? -90 : 0})`, PARTS[name])
}

const { width, height } = CAT_PAGE

/** Drawn around its middle, like the showcase's other pictures. */
export const catPage = {
  width,
  height,
  drawing: moved(`translate(${-width / 2} ${-height / 2})`, Object.entries(CAT_REGIONS).map(pack)),
}
