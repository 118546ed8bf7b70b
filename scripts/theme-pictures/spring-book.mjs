// The spring letter: a morning by the sea, and the papers that lie on it.

import { cloud, gull, ripples, tuft } from '../sample/pictures/scenes/nature.mjs'
import {
  blurred,
  box,
  faded,
  glow,
  line,
  linear,
  moved,
  polygon,
  radial,
  seeded,
  shape,
  times,
  vertical,
  within,
} from '../sample/pictures/svg.mjs'
import { blossom, floweringBranch, inkBlossom, inkSprig, leaf, petal, placed } from './botany.mjs'

/** @import { Drawing } from '../sample/pictures/svg.mjs' */
/** @import { ThemePicture } from '../theme-pictures.mjs' */

const CORAL = '#e77c69'
/**
 * Only the gallery's flower uses it. The thin gold rules spell out their own translucent hex
 * colours, so a change here does not reach them.
 */
const GOLD = '#b99b6b'
/**
 * Opaque by itself. The sprigs that take it are lightened by the `faded` group around them, which
 * lets one tone serve several papers.
 */
const INK = '#b8a688'
/**
 * Edges the hovered choice only. The focused one takes CORAL, which keeps the two states apart.
 */
const SLATE = '#778da2'

/**
 * Sky and sea meet here. The sea box adds a literal 440 to reach 1080, and the hills and headland
 * have literal heights near 640, so moving the horizon means changing those too.
 */
const HORIZON = 640

/** @type {(seed: number, count: number, left: number, top: number, right: number, bottom: number) => Drawing} */
const driftingPetals = (seed, count, left, top, right, bottom) => {
  // Made once, outside the callback. Made inside it from the same seed, every petal would get the
  // same numbers and lie on the same spot.
  const random = seeded(seed)
  // Each petal takes five draws in argument order: opacity, x, y, size, angle. Adding or
  // reordering a draw changes the look of all petals after it.
  return times(count, () =>
    faded(random(0.55, 0.95), petal(random(left, right), random(top, bottom), random(0.22, 0.5), random(0, 360))),
  )
}

/**
 * The entries are layers from far to near, and a later one covers an earlier one: the sea hides
 * the feet of the far hills, and the near slope hides the foot of the headland. `blossomHead` is a
 * `const` declared further down, so this may run only after that line. The table of pictures at
 * the end of the module does so.
 */
