// The travel booklet and the woven cloth.
import {
  blurred,
  box,
  define,
  dot,
  faded,
  glow,
  line,
  linear,
  moved,
  oval,
  shape,
  tag,
  times,
  vertical,
  within,
} from '../sample/pictures/svg.mjs'
import { placed } from './botany.mjs'

/** @import { Drawing } from '../sample/pictures/svg.mjs' */
/** @import { ThemePicture } from '../theme-pictures.mjs' */

const TEAL = '#526f70'
const INK = '#354744'
const PAPER = '#eee8db'
const STAMP_RED = '#a24e3f'

/** @type {(x: number, y: number, width: number, height: number, color: string, gap?: number) => string} */
const stitched = (x, y, width, height, color, gap = 9) =>
  tag('rect', {
    x,
    y,
    width,
    height,
    rx: 12,
    fill: 'none',
    stroke: color,
    'stroke-width': 2.4,
    'stroke-dasharray': `${gap} ${gap * 0.8}`,
  })

/** @type {(x: number, y: number, scale: number, turn: number, color: string) => string} */
const compass = (x, y, scale, turn, color) =>
  placed(
    x,
    y,
    scale,
    turn,
    [60, 54, 30].map((radius) =>
      line(
        `M${-radius} 0a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0Z`,
        color,
        1.6,
      ),
    ),
    times(8, (index) =>
      moved(
        `rotate(${index * 45})`,
        shape(index % 2 ? 'M0 0L5-12L0-34L-5-12Z' : 'M0 0L8-14L0-52L-8-14Z', color),
        index % 2 === 0 && shape('M0 0L8-14L0-52Z', '#ffffff66'),
      ),
    ),
  )

/** @type {(x: number, y: number, turn: number, city: Drawing) => string} A round postmark with its wavy bars. */
const postmark = (x, y, turn, city) =>
  placed(
    x,
    y,
    1,
    turn,
    line('M-38 0a38 38 0 1 0 76 0a38 38 0 1 0-76 0ZM-28 0a28 28 0 1 0 56 0a28 28 0 1 0-56 0Z', STAMP_RED, 2),
    times(4, (index) => line(`M44 ${index * 12 - 18}q12-8 24 0t24 0t24 0`, STAMP_RED, 2)),
    city,
  )

/** @type {(x: number, y: number, turn: number, fill: string, motif: Drawing) => string} Its edge is perforated. */
const stamp = (x, y, turn, fill, motif) => {
  const teeth = define('pattern', { width: 8, height: 8, patternUnits: 'userSpaceOnUse' }, dot(4, 4, 2.6, '#fbf7ec'))
  return placed(
    x,
    y,
    1,
    turn,
    box(-43, -51, 88, 104, '#1f2a2833', 2),
    box(-44, -52, 88, 104, teeth),
    box(-40, -48, 80, 96, '#fbf7ec'),
    box(-33, -41, 66, 82, fill),
    motif,
  )
}

const PLANE = 'M-24 4L24-12L6 16L2 6L-8 14L-6 3Z'
const lighthouse = [
  shape('M-8 28L-5-14H5L8 28Z', '#fbf7ec'),
  box(-7, -22, 14, 8, '#fbf7ec'),
  shape('M-9-22L0-30L9-22Z', STAMP_RED),
  line('M-30 30q8-5 15 0t15 0t15 0t15 0', '#fbf7ec', 2),
  shape('M8-19L30-28V-8Z', '#ffe9a888'),
]

/** The page lays its own sheet of paper under the window of the cover, 1110 by 546 at 112, 76. */
const PAGE = { x: 112, y: 76, width: 1110, height: 546 }
const SPINE = 646
const COVER = 'M44 20H1290Q1306 20 1306 36V672Q1306 688 1290 688H44Q28 688 28 672V36Q28 20 44 20Z'

