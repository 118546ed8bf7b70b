// The school notebook: what lies on a desk by the window when lessons are over.
import {
  blurred,
  box,
  define,
  dot,
  faded,
  line,
  linear,
  moved,
  oval,
  seeded,
  shape,
  tag,
  times,
  vertical,
  within,
} from '../sample/pictures/svg.mjs'
import { placed } from './botany.mjs'

/** @import { Drawing } from '../sample/pictures/svg.mjs' */
/** @import { ThemePicture } from '../theme-pictures.mjs' */

const NAVY = '#17304d'
const INK = '#2e4053'
const GOLD = '#c9a45b'
const RED = '#cf5a4b'

/** @type {(reach: number, frequency: number, ...drawing: Drawing[]) => string} Edges as an unsteady hand leaves them. */
const byHand = (reach, frequency, ...drawing) =>
  tag(
    'g',
    {
      filter: define('filter', { 'color-interpolation-filters': 'sRGB' }, [
        tag('feTurbulence', { type: 'fractalNoise', baseFrequency: frequency, numOctaves: 2, seed: 4 }),
        tag('feDisplacementMap', { in: 'SourceGraphic', scale: reach, xChannelSelector: 'R', yChannelSelector: 'G' }),
      ]),
    },
    drawing,
  )

/** @type {(x: number, y: number, width: number, height: number, radius: number) => string} */
const rounded = (x, y, width, height, radius) =>
  `M${x + radius} ${y}h${width - 2 * radius}q${radius} 0 ${radius} ${radius}v${height - 2 * radius}q0 ${radius} ${-radius} ${radius}h${2 * radius - width}q${-radius} 0 ${-radius} ${-radius}v${2 * radius - height}q0 ${-radius} ${radius} ${-radius}Z`

/** @type {(d: string, color: string, dash: string, width?: number) => string} */
const dashed = (d, color, dash, width = 2) =>
  tag('path', { d, fill: 'none', stroke: color, 'stroke-width': width, 'stroke-dasharray': dash })

// ---- What lies on the pages

/** @type {(x: number, y: number, scale: number, turn: number) => string} It points to the left. */
const pencil = (x, y, scale, turn) =>
  placed(
    x,
    y,
    scale,
    turn,
    blurred(5, shape('M8 8L62-10H330V34H62Z', '#3a2c1c40')),
    shape('M0 0L56-20V20Z', '#ecd2a6'),
    shape('M0 0L18-6.5V6.5Z', '#33373d'),
    shape('M56-20q8 3 0 9q9 5 0 11q9 5 0 11q8 4 0 9H262V-20Z', '#26466b'),
    box(56, -20, 206, 11, '#3d618a'),
    box(56, -9, 206, 2, '#ffffff2e'),
    box(56, 9, 206, 11, '#1a3350'),
    box(262, -20, 26, 40, vertical(-20, 20, '#f0ddab, #c9a45b 0.5, #97763a')),
    line('M269-20V20M280-20V20', '#8a6a3388', 2),
    shape('M288-20H310Q322-20 322-8V8Q322 20 310 20H288Z', vertical(-20, 20, '#eb9c8d, #cf5a4b 0.6, #a9443a')),
    dashed('M100 0H226', '#f0ddab', '14 5 4 5', 2.4),
  )

/** @type {(x: number, y: number, scale: number, turn: number, fill?: string) => string} */
const ginkgo = (x, y, scale, turn, fill = vertical(-70, 0, '#f0cf78, #ddb04e 0.6, #c08f35')) =>
  placed(
    x,
    y,
    scale,
    turn,
    line('M0 0Q4 26-8 50', '#b28a3c', 4),
    shape('M0 0C-22-12-50-18-66-34C-58-58-36-72-10-74Q-6-62 0-50Q5-64 12-74C38-72 58-56 66-34C50-18 22-12 0 0Z', fill),
    times(9, (index) => {
      const angle = ((index - 4) * 15 * Math.PI) / 180
      const reach = index === 4 ? 44 : 62
      return line(
        `M0-4L${(Math.sin(angle) * reach).toFixed(1)} ${(-Math.cos(angle) * reach).toFixed(1)}`,
        '#a87a2a55',
        1.4,
      )
    }),
  )

