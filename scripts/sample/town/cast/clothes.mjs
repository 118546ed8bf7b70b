// What the heroines wear, from the shoulders to the cut across the thighs.

import { neck } from '../../pictures/cast/face.mjs'
import { blurred, box, cel, dot, faded, line, mirrored, shape, strokes, times } from '../../pictures/svg.mjs'

/** @import { Drawing } from '../../pictures/svg.mjs' */
/** @typedef {{ base: string, shade: string, light: string, ink: string }} Cloth */

const TORSO =
  'M-46 462C-80 486-128 492-152 514C-150 590-146 620-142 664C-138 720-112 770-112 820C-118 870-156 930-150 1010Q0 1044 154 1008C158 930 122 870 116 820C114 770 140 720 144 664C148 620 150 590 152 514C128 492 80 486 46 462Z'
const SHIRT = { base: '#fffaf0', shade: '#e0d3d6', light: '#ffffff', ink: '#8b7a85' }

/** @type {(cloth: Cloth) => Drawing} Both hands are behind the back. */
const sleeves = ({ base, shade, light, ink }) =>
  mirrored(
    cel(
      'M126 500C180 506 184 590 190 660C194 720 208 780 200 830C192 890 172 930 124 950L96 880C122 820 130 760 122 690Z',
      base,
      ink,
      blurred(5, shape('M130 560C166 680 150 760 156 810Q160 870 200 880L120 990L80 860Z', shade)),
      strokes(light, 9, '158 516 182 550 184 620 190 700'),
      strokes(ink, 1.8, '140 780 156 800 176 812 198 814', '146 846 156 866 168 876 184 884'),
    ),
  )

/** @type {(cloth: Cloth, pattern?: Drawing) => Drawing} */
const torso = ({ base, shade, light, ink }, pattern) =>
  cel(
    TORSO,
    base,
    ink,
    pattern,
    blurred(
      6,
      shape(
        'M-160 500L-112 540C-130 640-120 690-60 704Q20 716 140 684L116 744Q0 736-62 784Q-90 890-100 1050H-170Z',
        `${shade}cc`,
      ),
    ),
    strokes(light, 8, '70 560 104 580 118 630 112 680', '96 850 112 900 126 940 130 990'),
    strokes(shade, 9, '-118 806 -80 842 -40 856 4 860', '118 830 92 872 64 896 26 910'),
  )

/** @type {(cloth: Cloth) => Drawing} */
const skirt = ({ base, shade, ink }) =>
  cel(
    'M-142 960C-170 1070-192 1200-204 1320H212C198 1200 176 1070 146 960Z',
    base,
    ink,
    times(8, (index) => shape(`M${-120 + index * 36} 970L${(-120 + index * 36) * 1.5 - 9} 1320h24Z`, `${shade}99`)),
    shape('M-200 940H200V1040Q0 1080-200 1054Z', `${shade}bb`),
  )

/** @type {(cloth: Cloth) => Drawing} */
const trousers = ({ base, shade, light, ink }) =>
  cel(
    'M-140 960C-160 1080-170 1200-166 1320H-12L2 1160L16 1320H170C174 1200 166 1080 144 960Z',
    base,
    ink,
    line('M-170 1030Q0 1074 170 1030', shade, 46),
    strokes(shade, 9, '2 1050 4 1090 4 1130 2 1180', '-90 1060 -94 1160 -92 1260 -88 1400'),
    strokes(light, 7, '96 1070 102 1160 100 1260 96 1400'),
  )

/** @type {() => Drawing} */
const collar = () =>
  mirrored(
    cel('M35 440L0 492L32 526L62 470Z', SHIRT.base, SHIRT.ink, strokes(SHIRT.shade, 6, '6 494 24 508 36 516 50 498')),
  )

/** @type {(cloth: Cloth) => Drawing} An open front shows the shirt. */
const openFront = ({ base, light, ink }) => [
  cel(
    'M-44 462L0 486L44 462L58 500L40 1030H-40L-58 500Z',
    SHIRT.base,
    SHIRT.ink,
    strokes(SHIRT.shade, 12, '-40 560 -30 700 -34 860 -30 1030'),
    times(5, (row) => dot(0, 590 + row * 92, 5, '#c9b6bd')),
  ),
  mirrored(
    cel('M50 458L104 500C86 640 62 800 56 1030L38 1030C34 820 36 640 50 458Z', light, ink),
    line('M52 470C40 640 40 820 46 1024', base, 5),
  ),
]

