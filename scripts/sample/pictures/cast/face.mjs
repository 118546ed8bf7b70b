// Heads are drawn about the point between the eyes.
import {
  blurred,
  box,
  cel,
  dot,
  faded,
  glow,
  line,
  mirrored,
  moved,
  oval,
  shape,
  strokes,
  times,
  vertical,
  within,
} from '../svg.mjs'

/** @import { Drawing } from '../svg.mjs' */
/** @typedef {{ iris: string, irisDark: string, irisLight: string, lash: string, brow: string }} Colouring */
/**
 * @typedef {object} Mood
 * @property {number | 'shut'} lid How far the upper lids hang.
 * @property {number} [droop] How far their outer corners hang.
 * @property {number} [cheek] How far the cheeks push up the lower lids.
 * @property {number} [irisSize]
 * @property {string} brow The curve of the right-hand brow.
 * @property {keyof typeof MOUTHS} mouth
 * @property {number} blush
 * @property {boolean} [tears]
 */

export const SKIN = { base: '#ffeee2', shade: '#f3c3b6', ink: '#b0746c' }
const LIP_INK = '#9c5254'
const FACE =
  'M-113-70C-117-10-113 30-101 61C-89 92-48 119-15 131Q0 136 15 131C48 119 89 92 101 61C113 30 117-10 113-70C105-200-105-200-113-70Z'

/** @type {(d: string, teethEnd: number, tongueY: number) => Drawing} */
const openMouth = (d, teethEnd, tongueY) =>
  cel(d, '#a8444f', LIP_INK, oval(0, tongueY, 19, 14, '#f4928f'), box(-30, 60, 60, teethEnd - 60, '#fffaf5'))

const lowerLip = [glow(0, 95, 19, 9, '#f08a8a', 0.6), oval(3, 95, 3.5, 1.3, '#fff9')]
const MOUTHS = {
  still: [lowerLip, strokes(LIP_INK, 2.6, '-15 87 -6 90 6 90 15 86.5')],
  smile: [
    lowerLip,
    shape('M-18 84Q0 92 18 83C10 99-9 99-18 84Z', '#e07c82'),
    strokes(LIP_INK, 2.8, '-24 80 -10 91 10 91 24 79'),
  ],
  grin: openMouth('M-21 80Q0 86 21 78C16 105-14 106-21 80Z', 60, 101),
  down: [lowerLip, strokes(LIP_INK, 2.8, '-14 92 -6 86 6 86 14 92')],
  laugh: openMouth('M-27 76Q0 82 27 75C26 120-24 121-27 76Z', 85, 108),
  gasp: openMouth('M0 79C16 79 17 108 0 108C-17 108-16 79 0 79Z', 83, 110),
}

/** @type {(hairShadow: Drawing) => Drawing} */
export const bareHead = (hairShadow) => [
  mirrored(
    cel('M108 0C134-22 138 30 102 56Z', SKIN.base, SKIN.ink, strokes(SKIN.shade, 7, '122 2 126 14 120 30 110 40')),
  ),
  cel(
    FACE,
    SKIN.base,
    SKIN.ink,
    blurred(7, faded(0.6, line('M-116 0C-112 70-80 100-20 138', SKIN.shade, 22))),
    faded(0.85, hairShadow),
  ),
  glow(0, 48, 14, 12, '#f7a9a0', 0.45),
  strokes('#cf9184', 2.6, '-1 46 -4 52 -4 55 1 57'),
  dot(3, 48, 2, '#fff'),
]

/** @type {(colouring: Colouring, side: number) => Drawing} The light falls from the same side on both eyes. */
const iris = ({ iris, irisDark, irisLight }, side) => [
  oval(0, 0, 21, 26, irisDark),
  oval(0, 0, 19.2, 24.2, vertical(-20, 24, `${irisDark}, ${iris} 0.55, ${irisLight}`)),
  times(11, (index) => moved(`rotate(${index * 17 - 85})`, line('M0 13V19', `${irisLight}88`, 1.3))),
  oval(0, -2, 8.5, 12, irisDark),
  glow(0, 17, 15, 9, '#ffffff', 0.65),
  oval(9 * side, -8, 6, 6.5, '#fff'),
  dot(-10 * side, 11, 2.6, '#fffd'),
  oval(-11 * side, -6, 3, 2, '#d9c4ff99'),
]

