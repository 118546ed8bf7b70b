/*
 * Paints a lighthouse coast at night as four pictures, `sky`, `cliff`, `beam` and `grass`, each a
 * function returning shapes in painting order, with later shapes covering earlier ones. `sky`
 * fills the whole stage and the others cover part of it. `cliff` and `beam` meet at the lantern:
 * both are moved by `LANTERN` and both draw `ironwork`. Scattered detail comes from generators
 * with fixed seeds, so adding, removing or reordering `random` calls rearranges whatever is drawn
 * after them.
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
import { cloud, frayed, ripples, stars, tuft } from './nature.mjs'

const HORIZON = 690
/**
 * Origin for both `tower` and `beam`, with the lamp near (0, 4). The tower's foot at y = 396 lands
 * at 628 on the stage, below the cliff top near 612, so no gap shows under it.
 */
const LANTERN = 'translate(1190 232)'
const IRON = '#141a36'
/**
 * Serves as the fill and as the limit for the detail painted on it. The bottom edge lies off the
 * stage to leave room for fraying: a reach of 18 shifts points by at most 9, so 1100 stays below
 * 1080.
 */
const CLIFF = 'M820 900L872 820L890 742L930 700L948 650Q1060 606 1200 612T1560 640Q1760 620 1960 570V1100H700Z'
const TOWER = 'M-40 52H40L64 396Q0 408-64 396Z'

function milkyWay() {
  const random = seeded(12)
  // The sum of two draws runs from -2 to 2 but gathers around 0, which makes the band dense along
  // its axis and thin at its sides: stars, at 110 times this, stay within 220 of it.
  const scatter = () => random(-1, 1) + random(-1, 1)
  return moved(
    'translate(640 250) rotate(34)',
    glow(0, 0, 1100, 240, '#6a6fd0', 0.55),
    times(26, (index) =>
      glow(random(-700, 650), scatter() * 44, random(90, 220), random(40, 80), index % 3 ? '#9fb6f5' : '#e8b2e0', 0.26),
    ),
    blurred(
      9,
      times(22, () => oval(random(-600, 560), scatter() * 20, random(30, 90), random(5, 16), '#151c4c50')),
    ),
    times(1500, () => faded(random(0.2, 0.9), dot(random(-800, 700), scatter() * 110, random(0.4, 1.2), '#eef2ff'))),
  )
}

export const sky = () => [
  box(0, 0, 1920, HORIZON, vertical(0, HORIZON, '#080d2b, #15215a 0.45, #2c4586 0.8, #6474ac')),
  milkyWay(),
  stars(900, HORIZON),
  shape('M1500 120L1720 40l1 3Z', linear(1500, 0, 1720, 0, '#ffffff, #a9c6ff00')),
  glow(190, 470, 330, 300, '#a9c6ff', 0.5),
  shape('M186 434A36 36 0 1 0 224 482A34 34 0 0 1 186 434Z', '#fff8e0'),
  frayed(
    '0.007 0.024',
    54,
    faded(
      0.85,
      cloud(260, 630, 760, 70, '#34467f', '#8d9ed0'),
      cloud(1640, 520, 780, 110, '#243470', '#5c70ac'),
      cloud(800, 660, 520, 36, '#44568f', '#8898c8'),
    ),
  ),
  box(0, HORIZON, 1920, 390, vertical(HORIZON, 1080, '#3d5390, #1b2c62 0.25, #0b1436')),
  glow(190, 760, 240, 240, '#8fb0ee', 0.45),
  ripples(HORIZON, 700, 1300, 800, '#6d8cd066'),
  ripples(HORIZON, 190, 110, 380, '#dfe9ff'),
  glow(500, HORIZON, 900, 22, '#a9bdf0', 0.5),
  shape('M610 696h36l-6 6h-26ZM622 690h10v6h-10Z', IRON),
  glow(628, 690, 18, 18, '#ffd58c'),
]

function rocks() {
  const random = seeded(5)
  return times(90, (index) => {
    const [x, y, size] = [random(760, 1500), random(670, 1080), random(24, 80)]
    const facet = polygon([
      [x, y],
      [x + size * 0.7, y - size * 0.2],
      [x + size * 0.4, y + size],
      [x - size * 0.4, y + size * 1.7],
    ])
    // Facets fade towards the land: opacity is about 0.53 at x = 760 and 0.04 at x = 1500.
    return faded((1560 - x) / 1500, shape(facet, index % 2 ? '#4a5d98' : '#070b22'))
  })
}

const ironwork = () => [
  line('M-29-28v66M-11-28v66M11-28v66M29-28v66M-54 18h108M-54 30h108', IRON, 2.5),
  times(10, (index) => line(`M${index * 12 - 54} 18v26`, IRON)),
  shape('M-58 42H58L42 60H-42ZM-37-26Q-30-58-4-64L0-94L4-64Q30-58 37-26Z', IRON),
]

/**
 * The bands are drawn from -70 to 70, wider than the tower's half width of 64, and `within` trims
 * them to its sloping sides.
 */
const tower = () =>
  moved(
    LANTERN,
    shape(TOWER, '#c9d3f2'),
    within(
      TOWER,
      [130, 262].map((y) => shape(`M-70 ${y}Q0 ${y - 12} 70 ${y}v62Q0 ${y + 52}-70 ${y + 62}Z`, '#94506c')),
      box(-70, 50, 140, 360, linear(-56, 0, 60, 0, '#131c4a22, #131c4a00 0.15, #131c4a99 0.6, #131c4ae0')),
      glow(0, 56, 80, 40, '#0b1030', 0.8),
    ),
    [96, 214].map((y) => box(-12, y, 13, 24, IRON, 6)),
    box(-20, 352, 26, 50, IRON, 12),
    box(-29, -28, 58, 66, linear(-29, 0, 29, 0, '#8ea6dc99, #2b3c7899')),
    oval(0, 4, 13, 21, '#aab8dc'),
    ironwork(),
    line('M-36-28Q-29-56-6-63', '#8ea6dc'),
  )

