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
  strokes,
  times,
  vertical,
} from '../../pictures/svg.mjs'
import { boat, CROWNS, tree } from '../map/nature.mjs'
import { INK } from '../map/oblique.mjs'
import { cord, cordAt, drawn, inked, sign, view } from './room.mjs'

/** @import { Drawing } from '../../pictures/svg.mjs' */

export function riverside() {
  const random = seeded(6)
  return [
    view(0, 0, 1920, 560),
    glow(1500, 160, 500, 320, '#fff6c4', 0.8),
    times(22, (index) =>
      tree(index * 92 + 10, 566 + (index % 3) * 6, 40 + (index % 4) * 6, index % 4 === 2 ? CROWNS.blossom : undefined),
    ),
    box(0, 560, 1920, 270, vertical(560, 830, '#a9e0e0, #5aa9c6 0.5, #4a8fbc')),
    line('M0 560H1920', INK, 3),
    times(120, () => {
      const [x, y, reach] = [random(0, 1900), random(570, 820), random(20, 90)]
      return faded(
        random(0.3, 0.9),
        strokes('#e4fbf6', 4, `${x} ${y} ${x + reach / 3} ${y - 4} ${x + reach * 0.7} ${y - 4} ${x + reach} ${y}`),
      )
    }),
    moved('translate(1330 660) scale(2.6)', boat(0, 0, '#d84a4a', '#ffe2a0')),
    shape('M0 820H1920V1080H0Z', vertical(820, 1080, '#f6dfb4, #d9b48c')),
    line('M0 820H1920', INK, 4),
    times(15, (index) => line(`M${960 + (index - 7) * 150} 824L${960 + (index - 7) * 300} 1080`, `${INK}33`, 3)),
    [880, 970].map((y) => line(`M0 ${y}H1920`, `${INK}33`, 3)),
    times(17, (index) => inked(index * 120 + 4, 700, 14, 126, '#d8483f', 3)),
    [704, 760].map((y) => inked(-10, y, 1940, 13, '#e0605e', 4)),
    [
      [170, 1],
      [1760, 1],
    ].map(([x = 0]) => [
      inked(x - 7, 420, 14, 420, '#3f5f6a'),
      inked(x - 22, 830, 44, 16, '#3f5f6a'),
      glow(x, 390, 110, 100, '#fff0a8', 0.7),
      dot(x, 390, 32, INK),
      dot(x, 390, 28, '#fff6d0'),
    ]),
    tree(60, 880, 170, CROWNS.blossom),
    tree(1890, 890, 190, CROWNS.blossom),
    times(60, () => oval(random(0, 1920), random(80, 1060), 7, 4, '#ffc4d0')),
  ]
}

/** @type {(x: number, y: number, width: number, height: number, fill: string) => Drawing} */
const shopGlass = (x, y, width, height, fill) => [
  inked(x, y, width, height, fill, 4),
  faded(
    0.35,
    [0.2, 0.55].map((start) =>
      shape(
        `M${x + width * (start + 0.1)} ${y + 3}h${width * 0.16}l${-width * 0.2} ${height - 6}h${-width * 0.16}Z`,
        '#ffffff',
      ),
    ),
  ),
]

/** @type {(x: number, width: number, wall: string, cloth: string, name: string, goods: string[]) => Drawing} */
const shopFront = (x, width, wall, cloth, name, goods) => [
  inked(x, 150, width, 690, wall, 2, 4),
  inked(x - 6, 142, width + 12, 26, '#fff1d6', 2, 4),
  times(3, (index) => {
    const [left, wide] = [x + 36 + (index * (width - 60)) / 3, (width - 130) / 3]
    return [
      shopGlass(left, 206, wide, 124, vertical(206, 330, '#5f9fbf, #c4e8ea')),
      line(`M${left + wide / 2} 206v124M${left} 252h${wide}`, '#fff8ea', 7),
      inked(left - 8, 330, wide + 16, 16, '#fff8ea', 2),
    ]
  }),
  inked(x + 30, 380, width - 60, 66, '#5b3540', 6),
  sign(x + width / 2, 428, 42, '#ffe9b8', name),
  shopGlass(x + 26, 560, width - 190, 200, vertical(560, 760, '#e9b679, #ffe6a6 0.6')),
  inked(x + 30, 660, width - 198, 10, '#a9683f', 1, 2),
  inked(x + 30, 744, width - 198, 12, '#a9683f', 1, 2),
  [660, 744].map((shelf, row) =>
    times(5, (index) => {
      const [middle, size] = [x + 64 + (index * (width - 250)) / 5, 20 + row * 4]
      return [
        dot(middle, shelf - size, size, INK),
        dot(middle, shelf - size, size - 3, goods[(index + row) % goods.length] ?? ''),
        oval(middle - size * 0.3, shelf - size * 1.35, size * 0.28, size * 0.18, '#ffffffaa'),
      ]
    }),
  ),
  inked(x + width - 144, 540, 112, 300, '#a9542f', 4),
  shopGlass(x + width - 126, 560, 76, 120, '#c9eeee'),
  inked(x + width - 126, 706, 76, 106, '#8f4526', 3, 2),
  dot(x + width - 40, 712, 7, '#f3bd59'),
  times(Math.round(width / 46), (index) => {
    const stripe = width / Math.round(width / 46)
    const left = x + index * stripe
    return drawn(`M${left} 462h${stripe}v74q${-stripe / 2} 34 ${-stripe} 0Z`, index % 2 ? '#fff6e4' : cloth)
  }),
  faded(0.22, shape(`M${x + 4} 556H${x + width - 4}V584H${x + 4}Z`, '#2f2c55')),
]

export const market = () => [
  view(0, 0, 1920, 400),
  shopFront(-60, 520, '#f4c77b', '#d84a4a', '青果铺', ['#d84a4a', '#f3bd59', '#8cc56a']),
  shopFront(460, 496, '#8fc1b0', '#e0983c', '铜铃印刷', ['#fff6e4', '#a9b6dc', '#f2a6b8']),
  shopFront(956, 496, '#e5a6b4', '#3f8f8a', '旧物与新意', ['#f3bd59', '#5573b0', '#d9705a']),
  shopFront(1452, 526, '#a9b6dc', '#c8473f', '街角包子', ['#fffaf0', '#ffe9cf', '#fff3dc']),
  shape('M0 838H1920V1080H0Z', vertical(838, 1080, '#e9d3b0, #b9987e')),
  line('M0 838H1920', INK, 4),
  times(17, (index) => line(`M${960 + (index - 8) * 130} 840L${960 + (index - 8) * 300} 1080`, `${INK}33`, 3)),
  [880, 940, 1020].map((y) => line(`M0 ${y}H1920`, `${INK}33`, 3)),
  cord(90),
  times(13, (index) => {
    const x = 70 + index * 148
    const y = cordAt(x, 90)
    return [
      glow(x, y + 34, 80, 70, '#ffd98a', 0.6),
      drawn(`M${x - 25} ${y + 34}Q${x} ${y - 4} ${x + 25} ${y + 34}Q${x} ${y + 72} ${x - 25} ${y + 34}Z`, '#e0544c'),
      box(x - 8, y + 12, 16, 5, '#f3bd59'),
    ]
  }),
  blurred(3, faded(0.3, box(0, 842, 1920, 20, '#2f2c55'))),
]