const springMorning = () => [
  box(0, 0, 1920, HORIZON, vertical(0, HORIZON, '#a9cbd9, #cfe2e3 0.45, #f5ead9 0.85, #fbe2cf')),
  glow(1180, 560, 760, 330, '#fff3d9', 0.9),
  cloud(1120, 430, 900, 120, '#f4f3ee', '#fffdf8'),
  cloud(1660, 300, 620, 120, '#eaf0ef', '#ffffff'),
  cloud(420, 330, 760, 90, '#f1f2ec', '#ffffff'),
  faded(0.7, cloud(760, 586, 900, 46, '#f7e6da', '#fff6ea')),
  shape('M820 640Q960 606 1100 612T1390 588Q1500 560 1640 566T1920 530V660H820Z', '#a9c0c4'),
  shape('M1180 646Q1330 612 1470 616T1720 586Q1820 574 1920 580V670H1180Z', vertical(580, 660, '#93b0a8, #86a59f')),
  box(0, HORIZON, 1920, 440, vertical(HORIZON, 1080, '#d9e3dc, #9fc3cb 0.25, #6fa0b0 0.7, #5b8ba0')),
  glow(1180, 660, 620, 90, '#fff6e0', 0.85),
  ripples(HORIZON, 900, 1200, 420, '#f4fbf5a0'),
  ripples(HORIZON, 1180, 240, 200, '#fffdf2'),
  // A white lighthouse on the near headland.
  shape(
    'M1350 700Q1420 640 1530 632T1720 604Q1830 590 1920 596V760Q1600 770 1350 700Z',
    vertical(600, 760, '#a7bd8c, #7e9f83 0.5, #6a8a80'),
  ),
  moved(
    'translate(1610 620)',
    shape('M-17 0L-11-118H11L17 0Z', linear(-17, 0, 17, 0, '#fffdf6, #f3ece0 0.5, #cfd3cc')),
    shape('M-15-38L-13.4-66H13.4L15-38Z', '#e08e80'),
    box(-15, -124, 30, 6, '#8d7b74'),
    box(-9, -142, 18, 18, '#fff0c2'),
    shape('M-13-142L0-160L13-142Z', '#d9786b'),
    shape('M26 2V-26L50-44L74-26V2Z', '#fbf5ea'),
    shape('M20-24L50-48L80-24Z', '#d9897c'),
  ),
  moved(
    'translate(1240 660)',
    shape('M-34 0H40L26 14H-24Z', '#f9f4e9'),
    shape('M0-4V-74Q34-40 36-4ZM-6-4V-60Q-28-34-30-4Z', '#fffdf8'),
  ),
  gull(1330, 420, 0.8, '#ffffff'),
  gull(1400, 392, 0.55, '#ffffff'),
  gull(980, 470, 0.6, '#ffffff'),
  // The near slope stays dark at its foot: the footer's text is light.
  shape(
    'M0 930Q360 880 700 960T1300 960Q1600 860 1920 850V1080H0Z',
    vertical(850, 1080, '#9db88a, #6f9479 0.45, #45695f'),
  ),
  tuft(1500, 950, 240, 70, '#7fa07a'),
  tuft(1790, 900, 200, 90, '#86a87c'),
  tuft(1180, 1000, 260, 60, '#6f9479'),
  line('M1290 1080Q1420 960 1610 900T1920 800', '#e9dcc255', 26),
  times(26, (index) => {
    // A generator for each flower, seeded 40 to 65, so changing the count leaves the flowers that
    // remain where they were.
    const random = seeded(index + 40)
    // Drawn first and kept, because the height below depends on it.
    const x = random(900, 1900)
    // The base line rises with the slope: 1010 at x 900 and 930 at x 1900. The jitter of -20 to 50
    // then gives 990 to 1060 on the left and 910 to 980 on the right. `blossomHead` draws at the
    // origin in scale 1, so place and size are set here alone.
    return placed(x, 1010 - (x - 900) * 0.08 + random(-20, 50), random(0.12, 0.22), random(0, 72), blossomHead(index))
  }),
  floweringBranch(7, '1960 60 1700 40 1480 120 1210 90', 46, 0.92),
  floweringBranch(19, '1960 250 1840 230 1740 300 1620 268', 22, 0.8),
  floweringBranch(31, '1960 -10 1600 20 1300 -20 900 24', 34, 0.7),
  driftingPetals(5, 46, 560, 120, 1900, 980),
]

/** @type {(index: number) => Drawing} */
const blossomHead = (index) => blossom(0, 0, 1, index * 11)

/** Fades to the right, where the scene shows, and is calm under the title and its menu. */
const titlePaper = () => {
  // Shared by the shadow, the paper and the clip of the ruled lines. The gold line further down
  // repeats this curve by hand with each x 18 less (862 for 880, 844 for 862), so both must change
  // together.
  const edge = 'M0 0H880C846 150 912 300 862 470S806 770 846 900C862 960 838 1030 850 1080H0Z'
  // The shadow comes first to lie under the paper. The 27 rules sit at y 20 to 1060 and run on to
  // x 900, past the wavy edge, where `within` trims them. The wax seal comes last to lie over the
  // branch and sprig.
  return [
    blurred(16, shape(edge, '#51606628')),
    // One colour, where a gradient would make the file ten times as large.
    shape(edge, '#fbf6ecec'),
    within(
      edge,
      times(27, (index) => line(`M0 ${index * 40 + 20}H900`, '#c9b99c1c', 1.2)),
      line('M58 40V1040M66 40V1040', '#e7a89c66', 1.6),
    ),
    line('M862 0C828 150 894 300 844 470S788 770 828 900C844 960 820 1030 832 1080', '#c8a97a88', 1.6),
    // A pressed branch keeps the letter closed.
    faded(0.5, inkSprig(700, 470, 0.85, 24, INK, 5)),
    floweringBranch(11, '900 1000 820 960 760 940 668 880', 13, 0.62),
    placed(
      706,
      722,
      1,
      -9,
      shape('M-52 0a52 52 0 1 0 104 0a52 52 0 1 0-104 0Z', radial('#ef9b8c, #e07766 0.75, #c9604f')),
      line('M-39 0a39 39 0 1 0 78 0a39 39 0 1 0-78 0Z', '#ffd9cd99', 2),
      inkBlossom(0, 0, 0.66, '#fff0e8'),
    ),
  ]
}

