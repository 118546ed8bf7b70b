import {
  blurred,
  box,
  cel,
  dot,
  glow,
  line,
  mirrored,
  moved,
  rimLit,
  shape,
  strokes,
  times,
  vertical,
} from '../svg.mjs'
import { bareHead, features, hand, neck } from './face.mjs'
import { locks, shadowOnFace } from './hair.mjs'

/** @import { Drawing, Drawings } from '../svg.mjs' */
/** @import { Lock } from './hair.mjs' */

const COLOURING = { iris: '#c47a2c', irisDark: '#47210f', irisLight: '#ffdf86', lash: '#38201c', brow: '#532d1e' }
const HAIR = {
  fill: vertical(-150, 170, '#7a432b, #a4623a 0.4, #bd7c4a'),
  ink: '#4a2518',
  shade: '#6c3823',
  shine: '#ffd3a0',
}
const UNDER_HAIR = { ...HAIR, fill: vertical(-60, 170, '#552c1e, #7f482c') }
const CLOTH = { base: '#3c7d61', shade: '#285a4c', light: '#69a883', ink: '#16332d' }
const LEATHER = { base: '#a96c3e', shade: '#7f4a2b', ink: '#472717' }
const GOLD = '#f2cb6b'

/** @type {Record<string, import('./face.mjs').Mood>} */
export const MOODS = {
  calm: { lid: 0, droop: -2, cheek: 2, brow: '28 -48 46 -59 70 -60 90 -49', mouth: 'grin', blush: 0.5 },
  laugh: { lid: 'shut', brow: '28 -50 46 -62 70 -61 90 -46', mouth: 'laugh', blush: 0.8 },
  surprised: {
    lid: -5,
    droop: -1,
    cheek: -2,
    irisSize: 0.82,
    brow: '28 -60 44 -75 70 -74 90 -58',
    mouth: 'gasp',
    blush: 0.5,
  },
}

/** @type {Lock[]} */
export const FRINGE = [
  ['-100 -140 -150 -60 -150 40 -176 84', 36],
  ['100 -140 150 -60 148 40 178 76', 36],
  ['-90 -150 -160 -60 -146 70 -92 126', 44],
  ['90 -150 160 -60 146 70 94 122', 44],
  ['-70 -170 -124 -100 -126 0 -100 72', 36],
  ['70 -170 124 -100 128 0 102 64', 36],
  ['-40 -180 -80 -140 -92 -80 -104 -14', 46],
  ['-40 -180 -58 -140 -72 -90 -66 -36', 36],
  ['0 -190 70 -160 90 -90 110 -16', 52],
  ['-24 -190 30 -150 54 -100 76 -34', 50],
  ['-34 -190 0 -150 14 -90 38 -28', 48],
  ['-36 -190 -30 -140 -28 -70 -2 -12', 40],
  ['-38 -170 -46 -120 -46 -70 -32 -30', 7],
]

/** @type {(...drawing: Drawings) => string} */
const onHead = (...drawing) => moved('translate(-4 292) rotate(-5)', drawing)

const backHair = () =>
  onHead(
    shape('M-130-90C-160 20-146 110-90 146H90C146 110 160 20 130-90Z', UNDER_HAIR.fill),
    mirrored(
      locks(
        [
          ['60 0 80 60 76 120 44 166', 46],
          ['90 -60 130 40 124 120 78 168', 52],
          ['110 -90 150 0 124 110 156 146', 44],
        ],
        UNDER_HAIR,
      ),
    ),
  )

const cap = () =>
  moved(
    'translate(3 -2) rotate(-1) scale(1.02 .96)',
    cel(
      'M-134-118C-176-150-160-196-90-218Q0-244 90-218C160-196 176-150 134-118Z',
      vertical(-236, -130, `${CLOTH.light}, ${CLOTH.base} 0.5, ${CLOTH.shade}`),
      CLOTH.ink,
      strokes(CLOTH.ink, 2, '-156 -160 -90 -214 90 -214 156 -160'),
    ),
    cel(
      'M-136-128Q0-182 136-128L136-92Q0-136-136-92Z',
      CLOTH.shade,
      CLOTH.ink,
      line('M-136-104Q0-152 136-104', GOLD, 4),
    ),
    cel(
      'M-138-94Q0-144 138-94C110-68 60-78 0-78C-60-78-110-68-138-94Z',
      '#1d3430',
      '#0f1f1d',
      strokes('#8fbba8aa', 7, '-10 -106 30 -108 70 -102 104 -92'),
    ),
    moved(
      'translate(0 -174)',
      mirrored(shape('M16-8L48-13L40-3L16 0L38 2L30 10H14Z', GOLD)),
      dot(0, 0, 21, '#93692a'),
      dot(0, 0, 19, GOLD),
      cel('M-12-8H12V8H-12Z', '#fff8e4', '#93692a', line('M-12-8L0 2L12-8', '#93692a', 1.6)),
    ),
  )

const brimShadow = () => blurred(5, line('M-120-76Q0-66 124-80', '#3a1a1466', 26))

const sleeveShading = () => [
  blurred(5, line('M134 580Q150 700 146 930', CLOTH.shade, 38)),
  strokes(CLOTH.light, 9, '150 512 180 540 184 610 192 690'),
]

const armBehind = () =>
  cel(
    'M134 500C180 504 184 570 196 650C204 710 228 760 220 800C206 860 170 920 126 950L100 870C126 836 142 810 144 780L118 660Z',
    CLOTH.base,
    CLOTH.ink,
    sleeveShading(),
    strokes(CLOTH.ink, 2.2, '146 776 164 786 182 788 202 782', '144 792 158 806 170 812 188 816'),
  )

