/*
 * Paints a seaside station at sunset as three pictures: `sky` with the sea and headland,
 * `platform` with its furniture, and `eaves` as the dark frame nearest the viewer. `SUN_X` holds
 * the light together: the sun, its reflection, the glow on the ground, the lit edges of posts and
 * the spread of shadows all derive from it. Shapes are painted in the order listed, so the far
 * shore precedes its houses and the ground precedes what stands on it.
 */
import {
  blurred,
  box,
  dot,
  faded,
  glow,
  line,
  linear,
  moved,
  oval,
  polygon,
  seeded,
  shape,
  times,
  vertical,
  within,
} from '../svg.mjs'
import { cloud, frayed, gull, ripples, stars, tuft } from './nature.mjs'

const HORIZON = 600
const SUN_X = 1010
const IRON = '#2b2141'
/**
 * Must stay a six-digit colour, because `upright` appends two alpha digits to it, giving
 * `#ffb27cbb`.
 */
const RIM = '#ffb27c'
/**
 * Both the ground's fill and the limit for the light and shadow on it. Without that limit the
 * sun's glow, 250 high around y = 850, would spill up over the sea.
 */
const GROUND = 'M0 838H1920V1080H0Z'

function headland() {
  const random = seeded(8)
  const houses = times(46, () => {
    const x = random(1560, 1920)
    // Houses may climb higher the further right they are, following the slope: up to about 9.5
    // above 612 at x = 1560, and up to about 95 at x = 1920.
    const y = 612 - random(0, (x - 1520) / 4.2)
    return [
      box(x, y - 10, 18, 11, '#8a6490'),
      shape(`M${x - 2} ${y - 10}l4-6h14l4 6Z`, '#43325f'),
      glow(x + 8, y - 5, 12, 12, '#ffc478', 0.5),
      box(x + 6, y - 7, 3, 4, '#ffe2a0'),
    ]
  })
  // The lighthouse stays outside `frayed` to keep its edges straight. Its foot at 544 lies below
  // the crest near 537, so fraying, which shifts the crest by at most 6, opens no gap.
  return [
    frayed(
      '0.02',
      14,
      shape('M-20 602V540Q90 500 200 548T420 580L560 602Z', vertical(510, 602, '#95608f, #d4838f')),
      shape('M1480 602Q1640 470 1760 478T1950 420V602Z', vertical(420, 602, '#7d568c, #c47c90')),
    ),
    frayed(
      '0.04',
      12,
      shape(
        'M1250 618L1284 596L1302 544Q1370 526 1440 552T1600 548Q1760 520 1950 470V626Z',
        vertical(490, 626, '#553e74, #75507f'),
      ),
    ),
    shape(
      'M1330 544L1335 464H1331V459H1337V446L1343 438L1349 446V459H1355V464H1351L1356 544Z',
      linear(1330, 0, 1356, 0, '#ffd0a8, #8a6692 0.45, #654a80'),
    ),
    glow(1343, 452, 46, 46, '#ffe9b0'),
    dot(1343, 452, 4, '#fffbe8'),
    houses,
  ]
}

/**
 * `ripples` seeds itself from its count, so the different counts also keep the three sets from
 * sharing a pattern. The narrow bright set lies under the sun as its reflection. Each gull's tilt
 * comes from its x: -5, 7 and -10 degrees.
 */
