import {
  blurred,
  box,
  cel,
  dot,
  faded,
  glow,
  line,
  linear,
  mirrored,
  moved,
  rimLit,
  shape,
  strokes,
  times,
  vertical,
} from '../svg.mjs'
import { bareHead, browsAndCheeks, eyes, features, hand, mouth, neck } from './face.mjs'
import { locks, shadowOnFace, sheen } from './hair.mjs'

/** @import { Drawing, Drawings } from '../svg.mjs' */
/** @import { Lock } from './hair.mjs' */

const COLOURING = { iris: '#3f7cc4', irisDark: '#161f4d', irisLight: '#9be6f2', lash: '#1f1a33', brow: '#1c2140' }
const HAIR = {
  fill: vertical(-200, 620, '#36467f, #2c396c 0.25, #2b3a70 0.6, #4a6aa6'),
  ink: '#141934',
  shade: '#1a2149',
  shine: '#8fb0e8',
}
const UNDER_HAIR = { ...HAIR, fill: vertical(0, 660, '#171c3e, #222d5c 0.5, #3e5a96') }
const WOOL = { base: '#fbf2e0', shade: '#dfcdbf', ink: '#8d7671', stitch: '#d3bda6' }

/** @type {Record<string, import('./face.mjs').Mood>} */
export const MOODS = {
  calm: { lid: 4, droop: 2, brow: '28 -47 46 -55 70 -55 90 -44', mouth: 'still', blush: 0.4 },
  smile: { lid: 6, droop: 4, cheek: 8, brow: '28 -52 46 -60 70 -59 90 -46', mouth: 'smile', blush: 0.85 },
  sad: { lid: 8, droop: 6, cheek: 3, brow: '24 -56 40 -46 66 -42 90 -36', mouth: 'down', blush: 0.55, tears: true },
}

/** @type {Lock[]} */
export const FRINGE = [
  ['-20 -196 -150 -180 -140 -20 -100 92', 44],
  ['20 -196 150 -180 142 -20 102 98', 44],
  ['0 -196 -90 -170 -112 -90 -104 6', 50],
  ['14 -196 100 -170 116 -90 104 2', 50],
  ['10 -196 -50 -170 -78 -100 -70 -26', 50],
  ['14 -196 62 -170 84 -100 74 -28', 46],
  ['12 -196 36 -160 52 -100 40 -32', 40],
  ['12 -196 -24 -160 -44 -100 -32 -24', 44],
  ['14 -196 20 -160 26 -110 22 -44', 30],
  ['12 -196 -4 -150 -14 -70 8 -2', 42],
  ['8 -180 -30 -140 -58 -80 -50 -22', 7],
  ['14 -180 26 -130 30 -70 20 -18', 7],
]

/** @type {Lock[]} */
const TRESSES = [
  ['-110 -130 -178 40 -100 220 -158 440', 40, 0.4],
  ['-104 -120 -150 60 -84 220 -116 480', 42, 0.35],
  ['110 -130 176 40 116 200 166 410', 38, 0.4],
  ['106 -120 148 60 96 200 130 450', 38, 0.35],
  ['-122 -60 -124 100 -70 220 -92 370', 7],
  ['128 -90 170 60 140 180 186 320', 5],
]

/** @type {(...drawing: Drawings) => string} */
const onHead = (...drawing) => moved('translate(4 284) rotate(4)', drawing)

export const backHair = () =>
  rimLit(
    '#a9c2f088',
    moved(
      'translate(4 276)',
      shape('M-124-80C-140 100-190 300-190 540H196C196 300 140 100 124-80Z', UNDER_HAIR.fill),
      locks(
        [
          ['-90 -120 -130 140 -250 400 -196 690', 70, 0.6],
          ['90 -120 130 140 270 380 214 680', 70, 0.6],
          ['-114 -110 -150 100 -236 330 -230 570', 40, 0.6],
          ['114 -110 146 120 210 300 268 560', 42, 0.6],
          ['-130 -50 -150 120 -240 280 -250 450', 7],
          ['134 -50 150 120 220 260 276 420', 7],
        ],
        UNDER_HAIR,
      ),
    ),
  )