const armOnStrap = () => [
  cel(
    'M136 500C180 504 186 570 196 650C204 720 216 780 194 820L146 806C136 740 126 660 130 590Z',
    CLOTH.base,
    CLOTH.ink,
    sleeveShading(),
  ),
  moved('translate(88 668) rotate(42) scale(.9)', hand()),
  cel(
    'M108 654C146 690 196 740 208 788C214 826 180 842 152 824C120 796 92 744 70 698Z',
    CLOTH.base,
    CLOTH.ink,
    blurred(4, line('M66 706Q130 850 200 826', CLOTH.shade, 36)),
    line('M124 668L78 718', GOLD, 5),
    strokes(CLOTH.light, 8, '128 684 156 710 180 740 196 776'),
  ),
  cel('M101 647L111 657L72 701L65 689Z', '#fffaf0', '#8b8790'),
]

const button = (x = 0, y = 0) => [dot(x, y, 8, '#7d5a22'), dot(x, y, 6.5, GOLD), dot(x + 2, y - 2, 2, '#fffbe6')]

const uniform = () => [
  cel(
    'M-136 950C-160 1080-168 1200-164 1320H-12L2 1150L16 1320H168C172 1200 164 1080 138 950Z',
    '#2b5246',
    CLOTH.ink,
    line('M-170 1020Q0 1070 170 1020', '#1b3a34', 56),
    strokes('#1b3a34', 9, '2 1040 4 1080 4 1120 2 1170', '-90 1060 -94 1160 -92 1260 -88 1400'),
    strokes('#4a7d66', 7, '96 1070 102 1160 100 1260 96 1400'),
  ),
  cel(
    'M-44 464C-80 486-124 488-146 504C-142 580-142 620-140 664C-134 720-104 770-102 826C-116 890-150 950-158 1016Q-80 1044-16 1036L2 1000L20 1036Q90 1042 160 1014C152 950 118 890 104 826C106 770 134 720 140 664C142 620 142 580 146 504C124 488 80 486 44 464Z',
    CLOTH.base,
    CLOTH.ink,
    blurred(
      6,
      shape(
        'M-160 520L-116 560C-130 660-110 700-50 716Q30 728 140 694L110 760Q0 746-62 790Q-80 900-112 1040H-170Z',
        CLOTH.shade,
      ),
    ),
    glow(70, 630, 80, 70, CLOTH.light, 0.7),
    line('M2 620V1000', CLOTH.ink),
    mirrored(
      strokes(CLOTH.ink, 2, '84 700 70 760 62 810 84 910'),
      cel('M56 922L130 912L136 940L60 952Z', CLOTH.base, CLOTH.ink),
    ),
    cel('M-120 806Q0 826 120 806V840Q0 860-120 840Z', '#4c3226', '#26170f'),
    line('M-18 814h40v38h-40ZM2 833h20', GOLD, 5),
  ),
  [672, 746, 900].map((y) => button(13, y)),
  neck(),
  cel('M-44 462L0 492L44 462L56 490L0 636L-56 490Z', '#fffaf0', '#8b8790'),
  cel('M-9 510H9L20 590L0 630L-20 590Z', '#c94f45', '#712622'),
  cel('M-13 490H13L9 514H-9Z', '#dd6553', '#712622'),
  mirrored(
    cel('M35 442L0 490L28 520L54 466Z', '#fffaf0', '#8b8790'),
    cel('M52 464L92 520L70 534L88 552L0 644C30 580 50 520 52 464Z', '#4a8d6e', CLOTH.ink),
    cel('M84 480L142 495L138 509L80 494Z', CLOTH.shade, CLOTH.ink),
    dot(92, 489, 4, GOLD),
  ),
]

const envelope = (transform = '', paper = '') =>
  moved(
    transform,
    cel(
      'M-44-50H44V30H-44Z',
      paper,
      '#8d7671',
      box(18, -42, 18, 22, '#d4685c'),
      line('M-32-30H2M-32-18H-8', '#a9a0a0'),
    ),
  )

const satchel = () => [
  cel(
    'M100 484L128 492C80 640-40 820-150 950L-176 934C-70 810 50 640 100 484Z',
    LEATHER.base,
    LEATHER.ink,
    line('M114 488C64 640-56 816-163 942', '#d9a26a', 1.5),
  ),
  moved(
    'translate(-160 1030) rotate(7)',
    envelope('translate(-44 -84) rotate(-14)', '#fff6e2'),
    envelope('translate(14 -80) rotate(8)', '#dfeaf4'),
    cel('M-112-90H112L118 70Q116 98 88 98H-88Q-116 98-118 70Z', LEATHER.shade, LEATHER.ink),
    cel(
      'M-114-92H114V10Q112 40 80 42H-80Q-112 40-114 10Z',
      vertical(-92, 42, `#c4864e, ${LEATHER.base}`),
      LEATHER.ink,
      times(21, (index) => line(`M${index * 9 - 92} 31h4`, '#f0c892', 1.6)),
    ),
    mirrored(cel('M52-92H74V72L63 82L52 72Z', LEATHER.shade, LEATHER.ink), line('M49 24h28v24h-28Z', GOLD, 4)),
    line('M-22-44h44v30h-44ZM-22-44L0-27L22-44', GOLD, 3),
  ),
]

/** @type {(mood: import('./face.mjs').Mood) => Drawing} */
export const portrait = (mood) =>
  rimLit(
    '#ffe2b077',
    backHair(),
    moved('rotate(1.5 0 480)', moved('scale(-1 1)', armBehind()), uniform(), satchel(), armOnStrap()),
    onHead(bareHead(shadowOnFace(FRINGE)), locks(FRINGE, HAIR), brimShadow(), features(COLOURING, mood), cap()),
  )