const booklet = () => {
  const { x, y, width, height } = PAGE
  const window = `M${x} ${y}v${height}h${width}v${-height}Z`
  return [
    // In four strips, so that no shadow falls on the page's sheet.
    blurred(10, shape('M40 34H1296V52H40ZM40 648H1296V694H40ZM40 52H86V648H40ZM1248 52H1296V648H1248Z', '#2a353030')),
    tag('path', {
      d: `${COVER}${window}`,
      fill: linear(0, 20, 0, 688, '#6d8884, #526f70 0.5, #45605f'),
      'fill-rule': 'evenodd',
    }),
    line('M50 32H1284V676H50Z', '#c9d5c988', 1.6),
    // The edges of the leaves below show around the sheet.
    [10, 6, 2].map((reach, index) =>
      tag('path', {
        d: `M${x - reach} ${y - 2}H${x + width + reach}V${y + height + reach}H${x - reach}Z${window}`,
        fill: ['#cfc7b4', '#dcd5c4', '#e7e0d0'][index] ?? PAPER,
        'fill-rule': 'evenodd',
      }),
    ),
    box(SPINE - 46, y, 46, height, linear(SPINE - 46, 0, SPINE, 0, '#b9ae9600, #b9ae9655')),
    box(SPINE, y, 56, height, linear(SPINE, 0, SPINE + 56, 0, '#a89c8266, #b9ae9600')),
    faded(0.12, compass(1132, 540, 1.05, 14, TEAL)),
    faded(0.16, line('M190 560Q340 470 470 548T760 520T1040 560', TEAL, 3)),
    [
      [28, 20, 0],
      [1306, 20, 90],
      [1306, 688, 180],
      [28, 688, 270],
    ].map(([left = 0, top = 0, turn = 0]) =>
      placed(
        left,
        top,
        1,
        turn,
        shape('M0 16Q0 0 16 0H62L0 62Z', '#c3a873'),
        line('M7 50V18Q7 8 18 8H50', '#e9d6a8', 1.6),
        dot(18, 18, 3.4, '#8c7342'),
      ),
    ),
    stamp(1250, 148, 7, '#6f8f93', lighthouse),
    stamp(1262, 262, -5, '#b9795f', shape(PLANE, '#fbf7ec')),
    faded(0.75, postmark(1216, 206, -18, compass(0, 0, 0.42, 0, STAMP_RED))),
    // A ticket peeps out from under the sheet.
    placed(
      72,
      470,
      1,
      -90,
      shape('M-92-20H92V-6a6 6 0 0 0 0 12V26H-92V6a6 6 0 0 0 0-12Z', '#e6d5a8'),
      line('M-82-12H82V18H-82Z', '#a8874e', 1.4),
      line('M52-12V18', '#a8874e', 1.4),
      times(9, (index) => box(58 + index * 2.4, -7, index % 3 ? 1 : 1.8, 20, '#6a5634')),
      moved('translate(-58 3) scale(.5)', shape(PLANE, '#8a6a38')),
      times(3, (index) => line(`M-34 ${index * 8 - 5}h${70 - index * 16}`, '#a8874e', 2)),
    ),
  ]
}

/** The dialogue frame shows the band from 703 to 984 alone, stretched to 1312 by 248. */
const boardingPass = () => {
  const outline =
    'M18 716H1306Q1312 716 1312 724V826a18 18 0 0 0 0 36V964Q1312 972 1304 972H20Q12 972 12 964V862a18 18 0 0 0 0-36V724Q12 716 20 716Z'
  return [
    shape(outline, vertical(716, 972, '#f4efe3, #eee8db 0.5, #e6dfcf')),
    within(
      outline,
      box(0, 716, 1324, 10, TEAL),
      times(34, (index) => shape(`M${index * 40} 972l12-10h20l-12 10Z`, index % 2 ? STAMP_RED : TEAL)),
      faded(0.1, compass(1210, 850, 1.3, 20, TEAL)),
      faded(0.16, moved('translate(70 790) scale(1.1)', shape(PLANE, INK))),
      line('M108 738V948', '#b7ad97', 2),
      times(15, (index) => dot(108, 741 + index * 14.6, 3, '#d5ccb8')),
      times(22, (index) => box(44, 832 + index * 4.6, 34, index % 3 ? 1.6 : 3, `${INK}55`)),
    ),
    line(outline, '#b8ad95', 1.6),
  ]
}

const AMBER = '#a56f44'
const LINEN = '#f1ede7'

/** @type {(warp: string, weft: string) => string} Its threads lie on whole pixels, which keeps the file small. */
const weaveOf = (warp, weft) =>
  define('pattern', { width: 12, height: 12, patternUnits: 'userSpaceOnUse' }, [
    box(0, 1, 6, 4, weft),
    box(6, 7, 6, 4, weft),
    box(7, 0, 4, 6, warp),
    box(1, 6, 4, 6, warp),
  ])