/** @type {(x: number, y: number, scale: number, turn: number) => string} */
const paperPlane = (x, y, scale, turn) =>
  placed(
    x,
    y,
    scale,
    turn,
    shape('M-60 10L64-34L-6 26Z', '#fffdf7'),
    shape('M64-34L-6 26L-14 48L-22 20Z', '#c8d3da'),
    shape('M64-34L-6 26L24 42Z', '#eaf0f1'),
    line('M-60 10L64-34L24 42L-6 26L-14 48L-22 20Z', INK, 2),
    line('M64-34L-22 20M64-34L-6 26', INK, 1.4),
  )

/** @type {(x: number, y: number, width: number, turn: number, fill: string, motif: string) => string} */
const washi = (x, y, width, turn, fill, motif) => {
  const teeth = times(8, (index) => `l${index % 2 ? 5 : -5} 5`).join('')
  const back = times(8, (index) => `l${index % 2 ? -5 : 5}-5`).join('')
  const strip = `M0 0H${width}${teeth}H0${back}Z`
  return placed(
    x,
    y,
    1,
    turn,
    blurred(3, moved('translate(1 4)', shape(strip, '#4a3a2430'))),
    shape(strip, fill),
    within(
      strip,
      times(Math.ceil(width / 22) + 2, (index) => shape(`M${index * 22 - 20} 42l22-44h9l-22 44Z`, motif)),
      box(-6, 0, width + 12, 6, '#ffffff40'),
    ),
  )
}

/** @type {(x: number, y: number, size: number, color: string, turn?: number) => string} */
const star = (x, y, size, color, turn = 0) =>
  placed(x, y, size, turn, shape('M0-12Q2-2 12 0Q2 2 0 12Q-2 2-12 0Q-2-2 0-12Z', color))

/** @type {(x: number, y: number, scale: number, color: string) => string} */
const inkCloud = (x, y, scale, color) =>
  placed(
    x,
    y,
    scale,
    0,
    line('M-50 16Q-72 12-62-6Q-54-18-40-12Q-34-36-8-30Q8-46 26-26Q50-30 50-8Q70-2 56 16Z', color, 2.2),
  )

/** @type {(x: number, y: number, scale: number) => string} The school's badge. */
const badge = (x, y, scale) =>
  placed(
    x,
    y,
    scale,
    0,
    shape('M0-40L34-28V4Q32 30 0 44Q-32 30-34 4V-28Z', GOLD),
    shape('M0-33L28-23V3Q26 25 0 37Q-26 25-28 3V-23Z', NAVY),
    shape('M-18-6Q-8-10 0-4Q8-10 18-6V14Q8 10 0 16Q-8 10-18 14Z', '#f7ead3'),
    line('M0-4V16', NAVY, 2),
    star(0, -17, 0.7, GOLD),
  )

// ---- The notebook

/** @type {(x: number, y: number, reach?: number) => Drawing} A hole in the page, and the wire that runs over its edge. */
const ring = (x, y, reach = 62) => [
  dot(x, y, 10, '#c9b791'),
  dot(x, y + 1, 8, '#43382b'),
  [-4, 5].map((shift) => [
    line(`M${x} ${y + shift}Q${x - reach / 2} ${y + shift - 24} ${x - reach} ${y + shift + 1}`, '#2a3440', 6),
    line(`M${x} ${y + shift - 1}Q${x - reach / 2} ${y + shift - 25} ${x - reach} ${y + shift}`, '#b9c3cb', 1.8),
  ]),
]

/**
 * A leaf over its navy cover, held by rings at the left.
 * @param {{ x: number, y: number, width: number, height: number, lines: Drawing }} page
 */
function boundPage({ x, y, width, height, lines }) {
  const cover = rounded(x - 54, y - 20, width + 76, height + 44, 26)
  const leaf = rounded(x, y, width, height, 10)
  return [
    blurred(14, moved('translate(0 14)', shape(cover, '#0d1a2966'))),
    shape(cover, '#20395a'),
    within(cover, box(x - 54, y - 20, 54, height + 44, '#2a476c')),
    dashed(rounded(x - 44, y - 10, width + 56, height + 24, 18), '#e2c383aa', '13 8', 2.2),
    shape(rounded(x + 2, y + 6, width + 4, height + 4, 10), '#cdbd9f'),
    shape(rounded(x + 1, y + 3, width + 2, height + 3, 10), '#e9dec8'),
    // One colour, as in all large areas here: a gradient would make the file several times as large.
    shape(leaf, '#fbf5e8'),
    within(leaf, lines, line(`M${x + 96} ${y}V${y + height}`, '#d5544666', 2.2), box(x, y, 26, height, '#8c734a14')),
    times(Math.floor((height - 60) / 56), (index) => ring(x + 34, y + 54 + index * 56)),
  ]
}