const cottage = () =>
  moved(
    'translate(1290 640)',
    box(0, -74, 170, 78, linear(0, 0, 170, 0, '#5b6a9f, #2a3568')),
    shape('M-14-70L24-122H118V-144H136V-122H150L184-70Z', IRON),
    line('M-13-71L24-121H117', '#6b80bc'),
    [28, 104].map((x) => [
      glow(x + 16, -36, 76, 66, '#ffb85c', 0.6),
      box(x, -54, 32, 32, '#ffdb94'),
      line(`M${x + 16} -54v32M${x} -38h32`, '#5a3c3c'),
    ]),
    glow(84, 26, 150, 28, '#ffb85c', 0.35),
  )

function meadow() {
  const random = seeded(17)
  return times(70, (index) => {
    const y = 650 + index * 5
    // The path bends to the right on its way down; the grass keeps to its landward side.
    const x = Math.round(random(Math.min(1480 + index * 9, 1810), 1940))
    return [
      tuft(x, y, 16 + index / 2, 14 + index, index % 3 ? '#16304a' : '#22445c'),
      dot(x + 9, y - 10 - index / 2, 1 + index / 30, '#a9bdf066'),
    ]
  })
}

/**
 * The tower and cottage follow the ground they stand on, and the tufts come after them to cover
 * their feet. The fence posts grow towards the viewer, from 30 long and 4 wide to 85 long and 11
 * wide.
 */
export const cliff = () => [
  frayed('0.03', 44, blurred(3, oval(790, 916, 150, 13, '#b4c8f599'), oval(690, 1010, 150, 16, '#b4c8f577'))),
  frayed(
    '0.035',
    18,
    shape('M690 920l26-62l30-14l34 76ZM590 1010l30-44l40 6l22 42Z', linear(590, 0, 780, 0, '#2a3868, #101836')),
    shape(CLIFF, vertical(620, 1080, '#232f60, #0c122e')),
    within(
      CLIFF,
      rocks(),
      shape('M900 680Q1100 670 1200 740T1460 1100H1980V540H900Z', vertical(600, 1000, '#2f5670, #18324e 0.4, #0d1b34')),
      shape(
        'M1170 630Q1190 690 1400 730T1560 1100H1800C1800 820 1620 750 1420 704Q1220 664 1200 630Z',
        vertical(630, 1080, '#7484b4aa, #39467855'),
      ),
    ),
  ),
  meadow(),
  tower(),
  cottage(),
  [
    tuft(1030, 636, 80, 26, '#27475f'),
    tuft(1140, 636, 30, 26, '#224059'),
    tuft(1260, 646, 50, 30, '#224059'),
    tuft(1400, 652, 80, 22, '#224059'),
    tuft(1560, 648, 110, 36, '#1e3a54'),
    tuft(1800, 616, 130, 44, '#1e3a54'),
  ],
  line('M1080 676Q1200 690 1320 742T1470 900', IRON, 2.5),
  [
    [1080, 668],
    [1150, 680],
    [1230, 698],
    [1320, 732],
    [1410, 790],
    [1470, 884],
  ].map(([x, y], index) => line(`M${x} ${y}v${30 + index * 11}`, IRON, 4 + index * 1.4)),
]

/**
 * The left-hand light ends at 1190 - 1300 = -110, beyond the stage. The bright pane would hide the
 * lantern's bars, so `ironwork` is painted again over it.
 */
export const beam = () =>
  moved(
    LANTERN,
    blurred(16, shape('M0-12L-1300-190V250L0 16Z', linear(0, 0, -1300, 0, '#ffdf98bb, #ffe9c044 0.35, #cfe0ff08'))),
    blurred(5, shape('M0-6L-1300-60V110L0 10Z', linear(0, 0, -1300, 0, '#fff8dcee, #fff6dc55 0.4, #e4eeff00'))),
    blurred(10, shape('M0-10L620-90V50L0 14Z', linear(0, 0, 620, 0, '#ffe9b088, #ffe9b000'))),
    glow(0, 4, 340, 340, '#ffcf86', 0.55),
    box(-29, -28, 58, 70, '#ffdf98'),
    faded(0.85, ironwork()),
    glow(0, 4, 90, 70, '#fff6d6'),
    glow(0, 4, 380, 10, '#ffffff'),
    blurred(3, oval(0, 4, 17, 23, '#fff')),
  )

export function grass() {
  // Feeds only the glowing dots, since `tuft` seeds itself; changing the tufts leaves the dots in
  // place.
  const random = seeded(21)
  return [
    blurred(1.5, shape('M0 1020Q260 990 560 1080H0ZM1300 1080Q1660 990 1920 990V1080Z', '#060a1c'), [
      tuft(90, 1050, 220, 270, '#060a1c'),
      tuft(420, 1090, 170, 130, '#060a1c'),
      tuft(1800, 1040, 240, 250, '#060a1c'),
      tuft(1470, 1080, 160, 120, '#060a1c'),
    ]),
    times(22, () => {
      const [x, y, size] = [random(1150, 1900), random(700, 1040), random(8, 20)]
      return [glow(x, y, size, size, '#e4f59a', 0.7), dot(x, y, size / 9, '#fbffd8')]
    }),
  ]
}