/** @type {(width: number, height: number, inset: number, color: string) => Drawing} Ruled corners with a flower each. */
const cornerRules = (width, height, inset, color) =>
  [
    [0, 0, 1, 1],
    [width, 0, -1, 1],
    [width, height, -1, -1],
    [0, height, 1, -1],
  ].map(([x, y, flipX, flipY]) =>
    moved(
      `translate(${x} ${y}) scale(${flipX} ${flipY}) translate(${inset} ${inset})`,
      line('M0 150V22Q0 0 22 0H230M9 120V28Q9 9 28 9H190', color, 1.5),
      shape('M230-4l10 4l-10 4l-3-4ZM-4 150l4 10l4-10l-4-3Z', color),
    ),
  )

/** Only the margins are drawn on; lists and panels take the rest of these pages. */
const settingsAndSaveMargins = () => [
  cornerRules(1920, 1080, 26, '#bda98799'),
  faded(0.5, inkSprig(52, 1062, 0.72, 14, INK, 4), inkSprig(96, 1070, 0.56, 42, INK, 4)),
  faded(0.5, inkSprig(1868, 1062, 0.72, -14, INK, 4), inkSprig(1824, 1070, 0.56, -42, INK, 4)),
  floweringBranch(23, '1130 -14 1050 14 960 22 850 8', 14, 0.42),
  blossom(40, 1040, 0.5, 10),
  blossom(1880, 1040, 0.5, 40),
  petal(1700, 44, 0.3, 130),
  petal(60, 240, 0.28, 40),
  petal(1862, 250, 0.3, 210),
]

/**
 * With an inset of 22 the corner rules reach 262 along the top, as their diamond ends at 240. Two
 * sprigs grow from the same point at 1130 206, and the gold flower follows them to cover the
 * joint.
 */
const galleryMargins = () => [
  cornerRules(1920, 1080, 22, '#bda98799'),
  floweringBranch(37, '1940 -20 1800 30 1680 10 1500 22', 17, 0.5),
  faded(0.6, inkSprig(1130, 206, 0.5, 68, INK, 5), inkSprig(1130, 206, 0.44, 108, INK, 4)),
  inkBlossom(1120, 204, 0.36, GOLD, 12),
  faded(0.55, inkSprig(1872, 1064, 0.62, -24, INK, 4)),
  blossom(1888, 1048, 0.42, 30),
  petal(1420, 90, 0.28, 60),
  petal(1350, 150, 0.22, 200),
  petal(44, 980, 0.26, 300),
]

/**
 * A sheet with cut corners, a ruled edge and flowers on two of them.
 * @param {{ x: number, y: number, width: number, height: number }} sheet
 * @param {number} ruleY Under the heading.
 */
function letterSheet({ x, y, width, height }, ruleY) {
  // Taken off both sides of a corner, which makes a cut of 45 degrees.
  const cut = 26
  /** @type {(inset: number) => string} */
  const outline = (inset) => {
    // For the message sheet an inset of 12 gives 142, 112, 1530 and 804. The cut keeps its size,
    // so the slanted edges move in by about 17 where the straight ones move by 12.
    const [left, top, right, bottom] = [x + inset, y + inset, x + width - inset, y + height - inset]
    // Clockwise from the top left. A side must be longer than two cuts and two insets, 88 at the
    // widest inset of 18, or the points cross over.
    return polygon([
      [left + cut, top],
      [right - cut, top],
      [right, top + cut],
      [right, bottom - cut],
      [right - cut, bottom],
      [left + cut, bottom],
      [left, bottom - cut],
      [left, top + cut],
    ])
  }
  // The heading's rule is mirrored about this: 380 each way with a gap of 34 for the flower, and
  // diamonds out to 392. For the message sheet that is 836, with rules from 456 to 802 and from
  // 870 to 1216. The lengths are fixed, so a sheet needs well over 784 of width.
  const middle = x + width / 2
  // The shadow is 10 lower and not clipped, so the picture needs room around the sheet. The sprigs
  // are clipped, and the two ruled edges come after them to stay unbroken.
  return [
    blurred(12, moved('translate(0 10)', shape(outline(0), '#2c343c55'))),
    shape(outline(0), vertical(y, y + height, '#fdf9f1, #f9f3e8 0.6, #f4ecdf')),
    within(
      outline(0),
      glow(x + width * 0.2, y + 30, width * 0.4, 200, '#ffffff', 0.8),
      faded(
        0.4,
        inkSprig(x + 46, y + height - 20, 0.8, 22, INK, 5),
        inkSprig(x + 30, y + height - 10, 0.6, 50, INK, 4),
      ),
    ),
    line(outline(12), '#c9a97888', 1.8),
    line(outline(18), '#c9a97855', 1.2),
    line(`M${middle - 380} ${ruleY}H${middle - 34}M${middle + 34} ${ruleY}H${middle + 380}`, '#c9b08c', 1.6),
    inkBlossom(middle, ruleY, 0.42, CORAL),
    shape(`M${middle - 392} ${ruleY}l8-5l8 5l-8 5ZM${middle + 376} ${ruleY}l8-5l8 5l-8 5Z`, '#c9b08c'),
  ]
}

