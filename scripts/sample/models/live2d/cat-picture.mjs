import { cel, dot, faded, line, mirrored, moved, oval, shape, strokes, vertical } from '../../pictures/svg.mjs'
import { CANVAS, PAGE_SIDE, PARTS } from './cat.mjs'

const FUR = '#f6a94e'
const STRIPE = '#d9772b'
const CREAM = '#fff1dc'
const INK = '#6b3a1e'
const TAIL = 'M130 750C240 750 255 660 225 590C208 550 215 520 235 500'

/** @type {Record<keyof typeof PARTS, import('../../pictures/svg.mjs').Drawing>} Each at its place on the canvas. */
const DRAWINGS = {
  tail: [line(TAIL, INK, 50), line(TAIL, FUR, 45), line('M218 560C214 535 221 514 235 500', CREAM, 43)],
  body: [
    cel(
      'M-110 410C-170 500-195 680-170 760C-160 792 160 792 170 760C195 680 170 500 110 410Z',
      FUR,
      INK,
      oval(0, 640, 95, 170, CREAM),
      mirrored(strokes(STRIPE, 22, '190 560 160 560 140 570 115 590', '200 630 170 630 150 640 125 660')),
    ),
    mirrored(
      cel('M20 770C15 720 110 720 110 770C110 796 20 796 20 770Z', CREAM, INK),
      line('M50 768V786M80 768V786', INK, 3),
    ),
    cel('M-128 450C-60 500 60 500 128 450L140 484C60 540-60 540-140 484Z', '#2f7d5b', '#173f2e'),
    dot(0, 535, 26, '#7a5410'),
    dot(0, 535, 23, vertical(512, 558, '#ffe48a, #e0a424')),
    line('M-12 527H12V544H-12ZM-12 527L0 537L12 527', '#7a5410', 2.5),
  ],
  head: [
    mirrored(
      cel('M60 170C100 110 150 76 184 68C204 120 204 190 190 250Z', FUR, INK),
      shape('M104 170C124 136 150 112 172 102C182 136 182 176 176 210Z', '#f7b9ae'),
    ),
    cel(
      'M0 146C130 146 205 220 215 320C225 420 130 482 0 482C-130 482-225 420-215 320C-205 220-130 146 0 146Z',
      FUR,
      INK,
      oval(0, 420, 130, 92, CREAM),
      strokes(STRIPE, 24, '0 130 0 170 0 200 0 240'),
      mirrored(strokes(STRIPE, 20, '56 135 54 170 50 195 44 225', '235 290 210 288 190 292 165 300')),
    ),
  ],
  muzzle: [
    shape('M-17 342H17L0 362Z', '#e0706c'),
    mirrored(line('M0 360C0 386 34 390 46 370', INK, 4), line('M130 358L240 338M132 378L244 384', INK, 2.5)),
  ],
  eyes: mirrored(
    oval(92, 296, 32, 40, '#3c2414'),
    oval(92, 310, 22, 22, '#7d9a3a'),
    oval(92, 298, 13, 28, '#24140a'),
    dot(82, 278, 9, '#fff'),
  ),
  smile: mirrored(line('M58 308C72 270 112 270 126 308', INK, 9), faded(0.6, oval(142, 346, 38, 20, '#ff7b7b'))),
  mouth: shape('M-38 380H38C40 470-40 470-38 380Z', '#6e2230'),
  tongue: oval(0, 438, 34, 28, '#f58a94'),
}

const parts = /** @type {(keyof typeof PARTS)[]} */ (Object.keys(PARTS))

/** The model's texture, and the still picture that stands in while it loads. Both are drawn around their middle. */
export const CAT_PICTURES = {
  cat: {
    width: PAGE_SIDE,
    height: PAGE_SIDE,
    drawing: parts.map((id) => {
      const { box, onPage } = PARTS[id]
      const [x, y] = [onPage[0] - box[0], onPage[1] - box[1]].map((offset) => offset - PAGE_SIDE / 2)
      return moved(`translate(${x} ${y})`, DRAWINGS[id])
    }),
  },
  'cat-still': {
    width: CANVAS.width,
    height: CANVAS.height,
    drawing: moved(`translate(0 ${-CANVAS.height / 2})`, [
      DRAWINGS.tail,
      DRAWINGS.body,
      DRAWINGS.head,
      DRAWINGS.muzzle,
      DRAWINGS.eyes,
    ]),
  },
}