/** @type {(x: number, y: number, width: number, height: number) => Drawing} A cloth label for the title, which is cream. */
const clothLabel = (x, y, width, height) => {
  const middle = y + height / 2
  const outline = `M${x + 14} ${y}H${x + width - 14}L${x + width} ${middle}L${x + width - 14} ${y + height}H${x + 14}L${x} ${middle}Z`
  return [
    blurred(6, moved('translate(0 7)', shape(outline, '#1a283a55'))),
    shape(outline, '#1a3250'),
    within(
      outline,
      times(Math.ceil(height / 6), (index) => line(`M${x} ${y + index * 6}H${x + width}`, '#ffffff0a', 1.5)),
    ),
    dashed(
      `M${x + 22} ${y + 8}H${x + width - 22}L${x + width - 11} ${middle}L${x + width - 22} ${y + height - 8}H${x + 22}L${x + 11} ${middle}Z`,
      '#e2c383c0',
      '9 6',
      1.8,
    ),
  ]
}

const messageCard = () => [
  boundPage({
    x: 168,
    y: 54,
    width: 1270,
    height: 640,
    // The message and its description each stand on a line.
    lines: times(7, (index) => line(`M160 ${254 + index * 64}H1460`, '#50647026', 1.6)),
  }),
  washi(1040, 36, 150, -5, '#e8c9a0', '#d98a6a99'),
  clothLabel(470, 103, 632, 94),
  byHand(
    3,
    0.03,
    inkCloud(330, 624, 0.7, '#5b7a8c88'),
    inkCloud(410, 650, 0.42, '#5b7a8c66'),
    dashed('M470 652Q600 610 700 640T900 632Q1000 612 1050 640', '#5b7a8c88', '2 11', 3),
    star(590, 610, 0.8, '#c9a45bcc'),
    star(930, 662, 0.6, '#d5544699'),
  ),
  paperPlane(1096, 626, 0.66, -6),
  ginkgo(1322, 604, 0.8, 40),
  ginkgo(1392, 640, 0.62, -24),
  pencil(1196, 702, 0.92, -9),
]

/** @type {(x: number, y: number, turn: number) => string} */
const studentCard = (x, y, turn) =>
  placed(
    x,
    y,
    1,
    turn,
    blurred(6, moved('translate(2 8)', shape(rounded(0, 0, 286, 168, 12), '#3a2c1c50'))),
    shape(rounded(0, 0, 286, 168, 12), '#fffdf6'),
    within(
      rounded(0, 0, 286, 168, 12),
      box(0, 0, 286, 40, linear(0, 0, 286, 0, '#2b4a70, #1b3555')),
      box(0, 40, 286, 4, GOLD),
      shape('M200 168Q230 110 286 96V168Z', '#dbe7ea'),
    ),
    badge(26, 21, 0.32),
    line('M50 16H150M50 26H112', '#f7ead3', 4),
    box(20, 58, 78, 94, '#dfe9ec', 4),
    within(
      'M20 58h78v94h-78Z',
      shape('M30 152Q32 122 59 120T88 152Z', NAVY),
      shape('M50 120L59 136L68 120Z', '#fffdf6'),
      shape('M57 124h4l3 20l-5 6l-5-6Z', RED),
      oval(59, 98, 17, 20, '#f4d6bd'),
      shape('M38 108Q34 70 59 70T80 108Q77 92 70 86Q54 94 46 88Q42 96 42 110Z', '#5d4638'),
    ),
    line('M116 72H252M116 96H232M116 120H206', '#7890a2', 3),
    line('M116 144H178', '#d5544699', 3),
    line(rounded(0, 0, 286, 168, 12), '#b9a88688', 1.6),
  )