/** @type {(colouring: Colouring, mood: Mood, side: number) => Drawing} The outer corner is to the right. */
function eye(colouring, { lid, droop = 0, cheek = 0, irisSize = 1, tears }, side) {
  const { lash } = colouring
  if (lid === 'shut') {
    return [
      strokes(lash, 7.5, '-30 12 -16 -13 20 -15 38 12'),
      strokes(lash, 3.5, '24 0 32 3 38 3 44 0'),
      strokes('#d79c90', 1.8, '-18 -11 -6 -20 12 -20 26 -12'),
    ]
  }
  const top = -27 + lid
  const corner = -3 + droop
  const bottom = 26 - cheek
  const upperLid = `M-30 4C-24 ${top} 18 ${top - 6 + droop} 35 ${corner}`
  const white = `${upperLid}C33 14 22 ${bottom} 3 ${bottom}C-14 ${bottom}-26 18-30 4Z`
  return [
    glow(8, top + 4, 40, 18, '#ee9f9a', 0.5),
    shape(white, '#fffdfd'),
    within(
      white,
      line(upperLid, '#3a2f6638', 19),
      moved(`translate(-1 3) scale(${irisSize * 1.06})`, iris(colouring, side)),
    ),
    shape(
      `M-33 7C-28 ${top - 7} 18 ${top - 15 + droop} 38 ${corner - 6}L47 ${corner - 6}L39 ${corner + 2}Q36 12 29 17Q34 6 32 ${corner + 1}C16 ${top - 3 + droop} -22 ${top + 1} -33 7Z`,
      lash,
    ),
    strokes(lash, 3.4, `18 ${top + 5 + droop} 28 ${top + 9 + droop} 35 ${top + 8 + droop} 41 ${top + 3 + droop}`),
    strokes('#9a6060', 2.2, `-14 ${bottom - 2} -2 ${bottom + 2} 16 ${bottom + 1} 27 ${bottom - 7}`),
    strokes('#cf9186', 1.8, `-24 ${top + 5} -10 ${top - 9} 12 ${top - 10 + droop} 30 ${top + droop}`),
    tears && strokes('#eaf7ffdd', 5, `-22 ${bottom - 8} -6 ${bottom + 1} 16 ${bottom} 31 ${bottom - 11}`),
  ]
}

/** @type {(colouring: Colouring, mood: Mood) => Drawing} Goes over the hair, through which the brows show. */
export const browsAndCheeks = (colouring, mood) => [
  mirrored(
    glow(64, 51, 42, 24, '#ff8088', mood.blush),
    faded(
      mood.blush,
      times(3, (index) => line(`M${58 + index * 9} 45l-4 10`, '#ee7f85', 1.4)),
    ),
    faded(0.85, strokes(colouring.brow, 4.2, mood.brow)),
  ),
  mood.tears && [
    shape('M79 30C73 46 72 56 78 57C86 56 84 46 79 30Z', '#dcf0ff'),
    line('M79 33C73 46 72 56 78 57', '#9dbbdc', 1.2),
    dot(80, 51, 2, '#fff'),
  ],
]

/** @type {(colouring: Colouring, mood: Mood) => Drawing} */
export const eyes = (colouring, mood) =>
  [1, -1].map((side) => moved(`scale(${side} 1) translate(56 7)`, eye(colouring, mood, side)))

/** @type {(name: Mood['mouth']) => Drawing} */
export const mouth = (name) => moved('translate(0 -3)', MOUTHS[name])

/** @type {(colouring: Colouring, mood: Mood) => Drawing} */
export const features = (colouring, mood) => [browsAndCheeks(colouring, mood), eyes(colouring, mood), mouth(mood.mouth)]

/** In the body's coordinates. */
export const neck = () =>
  cel(
    'M-35 360Q-32 430-38 462L0 496L38 462Q32 430 35 360Z',
    SKIN.base,
    SKIN.ink,
    shape('M-50 350H50V412Q10 452-50 446Z', SKIN.shade),
  )

/** A left hand closed on something, with the wrist at the origin and the fingers to the left. */
export const hand = () => [
  cel('M6-24C-14-30-30-40-48-40C-62-38-58-26-44-23L-30 28C-14 32 0 26 8 22Z', SKIN.base, SKIN.ink),
  [
    'M-24 17Q-50 22-66 30C-74 37-66 43-58 40Q-40 34-18 29',
    'M-30 3Q-58 6-78 15C-87 22-80 30-70 27Q-50 21-28 19',
    'M-32-11Q-62-10-84-2C-94 4-88 14-77 11Q-56 5-34 5',
    'M-28-25Q-58-28-80-20C-91-15-85-4-74-7Q-56-11-36-9',
  ].map((finger) => [shape(finger, vertical(-30, 60, `${SKIN.base} 0.4, ${SKIN.shade}`)), line(finger, SKIN.ink, 1.8)]),
]