export const sky = () => [
  box(0, 0, 1920, HORIZON, vertical(0, HORIZON, '#2f3577, #67529b 0.3, #c8729a 0.58, #fb9c7c 0.8, #ffd394')),
  stars(90, 220),
  glow(SUN_X, 560, 900, 420, '#ffb070', 0.75),
  frayed(
    '0.007 0.022',
    62,
    cloud(1560, 250, 900, 150, '#7a569a', '#ffab8c'),
    cloud(420, 350, 820, 130, '#99609a', '#ffb68c'),
    faded(0.7, cloud(900, 150, 620, 50, '#7059a0', '#ec94a4')),
    cloud(1330, 410, 560, 40, '#d47f92', '#ffdca2'),
    cloud(700, 478, 520, 26, '#ec9488', '#ffe6ae'),
    cloud(1720, 440, 460, 44, '#b06d96', '#ffbe90'),
  ),
  glow(SUN_X, 556, 300, 260, '#fff0b8'),
  blurred(12, dot(SUN_X, 562, 62, '#fff6d0')),
  blurred(2, dot(SUN_X, 562, 50, '#fffef4')),
  box(0, HORIZON, 1920, 480, vertical(HORIZON, 900, '#f0a08c, #a86c9a 0.2, #584a88 0.65, #3a3670')),
  glow(SUN_X, 640, 300, 260, '#ffbd7c', 0.85),
  ripples(HORIZON, 960, 1800, 900, '#453c7c88'),
  ripples(HORIZON, 960, 1600, 700, '#f5a9a499'),
  ripples(HORIZON, SUN_X, 150, 520, '#fff0bc'),
  glow(SUN_X, HORIZON, 800, 26, '#fff0c4', 0.8),
  blurred(7, shape('M1270 616H1930V680Q1500 660 1270 616Z', '#553e7477')),
  headland(),
  [gull(1180, 330, 1.2, '#4b3665'), gull(1252, 296, 0.8, '#4b3665'), gull(1115, 372, 0.6, '#6b4672')],
]

/** @type {(x: number, width: number) => string} The shadow of an upright, thrown towards the viewer. */
const shadow = (x, width) => {
  // By the bottom of the stage the distance from the sun's column has doubled: a post at x = 494
  // is 516 to the left of it, so its shadow ends at 1010 - 1032 = -22. The paving lines in
  // `platform` spread by the same factor, from 96 to 192 apart.
  const foot = SUN_X + (x - SUN_X) * 2
  return shape(
    polygon([
      [x, 838],
      [x + width, 838],
      [foot + width * 2.4, 1080],
      [foot, 1080],
    ]),
    '#241c46',
  )
}

/** @type {(x: number, y: number, width: number, height: number) => import('../svg.mjs').Drawing} */
const upright = (x, y, width, height) => [
  box(x, y, width, height, IRON),
  box(x < SUN_X ? x + width - 2 : x, y, 2, height, `${RIM}bb`),
]

/**
 * The post stands right of the sun, so `upright` lights its left edge. The pool of light below is
 * painted in `platform` at x = 1560 and must move with the lamp head.
 */
const lamp = () => [
  upright(1640, 300, 13, 560),
  upright(1633, 770, 27, 96),
  line('M1646 304C1646 236 1560 236 1560 286', IRON, 7),
  blurred(8, shape('M1546 310L1420 860H1700L1574 310Z', vertical(310, 800, '#ffd99a40, #ffd99a00'))),
  glow(1560, 316, 150, 150, '#ffcf86', 0.85),
  dot(1560, 312, 14, '#fffbe6'),
  shape('M1522 310Q1530 284 1560 280Q1590 284 1598 310Z', IRON),
]

/**
 * Both posts are left of the sun and get their lit edge on the right, at x = 599 and 809. The
 * board is painted after them and hides their tops.
 */
const signboard = () => [
  upright(590, 590, 11, 262),
  upright(800, 590, 11, 262),
  box(574, 560, 254, 118, IRON, 6),
  box(581, 567, 240, 104, linear(580, 0, 820, 0, '#bfa6c4, #eec6c0'), 3),
  box(581, 640, 240, 16, '#46609a'),
  shape('M690 630l4-32h-3v-4h4v-8l6-6l6 6v8h4v4h-3l4 32ZM712 588l44-9v22ZM690 588l-44-9v22Z', '#3f4478'),
  line('M640 626q10-8 20 0t20 0M722 626q10-8 20 0t20 0', '#46609a', 3),
  shape('M594 648l12-5v10ZM808 648l-12-5v10Z', '#f4dcd4'),
]

/**
 * Each shadow is painted before the object that casts it and slants left, away from the sun.
 */
