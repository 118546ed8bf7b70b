import {
  blurred,
  box,
  dot,
  faded,
  glow,
  line,
  moved,
  oval,
  seeded,
  shape,
  times,
  vertical,
  within,
} from '../../pictures/svg.mjs'
import { CROWNS, tree } from '../map/nature.mjs'
import { INK } from '../map/oblique.mjs'
import {
  bookcase,
  bunting,
  drawn,
  FLOOR,
  inked,
  monitor,
  pane,
  pendant,
  plant,
  room,
  sign,
  sunPatch,
  table,
} from './room.mjs'

/** @import { Drawing } from '../../pictures/svg.mjs' */

const rug = (fill = '', rim = '', y = 960) => [
  oval(960, y, 620, 86, INK),
  oval(960, y, 616, 82, rim),
  oval(960, y, 560, 68, fill),
]

export const archive = () => [
  room(['#e9c493', '#f7dfb2'], ['#b97a52', '#83503f']),
  pane(790, 130, 340, 520, 3, 4, '#8f5a40'),
  sunPatch(780, 360),
  bookcase(-30, 60, 330, 730, 7),
  bookcase(330, 60, 380, 730, 7),
  bookcase(1210, 60, 380, 730, 7),
  bookcase(1620, 60, 330, 730, 7),
  // The ladder reaches the shelf that nobody has sorted yet.
  line('M1350 800L1440 90M1440 800L1510 90', INK, 20),
  line('M1350 800L1440 90M1440 800L1510 90', '#e0a766', 13),
  times(9, (rung) =>
    line(`M${1362 + rung * 9.4} ${730 - rung * 74}L${1446 + rung * 7} ${730 - rung * 74}`, '#8f5a40', 9),
  ),
  rug('#9f3f48', '#f0c47a'),
  table(90, 860, 480, 170),
  table(1370, 860, 480, 170),
  [260, 1600].map((x) => [
    glow(x, 800, 170, 110, '#fff0a8', 0.8),
    line(`M${x} 846V780`, '#b98a3c', 9),
    inked(x - 30, 838, 60, 10, '#b98a3c', 4),
    drawn(`M${x - 62} 788Q${x - 48} 744 ${x} 744T${x + 62} 788Z`, '#3f8f6a'),
  ]),
  [
    [380, '#c8473f'],
    [1430, '#5573b0'],
    [1700, '#4d8f8d'],
  ].map(([x = 0, color = '']) => [inked(+x, 828, 96, 20, `${color}`, 2), inked(+x + 8, 808, 84, 20, '#f3bd59', 2)]),
]

/** @type {(x: number, width: number, name: string, model: Drawing) => Drawing} */
const exhibit = (x, width, name, model) => [
  faded(0.25, oval(x, 872, width * 0.62, 18, '#2f2c55')),
  inked(x - width / 2, 700, width, 170, '#fffaf0', 4),
  inked(x - width / 2 - 12, 688, width + 24, 22, '#d8483f', 4),
  inked(x - 54, 764, 108, 38, '#3b2a44', 3),
  sign(x, 792, 24, '#ffe9b8', name),
  model,
]