/** @type {(x: number, y: number, scale: number, color: string, light: string) => string} An endless knot of two loops. */
const knot = (x, y, scale, color, light) => {
  const loop = 'M0-62C34-62 34-26 0 0S-34 62 0 62S34 26 0 0S-34-62 0-62Z'
  const ring = (width = 0, stroke = '') => [0, 90].map((turn) => moved(`rotate(${turn})`, line(loop, stroke, width)))
  return placed(
    x,
    y,
    scale,
    0,
    [0, 45, 90, 135].map((turn) => moved(`rotate(${turn})`, line('M-46 0a46 46 0 0 1 92 0', `${color}33`, 3))),
    ring(13, color),
    ring(8, light),
    ring(1.6, color),
    shape('M0-13L13 0L0 13L-13 0Z', color),
    shape('M0-6L6 0L0 6L-6 0Z', light),
    times(4, (index) => moved(`rotate(${index * 90})`, dot(0, -78, 4.5, color), dot(0, -92, 2.6, `${color}99`))),
  )
}

/** @type {(x: number, y: number, height: number) => Drawing} A band of lozenges, as on a ribbon. */
const ribbon = (x, y, height) => [
  box(x - 4, y, 68, height, '#7a5a3c22'),
  box(x, y, 60, height, linear(x, 0, x + 60, 0, '#b98556, #a56f44 0.5, #96623a')),
  box(x, y, 60, height, weaveOf('#ffffff0d', '#3a1f0a12')),
  [x + 5, x + 55].map((edge) =>
    tag('path', { d: `M${edge} ${y}v${height}`, stroke: '#f3dfc0', 'stroke-width': 2, 'stroke-dasharray': '10 7' }),
  ),
  times(Math.ceil(height / 90), (index) =>
    moved(
      `translate(${x + 30} ${y + 45 + index * 90})`,
      line('M0-34L17 0L0 34L-17 0Z', '#f3dfc0', 2.4),
      shape('M0-19L10 0L0 19L-10 0Z', '#e6bd84'),
      dot(0, 45, 3, '#f3dfc0'),
    ),
  ),
]

const cloth = () => [
  box(0, 0, 1440, 810, LINEN),
  box(0, 0, 1440, 810, weaveOf('#d9ccba22', '#ffffff55')),
  ribbon(52, 0, 810),
  faded(0.5, stitched(148, 30, 1266, 750, '#c9a987')),
  line('M200 172H1340', '#c9bbab', 1.5),
  shape('M1352 172l8-8l8 8l-8 8Z', AMBER),
  faded(0.2, knot(1366, 734, 0.42, AMBER, LINEN)),
]

/** Frames and tickets show the band from 83 to 336 alone. */
const clothLabel = () => {
  const outline = 'M28 92H1244Q1264 92 1264 112V306Q1264 326 1244 326H28Q8 326 8 306V112Q8 92 28 92Z'
  return [
    blurred(4, shape('M12 98H1262V332H12Z', '#6a503622')),
    shape(outline, LINEN),
    within(
      outline,
      box(0, 84, 1272, 252, weaveOf('#d9ccba2b', '#ffffff66')),
      box(0, 84, 64, 252, linear(0, 0, 64, 0, '#b98556, #a56f44')),
      box(0, 84, 64, 252, weaveOf('#ffffff10', '#3a1f0a14')),
      glow(1180, 210, 160, 110, '#e6bd84', 0.16),
    ),
    times(3, (index) =>
      moved(
        `translate(36 ${152 + index * 57})`,
        line('M0-20L11 0L0 20L-11 0Z', '#f3dfc0', 2.2),
        shape('M0-10L5 0L0 10L-5 0Z', '#f3dfc0'),
      ),
    ),
    stitched(76, 102, 1176, 214, '#b98f66'),
    line(outline, '#c9bbab', 2),
  ]
}

const sewnKnot = () => [
  box(0, 0, 480, 320, '#eae1d5'),
  box(0, 0, 480, 320, weaveOf('#d0bfa92e', '#ffffff55')),
  oval(240, 160, 128, 128, '#f6f1e9'),
  line('M112 160a128 128 0 1 0 256 0a128 128 0 1 0-256 0Z', '#c7a272', 2),
  knot(240, 160, 1.05, AMBER, '#f6f1e9'),
]

/** @type {ThemePicture[]} */
export const curatedShellPictures = [
  { file: 'curated-shell/travel-folio.png', width: 1324, height: 1450, drawing: [booklet(), boardingPass()] },
  { file: 'curated-shell/weave-surface.png', width: 1440, height: 810, drawing: cloth() },
  { file: 'curated-shell/weave-dialogue.png', width: 1272, height: 424, drawing: clothLabel() },
  { file: 'curated-shell/weave-ornament.png', width: 480, height: 320, drawing: sewnKnot() },
]