/**
 * The sheet covers 130 to 1542 by 100 to 816 of a 1672 by 941 picture. The rule's 252 counts from
 * the top of the picture, not of the sheet. The branch starts at x 104, left of the paper, so it
 * must stay outside the sheet's clip.
 */
const messageSheet = () => [
  letterSheet({ x: 130, y: 100, width: 1412, height: 716 }, 252),
  floweringBranch(13, '104 176 170 130 230 120 330 112', 13, 0.56),
  petal(410, 168, 0.3, 70),
  petal(1470, 770, 0.34, 200),
]

/**
 * Tighter than the message sheet: 18 is left at the sides, 14 above and 21 below, where the shadow
 * falls.
 */
const inputSheet = () => [
  letterSheet({ x: 18, y: 14, width: 1388, height: 694 }, 132),
  floweringBranch(29, '10 96 70 52 130 44 226 34', 12, 0.5),
  petal(300, 92, 0.28, 80),
]

/**
 * The last two hex digits are the opacity, about 95%, so a little of the scene shows through. The
 * span of 268 is the height of the dialogue paper.
 */
const PAPER = vertical(0, 268, '#fffcf6f2, #faf5ebf0 0.55, #f4ecdff2')

const dialoguePaper = () => {
  // Touches all four sides of the 1864 by 268 picture, so its size and the picture's must change
  // together.
  const outline = 'M32 0H1834Q1864 0 1864 30V242Q1864 268 1838 268H26Q0 268 0 242V32Q0 0 32 0Z'
  // Five rules at y 62 to 238, each stopping 150 short of both sides. Some sprigs start on or
  // below the bottom edge and are cut there by `within`, while the flower and petal are drawn
  // outside the clip and over the gold line.
  return [
    shape(outline, PAPER),
    within(
      outline,
      times(5, (index) => line(`M150 ${index * 44 + 62}H1714`, '#c9b99c26', 1.2)),
      glow(220, 0, 520, 130, '#ffffff', 0.6),
      faded(0.45, inkSprig(1822, 262, 0.72, -26, INK, 4), inkSprig(1790, 272, 0.5, -58, INK, 4)),
      faded(0.45, inkSprig(40, 268, 0.6, 20, INK, 4)),
    ),
    line('M34 9H1832Q1855 9 1855 32V240Q1855 259 1836 259H28Q9 259 9 240V34Q9 9 34 9Z', '#c9a97866', 1.5),
    blossom(1830, 34, 0.4, 20),
    petal(1790, 52, 0.24, 100),
  ]
}

/**
 * The tint fills the whole rectangle up to square corners; only the line inside it is rounded. The
 * flower comes after that line and covers part of it.
 */
const nameplate = () => [
  box(0, 0, 302, 84, linear(0, 0, 302, 84, '#fffaf2, #fbe9e0 0.7, #f6d3c9')),
  line('M8 8H254Q292 14 292 46V76H16Q8 76 8 68Z', '#e39a8c88', 1.5),
  blossom(268, 58, 0.36, 10),
  faded(0.5, inkSprig(22, 80, 0.26, 30, '#d99a8c', 4)),
]

/**
 * The petal is drawn upright from its base at the origin, then turned and only then moved. Its
 * notch at 0 -31 lands near 34 12, just past the end of the vein, which is drawn unturned and must
 * follow any change to the angle.
 */
const waitingPetal = () => [
  moved(
    'translate(4 21) rotate(74)',
    shape('M0 0C-13-8-13-26-4-37L0-31L4-37C13-26 13-8 0 0Z', vertical(-37, 0, '#fbd0c6, #f0978a 0.6, #e77c69')),
  ),
  line('M9 20Q20 17 32 12', '#c9604f88', 1.1),
]

/**
 * @param {{ fill: string, edge: string, ornament: string, opacity?: number, isFlowering?: boolean }} look
 */