/** Each is drawn over the sleeves. */
export const CLOTHES = {
  /** @type {(main: Cloth, below: Cloth) => Drawing} */
  cardigan: (main, below) => [
    sleeves(main),
    skirt(below),
    torso(
      main,
      times(30, (index) => line(`M${-150 + index * 10} 500V1040`, `${main.shade}55`, 2)),
    ),
    neck(),
    openFront(main),
    collar(),
    cel('M-7 512H9L18 596L1 634L-16 596Z', '#c94f45', '#712622'),
    cel('M-12 492H13L9 516H-8Z', '#dd6553', '#712622'),
  ],
  /** @type {(main: Cloth, below: Cloth) => Drawing} */
  apron: (main, below) => [
    sleeves(SHIRT),
    skirt(below),
    torso(SHIRT),
    neck(),
    collar(),
    strokes(main.shade, 13, '-66 474 -80 520 -86 560 -84 610', '66 474 80 520 86 560 84 610'),
    cel(
      'M-88 596Q0 616 88 596C92 690 112 760 128 826C160 900 182 1060 190 1230Q0 1280-186 1230C-180 1060-158 900-124 826C-108 760-92 690-88 596Z',
      main.base,
      main.ink,
      blurred(6, shape('M-100 590L-50 610C-64 760-110 900-120 1300H-200Z', `${main.shade}bb`)),
      line('M-140 826Q0 866 140 826', main.shade, 16),
      // Paint that no washing takes out.
      [
        ['#e9756a', -34, 700, 13],
        ['#f3bd59', 26, 748, 10],
        ['#6fb6a8', 62, 930, 17],
        ['#6f8fc9', -52, 980, 13],
        ['#f3bd59', -88, 1100, 10],
      ].map(([color = '', x = 0, y = 0, size = 0]) => [
        dot(+x, +y, +size, `${color}`),
        dot(+x + 15, +y + 12, +size / 3, `${color}`),
        dot(+x - 12, +y + 16, +size / 4, `${color}`),
      ]),
    ),
    cel('M-62 900Q0 916 66 900L74 1010Q0 1030-70 1010Z', main.light, main.ink, line('M0 912V1026', main.shade)),
    line('M34 906L48 850M46 908L54 862', '#8a5a44', 6),
    strokes('#e9756a', 9, '46 858 46 846 50 836 54 824'),
    strokes('#6fb6a8', 9, '53 868 53 856 58 846 62 836'),
  ],
  /** @type {(main: Cloth, below: Cloth) => Drawing} */
  blazer: (main, below) => [
    sleeves(main),
    skirt(below),
    torso(main, line('M2 700V1040', main.ink, 2)),
    neck(),
    cel('M-46 462L0 490L46 462L58 494L2 716L-56 494Z', SHIRT.base, SHIRT.ink),
    collar(),
    mirrored(cel('M0 520C22 496 48 504 44 524C46 546 22 540 0 524Z', '#e0983c', '#7d5026')),
    dot(0, 522, 8, '#c97b2c'),
    mirrored(cel('M54 466L100 512L76 532L94 552L2 722C34 640 54 560 54 466Z', main.light, main.ink)),
    [760, 840].map((y) => [dot(14, y, 8, '#7d5a22'), dot(14, y, 6.4, '#f2cb6b')]),
    cel('M-122 640L-66 650L-68 668L-122 658Z', main.light, main.ink),
    line('M-104 646L-96 612', '#e0983c', 6),
  ],
  /** @type {(main: Cloth, below: Cloth) => Drawing} */
  hoodie: (main, below) => [
    sleeves(main),
    trousers(below),
    torso(main),
    cel(
      'M-98 820Q0 842 102 820L124 944Q0 970-120 944Z',
      main.light,
      main.ink,
      strokes(main.shade, 10, '-116 940 -60 960 60 960 120 940'),
    ),
    shape('M-72 446Q0 400 72 446V520H-72Z', main.ink),
    neck(),
    cel(
      'M-62 440C-104 466-110 520-62 540Q0 574 64 540C110 520 104 466 62 440C70 490 40 512 0 514C-40 512-70 490-62 440Z',
      main.shade,
      main.ink,
      strokes(main.light, 7, '-84 500 -50 546 50 546 88 498'),
    ),
    strokes('#fffaf0', 6, '-24 528 -30 580 -26 610 -30 660', '24 528 32 570 26 600 32 640'),
    box(-34, 654, 8, 16, '#f3bd59', 3),
    box(28, 634, 8, 16, '#f3bd59', 3),
  ],
  /** @type {(main: Cloth, below: Cloth) => Drawing} */
  jacket: (main, below) => [
    sleeves(main),
    mirrored(line('M143 634Q166 646 182 640M146 656Q168 668 185 662', '#22b4cc', 7)),
    trousers(below),
    torso(main),
    neck(),
    cel(
      'M-46 462L0 486L46 462L60 500L54 1020H-54L-60 500Z',
      '#2c2a45',
      '#15142a',
      faded(0.8, line('M-34 700h24v24h20v-24h24M-34 700v-30h68v30', '#22d3ee', 7)),
    ),
    mirrored(
      cel('M50 452C84 462 104 490 100 516C80 560 66 700 62 1026L44 1024C40 820 40 640 50 452Z', main.light, main.ink),
      line('M53 500C46 660 48 840 52 1020', '#d9dce8', 4),
      cel('M36 440C70 444 96 468 96 506L62 520C62 490 52 470 34 462Z', main.shade, main.ink),
    ),
    cel('M-122 644h48v34h-48Z', '#f3bd59', '#7d5026', line('M-112 660h28', '#7d5026', 4)),
  ],
}