export const arcade = () => [
  room(['#bfe3ea', '#eaf6ee'], ['#e6d3b4', '#b9987e']),
  times(9, (index) => line(`M${index * 240} 0Q960 -${60 - index} ${960 + (index - 4) * 210} 400`, '#ffffff88', 8)),
  times(8, (index) => pane(40 + index * 240, 250, 160, 380, 2, 4, '#f7f0e2')),
  bunting(40, ['#d8483f', '#f3bd59', '#4d8f8d', '#fff6e4']),
  exhibit(
    250,
    270,
    '火箭',
    moved(
      'translate(250 690) scale(2.6)',
      drawn('M-26 0L-12-28H12L26 0L10-6H-10Z', '#d84a4a', 1.4),
      drawn('M-13-4V-66Q-10-96 0-112Q10-96 13-66V-4Z', '#fff8ea', 1.4),
      drawn('M-11-76Q-8-98 0-112Q8-98 11-76Z', '#d84a4a', 1.4),
      dot(0, -56, 6.5, INK),
      dot(0, -56, 5, '#8fd0dc'),
    ),
  ),
  exhibit(
    640,
    230,
    '帆船',
    moved(
      'translate(640 690)',
      drawn('M-96-46H104Q84 0 50-2H-50Q-84-6-96-46Z', '#a9683f'),
      line('M0-46V-240', INK, 7),
      drawn('M10-232Q104-140 84-62H10Z', '#fff6e4'),
      drawn('M-10-210L-74-62H-10Z', '#f2a6b8'),
    ),
  ),
  exhibit(
    1290,
    230,
    '机器人',
    moved(
      'translate(1290 690) scale(3.2)',
      box(-9, -10, 7, 11, '#5f7fb0'),
      box(2, -10, 7, 11, '#5f7fb0'),
      line('M-13-28L-22-42M13-28L21-18', INK, 5),
      inked(-13, -34, 26, 25, '#f3bd59', 2, 1.4),
      inked(-10, -52, 20, 17, '#f7d98c', 2, 1.4),
      dot(-4, -44, 2.4, INK),
      dot(4, -44, 2.4, INK),
    ),
  ),
  exhibit(
    1680,
    290,
    '列车',
    moved(
      'translate(1680 690)',
      ['#d84a4a', '#f3bd59', '#5573b0'].map((color, index) => [
        inked(index * 92 - 136, -74, 84, 58, color, 8),
        inked(index * 92 - 124, -62, 26, 22, '#c9eeee', 2, 2),
        inked(index * 92 - 88, -62, 26, 22, '#c9eeee', 2, 2),
        dot(index * 92 - 118, -12, 13, INK),
        dot(index * 92 - 70, -12, 13, INK),
      ]),
      inked(-122, -104, 16, 30, INK),
    ),
  ),
]

/** @type {(x: number, y: number, size: number, painting: Drawing) => Drawing} */
const easel = (x, y, size, painting) =>
  moved(
    `translate(${x} ${y}) scale(${size})`,
    faded(0.25, oval(0, 4, 120, 14, '#2f2c55')),
    line('M-86 4L0-420L86 4M0-400V-30', INK, 20),
    line('M-86 4L0-420L86 4M0-400V-30', '#c98a58', 13),
    inked(-122, -360, 244, 214, '#fffaf0', 2),
    painting,
    inked(-132, -146, 264, 14, '#a9683f', 2),
  )

export const atelier = () => [
  room(['#f3e3cc', '#fff3df'], ['#d9b48c', '#a97c64']),
  pane(300, 60, 1320, 420, 8, 3),
  sunPatch(380, 1160),
  table(60, 700, 340, 130),
  moved(
    'translate(210 690)',
    drawn('M-58 0Q-64-34-22-40Q-50-80-40-128Q-30-176 10-172Q54-166 46-110Q44-70 20-42Q60-34 62 0Z', '#fffdf8'),
    line('M-28-112Q-16-118-6-110M24-114Q32-118 40-112M10-104L18-84L8-82M4-66Q12-62 22-66', INK, 3),
  ),
  inked(310, 636, 44, 52, '#4d8f8d'),
  line('M320 636L308 560M334 636L336 548M344 636L362 566', '#a9683f', 7),
  dot(308, 556, 10, '#d84a4a'),
  dot(336, 544, 10, '#f3bd59'),
  dot(362, 562, 10, '#5573b0'),
  easel(560, 900, 1, [
    box(-112, -350, 224, 194, vertical(-350, -156, '#7ec8e8, #fff0cf')),
    shape('M-112-210Q-40-270 20-220T112-230V-156H-112Z', '#6ba45d'),
    dot(56, -306, 20, '#fffbe0'),
  ]),
  easel(1420, 910, 1.06, [
    box(-112, -350, 224, 194, '#ffe2c4'),
    drawn('M-20-176Q-60-260 0-300Q60-260 20-176Z', '#e9756a'),
    dot(-40, -280, 17, '#f3bd59'),
    dot(52, -262, 13, '#6fb6a8'),
  ]),
  [
    [1640, 560, '#e9756a'],
    [1760, 610, '#6f8fc9'],
  ].map(([x = 0, y = 0, color = '']) => [
    inked(+x, +y, 150, 206, '#fffaf0'),
    shape(`M${+x + 14} ${+y + 180}l50-90l36 44l36-60v106Z`, `${color}`),
  ]),
  times(24, (index) =>
    dot(
      420 + ((index * 331) % 1100),
      930 + ((index * 57) % 130),
      4 + (index % 4) * 3,
      ['#e9756a', '#f3bd59', '#6fb6a8', '#6f8fc9'][index % 4] ?? '',
    ),
  ),
  plant(1850, 860, 150, '#6f8fc9'),
]