function choiceStrip({ fill, edge, ornament, opacity = 1, isFlowering = false }) {
  // Leaves 6 free on every side of a 940 by 116 picture, with the points at half height, 58.
  const outline = 'M20 6H920L934 58L920 110H20L6 58Z'
  // `opacity` covers the whole strip and adds to the sprig's own fading: 0.85 and 0.6 leave about
  // 0.51 when disabled. Both kinds of flower sit at 872 52, so a change of state does not move
  // them.
  return faded(
    opacity,
    shape(outline, fill),
    line('M26 14H914L926 58L914 102H26L14 58Z', edge, 1.6),
    line('M142 30V86', edge, 1.4),
    shape('M142 22l4 6l-4 6l-4-6ZM142 82l4 6l-4 6l-4-6Z', edge),
    faded(0.6, inkSprig(900, 92, 0.3, -62, ornament, 5)),
    isFlowering ? blossom(872, 52, 0.52, 12) : inkBlossom(872, 52, 0.42, ornament, 12),
  )
}

/**
 * The frame is a square from 18 to 254 on the left of a 559 wide card, and the rest stays bare but
 * for one sprig in the far corner. The three sprigs are mirrored about its middle, 136: the outer
 * ones stand 8 to each side and lean 38 each way.
 */
const emptySlot = () => [
  shape('M30 18H242Q254 18 254 30V254Q254 266 242 266H30Q18 266 18 254V30Q18 18 30 18Z', '#f3ebdd66'),
  line('M36 27H236Q245 27 245 36V248Q245 257 236 257H36Q27 257 27 248V36Q27 27 36 27Z', '#c9b69b77', 1.3),
  faded(
    0.8,
    inkSprig(136, 246, 0.74, 0, '#c9b69b', 4),
    inkSprig(128, 248, 0.46, -38, '#d5c5ad', 4),
    inkSprig(144, 248, 0.46, 38, '#d5c5ad', 4),
  ),
  inkBlossom(136, 84, 0.72, '#d9a79a'),
  faded(0.5, inkSprig(552, 286, 0.4, -48, '#c9b69b', 4)),
]

/**
 * The flower is centred in the 118 square and comes after the leaf to cover its near end.
 */
const selectedPetal = () => [
  leaf(42, 84, 0.62, 128, vertical(-56, 0, '#b9c98f, #8aa273')),
  blossom(59, 59, 1.04, 8),
  petal(98, 104, 0.36, 140),
]

/**
 * One size for all four states, so swapping them does not shift the choice. The outline in
 * `choiceStrip` and the gradients from 0 to 116 are written for it and do not scale with it.
 */
const STRIP = { width: 940, height: 116 }

/** @type {ThemePicture[]} */
export const springBookPictures = [
  { file: 'spring-background.png', width: 1920, height: 1080, drawing: springMorning() },
  { file: 'paper-panel.png', width: 1920, height: 1080, drawing: titlePaper() },
  { file: 'save-load-decor-overlay.png', width: 1920, height: 1080, drawing: settingsAndSaveMargins() },
  { file: 'gallery-decor-overlay.png', width: 1920, height: 1080, drawing: galleryMargins() },
  { file: 'confirmation-dialog-shell.png', width: 1672, height: 941, drawing: messageSheet() },
  { file: 'player-input-shell.png', width: 1424, height: 729, drawing: inputSheet() },
  { file: 'selected-petal.png', width: 118, height: 118, drawing: selectedPetal() },
  { file: 'dialogue-paper-panel.svg', width: 1864, height: 268, drawing: dialoguePaper() },
  { file: 'dialogue-nameplate.svg', width: 302, height: 84, drawing: nameplate() },
  { file: 'dialogue-wait-petal.svg', width: 45, height: 27, drawing: waitingPetal() },
  {
    file: 'choice-item-default.svg',
    ...STRIP,
    drawing: choiceStrip({ fill: vertical(0, 116, '#fffcf5f5, #f6efe2f5'), edge: '#bfa98388', ornament: INK }),
  },
  {
    file: 'choice-item-hover.svg',
    ...STRIP,
    drawing: choiceStrip({
      fill: vertical(0, 116, '#fffefa, #eef2ef'),
      edge: SLATE,
      ornament: '#8fa9b5',
      isFlowering: true,
    }),
  },
  {
    file: 'choice-item-focus.svg',
    ...STRIP,
    drawing: choiceStrip({
      fill: vertical(0, 116, '#fff8f2, #fbe3da'),
      edge: CORAL,
      ornament: CORAL,
      isFlowering: true,
    }),
  },
  {
    file: 'choice-item-disabled.svg',
    ...STRIP,
    drawing: choiceStrip({ fill: '#ece8dfd0', edge: '#b9b5ab77', ornament: '#b9b5ab', opacity: 0.85 }),
  },
  { file: 'empty-save-card-decor.svg', width: 559, height: 293, drawing: emptySlot() },
].map((picture) => ({ ...picture, file: `spring-book/${picture.file}` }))