const inputCard = () => [
  boundPage({
    x: 178,
    y: 58,
    width: 1312,
    height: 684,
    lines: [
      times(18, (index) => line(`M170 ${74 + index * 40}H1500`, '#5064701a', 1.4)),
      times(34, (index) => line(`M${194 + index * 40} 50V750`, '#5064701a', 1.4)),
    ],
  }),
  washi(1110, 38, 150, 4, '#cbd9d8', '#6f97a788'),
  clothLabel(500, 101, 638, 94),
  star(538, 148, 0.7, GOLD),
  star(1100, 148, 0.7, GOLD),
  ginkgo(650, 690, 0.6, -30),
  studentCard(318, 528, -5),
  washi(420, 506, 96, -9, '#f0d9a4', '#cf9a4c88'),
  ginkgo(1424, 704, 0.72, 24),
  byHand(
    3,
    0.03,
    star(1380, 640, 0.7, '#c9a45bcc'),
    star(648, 560, 0.7, '#c9a45bcc'),
    star(676, 590, 0.45, '#d5544699'),
  ),
]

// ---- Whole pages

/** @type {(x: number, y: number, scale: number) => Drawing} The school, in ink and thin colour, above its ground line. */
const school = (x, y, scale) => {
  const windows = (left = 0, columns = 0) =>
    times(3, (row) =>
      times(columns, (column) => [
        box(left + column * 34, -112 + row * 34, 22, 20, column % 3 === row % 2 ? '#f3d9a0' : '#a9c3cd'),
        line(`M${left + column * 34 + 11} ${-112 + row * 34}v20`, '#ffffffaa', 1.6),
      ]),
    )
  return placed(
    x,
    y,
    scale,
    0,
    byHand(
      4,
      0.02,
      shape('M-300 0V-124H-50V0ZM50 0V-124H300V0Z', '#f6e7cf'),
      shape('M-308-124H-50V-136H-308ZM50-124H308V-136H50Z', '#8fa6b1'),
      shape('M-50 0V-190H50V0Z', '#fbf0dc'),
      shape('M-60-190L0-238L60-190Z', '#6f8c9c'),
      shape('M-16 0V-44Q0-62 16-44V0Z', '#8b6f52'),
      windows(-290, 7),
      windows(62, 7),
      dot(0, -150, 22, '#fffdf6'),
      line('M0-150V-164M0-150L10-145', INK, 3),
      line('M-22-150a22 22 0 1 0 44 0a22 22 0 1 0-44 0Z', INK, 2.4),
      line('M-300 0V-124H-50M50-124H300V0M-50 0V-190H50V0M-60-190L0-238L60-190Z', '#2e4053bb', 2.2),
      line('M0-238V-276', INK, 2.4),
      shape('M0-276L34-266L0-255Z', RED),
    ),
  )
}

/** @type {(x: number, y: number, size: number, colors: [string, string, string]) => Drawing} */
const tree = (x, y, size, [deep, middle, light]) => {
  const random = seeded(Math.round(x + y))
  const crown = (count = 0, spread = 0, lift = 0, fill = '') =>
    times(count, () => oval(random(-spread, spread), lift + random(-26, 26), random(24, 40), random(20, 32), fill))
  return placed(
    x,
    y,
    size,
    0,
    shape('M-7 0Q-3-40-12-74H12Q4-40 8 0Z', '#8a6a4e'),
    byHand(14, 0.03, crown(9, 52, -92, deep), crown(8, 42, -108, middle), crown(6, 30, -124, light)),
  )
}

const GREEN = /** @type {[string, string, string]} */ (['#8fb09a', '#a9c4a4', '#c6d8b4'])
const AMBER = /** @type {[string, string, string]} */ (['#dcae62', '#e9c67e', '#f3dba2'])

/** @type {(x: number, y: number, scale: number, fill: string) => Drawing} */
const paintedCloud = (x, y, scale, fill) =>
  placed(
    x,
    y,
    scale,
    0,
    byHand(
      16,
      0.015,
      shape(
        'M-166 30Q-206 28-196 4Q-188-14-152-12Q-140-60-84-48Q-50-98 10-70Q60-104 96-52Q150-60 156-14Q200-12 196 12Q192 30 160 30Z',
        fill,
      ),
      shape('M-130 30Q-100 8-60 16Q0-6 60 14Q110 4 136 30Z', '#dbe6e777'),
    ),
  )