export const coffee = () => [
  room(['#8a5240', '#c98a58'], ['#a9683f', '#6d4038']),
  box(0, 430, 1920, 334, vertical(430, 764, '#f3dcb2, #e9c996')),
  line('M0 430H1920', INK, 4),
  pane(120, 150, 620, 440, 3, 2, '#6d4038'),
  within(
    'M120 150h620v440h-620Z',
    [220, 400, 620].map((x) => tree(x, 590, 74, CROWNS.chestnut)),
  ),
  line('M330 140V600M536 140V600M110 370H750', '#6d4038', 10),
  sunPatch(150, 560),
  inked(1080, 100, 500, 250, '#33473f', 4, 4),
  line('M1076 96H1584V354H1076Z', '#e0a766', 14),
  sign(1330, 160, 46, '#fff6dc', '栗窗'),
  sign(1330, 216, 30, '#ffd9a0', '栗子拿铁 · 28'),
  sign(1330, 260, 30, '#d3ecd0', '今日蛋糕 · 22'),
  sign(1330, 306, 26, '#f2b8b8', '灵感续杯 · 免费'),
  inked(980, 560, 1000, 260, '#a9542f', 4),
  inked(960, 536, 1030, 36, '#f0c890', 8),
  times(12, (index) => line(`M${1040 + index * 80} 580V812`, '#7d3b28', 4)),
  // The machine that hisses whenever a talk becomes serious.
  inked(1620, 400, 210, 136, '#d84a4a', 14),
  inked(1644, 424, 162, 46, '#fff3dc', 6),
  [1670, 1720, 1770].map((x) => dot(x, 447, 12, '#4d8f8d')),
  inked(1700, 496, 50, 40, '#fffaf0', 6),
  times(6, (index) => inked(1090 + index * 74, 498, 48, 38, ['#fffaf0', '#ffd9a0', '#bfe0d8'][index % 3] ?? '', 8)),
  [860, 1750].map((x) => pendant(x, 96, '#3f6b62')),
  table(120, 880, 380, 150, '#f0c890'),
  inked(250, 832, 58, 40, '#fffaf0', 8),
  line('M308 842q20 8 0 20', INK, 4),
  blurred(3, line('M272 818q-12-22 4-38t0-34M290 818q-12-22 4-38', '#ffffffaa', 6)),
  drawn('M360 866l14-32h60l14 32Z', '#f6d9a0'),
  dot(404, 828, 10, '#d84a4a'),
]

export const company = () => [
  room(['#dcecf4', '#f7fbfa'], ['#dfe6ea', '#a9b6c4']),
  pane(80, 80, 1060, 650, 5, 2, '#ffffff'),
  // The founder's car waits in front of the glass.
  moved(
    'translate(600 696) scale(5.2)',
    shape('M-33 1Q-35-7-29-9Q-16-19-2-19Q8-19 17-10Q33-8 33 1Z', '#a9dcf2'),
    line('M-33 1Q-35-7-29-9Q-16-19-2-19Q8-19 17-10Q33-8 33 1Z', INK, 0.7),
    shape('M-17-10Q-9-16-2-16V-10ZM1-16Q9-16 14-10H1Z', '#3f5f88'),
    [-19, 19].map((x) => [dot(x, 0, 5.6, INK), dot(x, 0, 2.6, '#fff')]),
  ),
  [292, 504, 716, 928].map((x) => line(`M${x} 80V730`, '#ffffff', 10)),
  sunPatch(140, 900),
  sign(1530, 300, 92, '#2d5f8b', 'WISTRAL'),
  sign(1530, 362, 40, '#d8483f', '岚渡科技'),
  inked(1260, 600, 580, 230, '#ffffff', 10),
  inked(1240, 574, 620, 36, '#8fcfdf', 10),
  line('M1290 660H1810M1290 710H1810', '#c9dde8', 6),
  monitor(1480, 440, 180, 110),
  plant(1210, 850, 170, '#2d5f8b'),
  plant(60, 880, 190, '#2d5f8b'),
  [330, 760].map((x) => [
    faded(0.25, oval(x + 140, 960, 190, 16, '#2f2c55')),
    inked(x, 866, 280, 80, '#5f8fb8', 18),
    inked(x + 8, 826, 264, 56, '#7fabd0', 18),
  ]),
]