export const head = () =>
  onHead(
    bareHead(shadowOnFace(FRINGE)),
    shape('M-138-20C-160-150-84-210 6-204C90-210 162-150 138-20L100-90H-100Z', HAIR.fill),
    line('M-138-20C-160-150-84-210 6-204C90-210 162-150 138-20', HAIR.ink),
    strokes('#7f9bd888', 4, '-30 -200 -104 -192 -146 -130 -138 -40'),
    locks([...TRESSES, ...FRINGE], HAIR),
    sheen(HAIR, -118),
    strokes('#a9c2f0aa', 5, '40 -199 110 -190 148 -130 140 -40'),
    strokes('#36467f', 2.4, '4 -200 -70 -232 -160 -170 -160 -50', '10 -202 30 -226 60 -228 84 -214'),
  )

const face = (/** @type {import('./face.mjs').Mood} */ mood) => onHead(features(COLOURING, mood))

/** @type {Record<'face' | 'eyes' | 'mouth', (mood: import('./face.mjs').Mood) => Drawing>} The same in three parts. */
export const FACE_PARTS = {
  face: (mood) => onHead(browsAndCheeks(COLOURING, mood)),
  eyes: (mood) => onHead(eyes(COLOURING, mood)),
  mouth: (mood) => onHead(mouth(mood.mouth)),
}

export const ORNAMENTS = {
  star: onHead(
    moved(
      'translate(108 -84) rotate(24)',
      line('M-26 20L22 26M-24 33L20 36', '#f1d38a', 3.5),
      cel('M0-20L6-7L20-6L9 4L12 18L0 10L-12 18L-9 4L-20-6L-6-7Z', vertical(-20, 18, '#fff3c4, #edb955'), '#9a6c2c'),
      dot(0, 0, 3.5, '#fff'),
    ),
  ),
  ribbon: onHead(
    moved(
      'translate(114 -88) rotate(24)',
      mirrored(
        cel('M0 0L24 52L11 47L4 56Z', '#b8444e', '#6d2531'),
        cel('M0 0C20-30 44-26 42-2C42 22 18 16 0 0Z', '#d65c62', '#6d2531'),
      ),
      dot(0, 0, 8, '#b8444e'),
    ),
  ),
}

const skirt = () =>
  cel(
    'M-138 940C-170 1060-192 1200-204 1320H212C198 1200 176 1060 142 940Z',
    vertical(950, 1300, '#5b7196, #46587f'),
    '#232b48',
    times(8, (index) => {
      const x = -120 + index * 36
      return [
        shape(`M${x} 960L${x * 1.5 - 9} 1320h22Z`, '#35436a99'),
        line(`M${x} 960L${x * 1.5 + 13} 1320`, '#2a3456', 1.5),
      ]
    }),
    shape('M-200 940H200V1030Q0 1070-200 1044Z', '#252e5266'),
  )

const cable = (x = 0) => [
  times(13, (row) =>
    strokes(
      WOOL.stitch,
      3,
      `${x - 11} ${530 + row * 33} ${x - 12} ${550 + row * 33} ${x + 12} ${552 + row * 33} ${x + 11} ${574 + row * 33}`,
    ),
  ),
  line(`M${x - 20} 520V960M${x + 20} 520V960`, WOOL.stitch, 1.5),
]

const torso = () => [
  cel(
    'M-140 940L-144 998Q0 1034 148 996L144 940Z',
    WOOL.base,
    WOOL.ink,
    times(25, (index) => line(`M${-140 + index * 12} 940v90`, WOOL.stitch, 2)),
    line('M-150 950Q0 996 150 948', `${WOOL.shade}cc`, 26),
  ),
  cel(
    'M-46 462C-80 486-128 492-152 514C-150 590-146 620-142 664C-138 720-116 770-120 820C-126 870-162 920-146 950Q0 992 150 948C166 918 128 870 122 820C118 770 140 720 144 664C148 620 150 590 152 514C128 492 80 486 46 462Z',
    WOOL.base,
    WOOL.ink,
    blurred(
      6,
      shape(
        'M-160 500L-104 540C-130 640-120 680-60 696Q20 712 140 676L124 730Q0 724-70 770Q-84 880-90 980H-170Z',
        `${WOOL.shade}aa`,
      ),
      line('M-70 492Q0 544 70 492', WOOL.shade, 26),
    ),
    blurred(4, line('M-146 540Q-140 640-118 780M150 540Q144 640 122 780', '#cdb6ad88', 12)),
    faded(0.75, [-62, 0, 62].map(cable)),
    blurred(5, shape('M-150 480H-76Q-84 620-118 750L-150 700ZM150 480H82Q84 620 100 730L140 640Z', '#b89a9a44')),
    strokes(
      WOOL.shade,
      12,
      '-124 800 -90 840 -50 860 -10 866',
      '126 830 100 880 70 910 30 930',
      '-140 900 -110 930 -80 944 -40 950',
    ),
    strokes(WOOL.ink, 1.8, '-122 806 -104 828 -84 842 -62 850', '124 836 112 862 98 882 80 898'),
  ),
  neck(),
  cel(
    'M-47 432Q0 456 49 432C56 452 56 470 60 486Q0 524-58 486C-54 470-54 452-47 432Z',
    WOOL.base,
    WOOL.ink,
    line('M-56 436Q0 466 56 430', WOOL.shade, 30),
    times(11, (index) => line(`M${-45 + index * 9} 436l${index * 2 - 10} 76`, WOOL.stitch, 1.7)),
  ),
]