/** @type {(edge: string, color: string) => string} One layer of paint, down to the foot of the painting. */
const wash = (edge, color) => shape(`${edge}V1080H0Z`, color)

/** From the top to the hills. */
const EVENING = '#d5e4e8 #dbe7e8 #e1eae7 #e6ede6 #ebeee3 #f0efe0 #f4eedc #f7edd8 #f9ead2 #fbe7cd #fbe3c8'.split(' ')

/** A painting of the way home, mounted on cream paper. Cards and texts lie on its sky. */
const afterSchool = () => [
  box(0, 0, 1920, 1080, '#cfe1e7'),
  byHand(
    18,
    0.008,
    EVENING.map((color, index) => {
      const [height, swell] = [index * 70 + 90, index % 2 ? 34 : -34]
      return wash(`M0 ${height}Q480 ${height + swell} 960 ${height}T1920 ${height + swell / 3}`, color)
    }),
  ),
  paintedCloud(880, 156, 0.86, '#fffdf7'),
  paintedCloud(1800, 330, 0.66, '#fffaf0'),
  paintedCloud(110, 380, 0.7, '#fffdf7'),
  paintedCloud(1850, 610, 0.6, '#fffaf0'),
  byHand(
    8,
    0.012,
    wash('M0 890Q240 836 470 880T960 896T1460 884T1920 846', '#c9d9d2'),
    wash('M0 950Q300 918 620 946T1300 950T1920 930', '#d5dfbf'),
    shape('M600 1080Q860 1010 1130 1012T1544 978H1584Q1500 1026 1330 1036T1010 1080Z', '#f8efdd'),
    wash('M0 1030Q200 1004 420 1034T760 1080', '#c3d2ab'),
  ),
  school(1564, 986, 0.56),
  tree(1330, 992, 0.5, AMBER),
  tree(1800, 1000, 0.92, AMBER),
  tree(1724, 1020, 0.54, GREEN),
  tree(100, 1010, 1.1, GREEN),
  tree(214, 1004, 0.72, AMBER),
  tree(300, 994, 0.5, GREEN),
  tree(372, 998, 0.42, AMBER),
  byHand(
    3,
    0.02,
    times(2, (wire) => line(`M0 ${640 + wire * 18}Q80 ${712 + wire * 18} 164 ${683 + wire * 16}`, '#2e405377', 2)),
  ),
  line('M164 1004V654M136 682H192M142 699H186', '#6c6259', 5),
  dashed('M690 92Q820 34 950 78T1076 90', '#2e405377', '3 12', 3),
  paperPlane(1122, 72, 0.6, -4),
  // The paper around the painting.
  byHand(
    14,
    0.014,
    tag('path', { d: 'M-40-40H1960V1120H-40ZM34 32V1048H1886V32Z', fill: '#fbf5e8', 'fill-rule': 'evenodd' }),
  ),
  washi(14, 70, 130, -38, '#e8c9a0', '#d98a6a88'),
  washi(1800, 1056, 130, -38, '#cbd9d8', '#6f97a788'),
]

/** @type {(x: number, y: number, height: number, fill: string) => Drawing} An index tab at the right edge of the page. */
const indexTab = (x, y, height, fill) => [
  shape(`M${x} ${y}h34q16 0 16 16v${height - 32}q0 16-16 16h-34Z`, fill),
  line(`M${x + 18} ${y + 22}v${height - 44}`, '#ffffff77', 4),
]

/** @type {(x: number) => string} */
const windowLight = (x) =>
  blurred(
    5,
    moved(
      `translate(${x} 0) skewX(-20)`,
      times(3, (row) => times(2, (column) => box(column * 250, row * 340 + 60, 226, 316, '#fffcf3'))),
    ),
  )

const LEAF = 'M96 22H1836Q1850 22 1850 36V1034Q1850 1048 1836 1048H96Z'