/** @type {(x: number) => Drawing} */
const desk = (x) => [
  table(x, 760, 420, 160, '#e0a766'),
  monitor(x + 60, 596, 190, 122, '#2c2a5f'),
  times(5, (row) =>
    line(`M${x + 84} ${626 + row * 16}h${40 + ((row * 53) % 90)}`, ['#8ff2ff', '#ffd98a', '#f2a6b8'][row % 3] ?? '', 5),
  ),
  inked(x + 290, 704, 46, 42, '#d84a4a', 6),
  inked(x + 350, 726, 50, 20, '#fffaf0', 2),
]

export const studio = () => [
  room(['#f5d7a8', '#ffedc9'], ['#c98a58', '#8f5a40']),
  shape('M0 0H620L0 380ZM1920 0H1300L1920 380Z', '#d9a878'),
  line('M620 0L0 380M1300 0L1920 380', INK, 5),
  pane(790, 90, 340, 260, 2, 2),
  sunPatch(780, 360),
  // Eight days on the wall, most of them full already.
  inked(640, 410, 640, 300, '#fffdf6', 6, 5),
  sign(960, 456, 34, '#d8483f', '试玩会倒计时'),
  times(8, (day) => {
    const [x, y] = [672 + (day % 4) * 148, 476 + Math.floor(day / 4) * 112]
    return [
      inked(x, y, 132, 98, '#fff3dc', 3, 2),
      sign(x + 22, y + 30, 24, INK, `${day + 1}`),
      box(x + 40, y + 16, 70, 30, ['#f3bd59', '#8fc1b0', '#f2a6b8', '#a9b6dc'][day % 4] ?? '', 2),
      day % 3 !== 1 && box(x + 14, y + 54, 64, 28, ['#a9b6dc', '#f3bd59', '#8fc1b0'][day % 3] ?? '', 2),
    ]
  }),
  desk(110),
  desk(1390),
  [330, 1590].map((x) => pendant(x, 250, '#4d8f8d', 250)),
  rug('#4d8f8d', '#f6d9a0', 980),
  plant(1860, 870, 150),
  bookcase(-30, 500, 130, 290, 3),
]

export const playtest = () => {
  const random = seeded(31)
  return [
    room(['#3b2f66', '#8b4f7d'], ['#a9607c', '#4f3560'], '#2a1f4a55'),
    [220, 640, 1280, 1700].map((x, index) =>
      faded(
        0.35,
        blurred(
          10,
          shape(
            `M${x} -10L${x + (index < 2 ? 260 : -520)} 800H${x + (index < 2 ? 520 : -260)}Z`,
            vertical(0, 800, '#fff0a8, #fff0a800'),
          ),
        ),
      ),
    ),
    inked(470, 130, 980, 220, '#d8483f', 8, 6),
    line('M492 152H1428V328H492Z', '#ffe2a0', 5),
    sign(960, 242, 84, '#fff6dc', '小镇试玩会'),
    sign(960, 302, 36, '#ffe2a0', 'WISTRAL PLAYTEST DAY'),
    bunting(20, ['#f3bd59', '#6fb6a8', '#fff6e4', '#f2a6b8']),
    [90, 430, 1170, 1510].map((x, index) => [
      table(x, 740, 310, 150, ['#f3bd59', '#6fb6a8', '#f2a6b8', '#8fcfdf'][index]),
      monitor(x + 50, 556, 210, 138, ['#2f6a99', '#9f3f48', '#3f7360', '#5a3a6a'][index]),
      dot(x + 155, 622, 28, '#ffe39c'),
      shape(`M${x + 64} 680l50-54l36 30l40-46l56 70Z`, '#ffffff55'),
    ]),
    times(90, () => {
      const [x, y] = [random(0, 1920), random(0, 760)]
      return moved(
        `translate(${x} ${y}) rotate(${random(0, 180)})`,
        box(0, 0, 15, 7, ['#f3bd59', '#6fb6a8', '#f2a6b8', '#fff6e4'][Math.floor(random(0, 4))] ?? '', 1),
      )
    }),
    glow(960, FLOOR + 130, 900, 130, '#ffd9a0', 0.5),
  ]
}