const sleeveBehind = () =>
  cel(
    'M126 500C180 506 182 590 188 660C192 720 206 780 198 830C190 890 170 930 124 950L96 880C122 820 130 760 122 690Z',
    WOOL.base,
    WOOL.ink,
    blurred(5, shape('M130 560C166 680 150 760 156 810Q160 870 200 880L120 990L80 860Z', WOOL.shade)),
    strokes(WOOL.shade, 10, '150 760 170 790 196 800 220 796', '196 620 186 660 170 690 150 710'),
    strokes(WOOL.ink, 1.8, '140 780 156 800 176 812 198 814', '146 846 156 866 168 876 184 884'),
  )

const sleeveRaised = () => [
  cel(
    'M126 500C180 506 186 590 194 660C202 730 220 790 200 830L130 820C136 740 132 660 134 590Z',
    WOOL.base,
    WOOL.ink,
    blurred(6, line('M134 580Q160 700 150 800', WOOL.shade, 34)),
  ),
  moved('translate(84 722) rotate(28) scale(.86)', hand()),
  cel(
    'M104 704C140 716 190 748 208 790C220 836 186 860 150 846C116 830 92 790 76 760Z',
    WOOL.base,
    WOOL.ink,
    blurred(5, line('M76 770Q130 860 206 836', WOOL.shade, 36)),
    strokes(WOOL.ink, 1.8, '116 724 140 740 156 756 166 776', '100 760 112 780 126 796 142 806'),
  ),
  moved(
    'translate(84 728) rotate(28)',
    cel(
      'M-16-27L16-31V33L-16 28Z',
      WOOL.base,
      WOOL.ink,
      times(7, (index) => line(`M-16 ${index * 8 - 23}h32`, WOOL.stitch, 1.6)),
    ),
  ),
]

const letter = () =>
  moved(
    'translate(0 668) rotate(-6)',
    blurred(5, box(-78, -40, 152, 100, '#8d767166')),
    cel(
      'M-76-48H76V48H-76Z',
      linear(-76, -48, 76, 48, '#f6dfb2, #e6c590'),
      '#8a6640',
      line('M-76-48L0 8L76-48', '#a88354'),
    ),
    dot(0, 5, 12, '#b8403f'),
    dot(0, 5, 7, '#d25d55'),
  )

export const POSES = {
  standing: () => [mirrored(sleeveBehind()), skirt(), torso()],
  letter: () => [skirt(), torso(), letter(), mirrored(sleeveRaised())],
}

export const scarf = () => {
  const check = [
    times(6, (index) => line(`M-120 ${450 + index * 38}h260`, '#f6d9b055', 7)),
    times(6, (index) => line(`M${index * 36 - 90} 420v260`, '#5c1f2d44', 10)),
  ]
  return [
    cel('M-84 490L-94 596L-34 604L-16 510Z', '#a63f4a', '#5c1f2d', check),
    cel(
      'M-56 420Q0 452 58 420C84 440 98 474 94 498Q0 566-94 498C-98 474-82 440-56 420Z',
      '#c4525a',
      '#5c1f2d',
      check,
      glow(0, 436, 90, 34, '#5c1f2d', 0.7),
      strokes('#7d2c3a', 5, '-80 456 -30 500 30 500 86 462'),
    ),
  ]
}

/** @type {(mood: import('./face.mjs').Mood) => Drawing} */
export const portrait = (mood) => [backHair(), POSES.standing(), head(), face(mood), ORNAMENTS.star]