/** @type {(paper: string, ...drawing: Drawing[]) => Drawing} An open page on a desk, with its rings at the left. */
const pageOnDesk = (paper, ...drawing) => [
  box(0, 0, 1920, 1080, '#c99a66'),
  byHand(
    10,
    0.006,
    times(24, (index) => line(`M0 ${index * 46 + 12}H1920`, index % 3 ? '#a8764526' : '#8f603433', index % 3 ? 3 : 6)),
  ),
  blurred(14, moved('translate(10 16)', shape(LEAF, '#4a2f1655'))),
  indexTab(1842, 250, 110, '#2b4a70'),
  indexTab(1842, 380, 110, GOLD),
  indexTab(1842, 510, 110, RED),
  indexTab(1842, 640, 110, '#8fae9a'),
  moved('translate(8 8)', shape(LEAF, '#d8c8aa')),
  moved('translate(4 4)', shape(LEAF, '#ebe0ca')),
  shape(LEAF, paper),
  drawing,
]

/** The margin with its holes, over what is drawn on the page. */
const MARGIN = [
  within(LEAF, box(96, 0, 40, 1080, '#8c734a12'), line('M214 0V1080', '#d5544655', 2.4)),
  times(17, (index) => ring(134, 74 + index * 58, 86)),
]

/** The record is written on this page, so only its margins are drawn on. */
const historyPage = () =>
  pageOnDesk(
    '#f9f2e4',
    within(LEAF, windowLight(700), windowLight(1500)),
    MARGIN,
    byHand(
      3,
      0.03,
      inkCloud(1240, 116, 0.8, '#5b7a8c77'),
      inkCloud(1330, 150, 0.46, '#5b7a8c55'),
      dashed('M1110 190Q1230 226 1340 196T1500 150', '#5b7a8c88', '3 11', 3),
      star(1180, 110, 0.8, '#c9a45bcc'),
      star(1420, 96, 0.6, '#d5544699'),
    ),
    paperPlane(1560, 128, 0.7, -8),
    faded(0.55, school(470, 1040, 0.36)),
    ginkgo(1690, 1000, 0.9, 32),
    ginkgo(1780, 1020, 0.7, -28),
    pencil(1180, 1008, 1, -4),
  )

/** @type {(x: number, y: number, scale: number, color: string) => string} */
const inkNote = (x, y, scale, color) =>
  placed(x, y, scale, 0, oval(0, 0, 11, 8, color), line('M10-2V-52Q14-38 30-34', color, 4))

/** Cards cover its middle, and buttons stand in the middle of its foot. */
const settingsPage = () =>
  pageOnDesk(
    '#f9f2e4',
    within(
      LEAF,
      times(32, (row) => line(`M96 ${row * 34 + 30}H1860`, '#5064700f', 1.6)),
      times(54, (column) => line(`M${column * 34 + 112} 0V1080`, '#5064700f', 1.6)),
    ),
    MARGIN,
    byHand(
      3,
      0.03,
      dashed('M640 196Q700 120 780 150T884 128', '#5b7a8c88', '3 11', 3),
      inkCloud(700, 108, 0.5, '#5b7a8c66'),
      star(812, 200, 0.6, '#c9a45bcc'),
      inkNote(296, 984, 0.9, '#5b7a8c88'),
      inkNote(356, 956, 0.62, '#d5544688'),
      star(420, 1004, 0.6, '#c9a45bcc'),
    ),
    paperPlane(930, 112, 0.56, -8),
    ginkgo(1782, 932, 0.66, 36),
    pencil(1556, 1000, 0.74, -6),
  )

/** @type {(x: number, y: number, scale: number, turn: number) => string} */
const camera = (x, y, scale, turn) =>
  placed(
    x,
    y,
    scale,
    turn,
    blurred(5, moved('translate(3 8)', shape(rounded(-70, -42, 140, 88, 12), '#3a2c1c44'))),
    shape(rounded(-34, -60, 50, 30, 8), '#8b6f52'),
    shape(rounded(-70, -42, 140, 88, 12), '#fbf5e8'),
    box(-70, -16, 140, 40, '#26466b'),
    dot(0, 4, 34, '#d8c8aa'),
    dot(0, 4, 27, '#1a3250'),
    dot(0, 4, 16, '#5b7a8c'),
    dot(-7, -4, 5, '#ffffffcc'),
    dot(50, -29, 6, RED),
    line(rounded(-70, -42, 140, 88, 12), '#2e405399', 2),
  )