const bench = () => [
  blurred(6, shape('M190 910H500L380 1030H-20Z', '#241c4677')),
  [206, 470].map((x) => upright(x, 760, 13, 152)),
  [756, 782, 808].map((y) => [box(184, y, 320, 19, '#4b3050', 3), box(186, y, 316, 2, RIM)]),
  shape('M184 842H504L496 864H164Z', '#8c5864'),
  box(164, 862, 332, 10, IRON),
  blurred(5, shape('M520 932H632L590 990H440Z', '#241c4688')),
  line('M556 862v-16h38v16', IRON, 6),
  box(520, 860, 112, 76, linear(520, 0, 632, 0, '#4d2f42, #7f4a4a'), 8),
  line('M544 862v72M608 862v72M528 861h96', '#d9936c88', 3),
]

/**
 * The fence posts and their shadows use the same index * 120 + 14, so each shadow starts at its
 * post; change both together. The posts reach y = 840, and the ground, painted later from 838,
 * covers their ends.
 */
export const platform = () => [
  [tuft(900, 842, 70, 60, '#43305a'), tuft(1480, 842, 130, 90, '#3b2a54'), tuft(1830, 842, 110, 120, '#34264e')],
  times(17, (index) => upright(index * 120 + 14, 724, 9, 116)),
  [738, 786].map((y) => [
    box(0, y, 1920, 6, IRON),
    box(0, y, 1920, 2, linear(0, 0, 1920, 0, '#a56a88, #ffe2a8, #a56a88')),
  ]),
  shape(GROUND, vertical(838, 1080, '#9a6684, #5c466f 0.45, #352c55')),
  within(
    GROUND,
    glow(SUN_X, 850, 760, 250, '#ffb27c', 0.9),
    times(25, (index) =>
      line(`M${SUN_X + (index - 12) * 96} 838L${SUN_X + (index - 12) * 192} 1080`, '#2b214133', 1.5),
    ),
    [858, 886, 924, 976, 1046].map((y) => line(`M0 ${y}H1920`, '#2b214133', 1.5)),
    box(0, 990, 1920, 34, '#e9ac5c77'),
    times(96, (index) => [999, 1014].map((y) => oval(index * 20 + 6, y, 5, 2.4, '#ffdc9a55'))),
    blurred(
      3,
      faded(
        0.4,
        times(17, (index) => shadow(index * 120 + 14, 9)),
        box(0, 900, 1920, 7, '#241c46'),
        box(0, 962, 1920, 9, '#241c46'),
      ),
    ),
    glow(1560, 900, 240, 56, '#ffd99a', 0.45),
  ),
  box(0, 836, 1920, 5, linear(0, 0, 1920, 0, '#6a4a74, #ffd29c, #6a4a74')),
  signboard(),
  bench(),
  lamp(),
  glow(SUN_X, 760, 420, 130, '#ffc48c', 0.25),
]

/**
 * The fringe follows the roof's lower edge, which rises 80 over 720, or about 2.67 for each step
 * of 24. The clock's rim begins at y = 194, so it hides the end of the rod at 200.
 */
export const eaves = () => [
  line('M700 40Q1300 190 1930 60M700 20Q1300 140 1930 22', '#261d3ecc', 2),
  shape('M0 0H800L720 70L0 150Z', vertical(0, 150, '#1b1630, #3a2848')),
  times(30, (index) => shape(`M${index * 24} ${146 - index * 2.67}v30l11 11l11-13v-32Z`, '#2b2040')),
  times(6, (index) => line(`M${index * 130} ${140 - index * 14}L${index * 130 + 110} 0`, '#15112699', 9)),
  upright(78, 130, 38, 950),
  line('M112 270Q124 170 210 150', IRON, 10),
  line('M262 130V200', IRON, 6),
  glow(262, 246, 120, 120, '#ffdca0', 0.5),
  moved(
    'translate(262 246)',
    dot(0, 0, 52, IRON),
    dot(0, 0, 44, '#ffe9c6'),
    times(12, (hour) => moved(`rotate(${hour * 30})`, line('M0-39v6', IRON, 2.5))),
    line('M-7 22L0 0L-30 10', IRON, 4),
  ),
  blurred(2, tuft(30, 1090, 170, 220, '#1d1733'), tuft(1900, 1090, 150, 200, '#1d1733')),
]