/** Brown album paper, so that the white borders of the photographs stand out. */
const albumPage = () =>
  pageOnDesk(
    '#e7d6b7',
    within(
      LEAF,
      times(16, (row) =>
        times(27, (column) => dot(column * 66 + 130 + (row % 2) * 33, row * 66 + 40, 2.4, '#a8855238')),
      ),
    ),
    MARGIN,
    byHand(
      3,
      0.03,
      dashed('M520 196Q610 128 700 158T820 132', '#8b6f52aa', '3 11', 3),
      star(560, 128, 0.7, '#fffdf6'),
      star(760, 200, 0.5, '#d55446aa'),
    ),
    camera(900, 134, 0.74, 7),
    ginkgo(300, 1030, 0.48, -30),
    ginkgo(1770, 1000, 0.8, 30),
    washi(1700, 996, 110, -9, '#cbd9d8', '#6f97a788'),
  )

/** The opening through which the game shows. */
const WINDOW = 'M34 32V1000H1886V32Z'

/** A photograph of the game with a notebook laid over its left side. */
const titlePage = () => [
  blurred(12, line(WINDOW, '#14243a88', 26)),
  byHand(14, 0.014, tag('path', { d: `M-40-40H1960V1120H-40Z${WINDOW}`, fill: '#fbf5e8', 'fill-rule': 'evenodd' })),
  washi(1784, 62, 150, -38, '#cbd9d8', '#6f97a788'),
  boundPage({
    x: 170,
    y: 60,
    width: 630,
    height: 926,
    lines: times(16, (index) => line(`M160 ${140 + index * 56}H820`, '#50647018', 1.6)),
  }),
  washi(640, 34, 150, 5, '#e8c9a0', '#d98a6a99'),
  badge(706, 172, 1.06),
  byHand(
    3,
    0.03,
    dashed('M300 916Q380 876 452 900T590 888', '#5b7a8c88', '3 11', 3),
    star(330, 880, 0.6, '#c9a45bcc'),
    star(520, 936, 0.5, '#d5544699'),
  ),
  paperPlane(650, 884, 0.62, -8),
  ginkgo(770, 968, 0.92, 38),
  ginkgo(842, 1010, 0.7, -20),
]

/** The tip lies on the origin. */
const SHORT_PENCIL = [
  shape('M0 0L11-5V5Z', '#ecd2a6'),
  shape('M0 0L4.4-2V2Z', '#33373d'),
  shape('M11-5.4H36V5.4H11Z', '#26466b'),
  box(11, -5.4, 25, 3.4, '#4a6f99'),
  box(36, -5.4, 4.6, 10.8, GOLD),
  shape('M40.6-5.4H44Q48-5.4 48-1.6V1.6Q48 5.4 44 5.4H40.6Z', RED),
]

const waitingPencil = () => [
  line('M5 47Q14 43 20 47T34 46', '#ad783f', 2.4),
  moved('translate(9 43) rotate(-45)', SHORT_PENCIL),
]

/** Its tip is in the middle, where a slider stands. */
const drawingPencil = () => moved('translate(60 60) rotate(-52) scale(1.2)', SHORT_PENCIL)

/** @type {ThemePicture[]} */
export const campusNotesPictures = [
  { file: 'confirmation-dialog-frame.png', width: 1587, height: 803, drawing: messageCard() },
  { file: 'player-input-frame.png', width: 1613, height: 846, drawing: inputCard() },
  { file: 'history-background.png', width: 1920, height: 1080, drawing: historyPage() },
  { file: 'save-load-background.png', width: 1920, height: 1080, drawing: afterSchool() },
  { file: 'title-background.png', width: 1920, height: 1080, drawing: titlePage() },
  { file: 'settings-background.png', width: 1920, height: 1080, drawing: settingsPage() },
  { file: 'gallery-background.png', width: 1920, height: 1080, drawing: albumPage() },
  { file: 'dialogue-pencil.svg', width: 53, height: 53, drawing: waitingPencil() },
  { file: 'slider-pencil.svg', width: 120, height: 120, drawing: drawingPencil() },
].map((picture) => ({ ...picture, file: `campus-notes/${picture.file}` }))
