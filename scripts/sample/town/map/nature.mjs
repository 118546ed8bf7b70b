// Ground, water and green of the town.
import {
  blurred,
  dot,
  faded,
  line,
  moved,
  oval,
  seeded,
  shape,
  strokes,
  times,
  vertical,
  within,
} from '../../pictures/svg.mjs'
import { INK } from './oblique.mjs'

/** @import { Drawing, Point } from '../../pictures/svg.mjs' */

/** @type {(points: Point[]) => string} A curve through all of them. */
export function smooth(points) {
  const text = (/** @type {Point} */ [x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`
  const at = (index = 0) => points[Math.min(points.length - 1, Math.max(0, index))] ?? [0, 0]
  const pieces = points.slice(1).map((to, index) => {
    const [before, from, after] = [at(index - 1), at(index), at(index + 2)]
    const control = (/** @type {Point} */ [x, y], /** @type {Point} */ a, /** @type {Point} */ b) =>
      text([x + (b[0] - a[0]) / 6, y + (b[1] - a[1]) / 6])
    return `C${control(from, before, to)} ${control(to, after, from)} ${text(to)}`
  })
  return `M${text(at(0))}${pieces.join('')}`
}

/** @type {Point[]} */
export const SHORE_CORNERS = [
  [-40, 424],
  [50, 434],
  [140, 462],
  [250, 504],
  [370, 532],
  [490, 562],
  [580, 600],
  [660, 640],
  [752, 674],
  [832, 708],
  [884, 752],
  [908, 802],
  [968, 842],
  [1090, 858],
  [1260, 850],
  [1410, 866],
  [1540, 902],
  [1660, 980],
  [450, 980],
  [520, 934],
  [630, 902],
  [728, 884],
  [792, 850],
  [784, 802],
  [734, 756],
  [660, 718],
  [586, 686],
  [448, 634],
  [370, 608],
  [290, 584],
  [190, 570],
  [90, 566],
  [-40, 556],
]

const SHORE = smooth(SHORE_CORNERS)

const LEAVES = [
  ['#5f9a58', '#8cc56a', '#c3e38a'],
  ['#4f8c5c', '#78b56c', '#add88b'],
  ['#7aa64e', '#a9cc62', '#d8e88c'],
]
const BLOSSOM = ['#d9799a', '#f2a6b8', '#ffd5d8']
const CHESTNUT = ['#b3673a', '#dd9448', '#f6c46c']

export const CROWNS = { blossom: BLOSSOM, chestnut: CHESTNUT }

/** @type {(x: number, y: number, size: number, colors?: string[]) => Drawing} Stands on its trunk's foot. */
export function tree(x, y, size, colors = LEAVES[Math.round(x * 7 + y) % LEAVES.length]) {
  const [dark = '', middle = '', light = ''] = colors ?? []
  const top = y - size * 1.25
  return [
    faded(0.3, oval(x - size * 0.55, y - size * 0.05, size * 0.95, size * 0.4, '#2f2c55')),
    line(`M${x} ${y}V${top}`, '#7a5244', size * 0.18),
    dot(x, top, size * 0.8, INK),
    dot(x - size * 0.5, top + size * 0.34, size * 0.5, INK),
    dot(x + size * 0.48, top + size * 0.36, size * 0.5, INK),
    dot(x, top, size * 0.8 - 1.1, dark),
    dot(x - size * 0.5, top + size * 0.34, size * 0.5 - 1.1, dark),
    dot(x + size * 0.48, top + size * 0.36, size * 0.5 - 1.1, dark),
    dot(x + size * 0.13, top - size * 0.08, size * 0.58, middle),
    dot(x + size * 0.46, top + size * 0.26, size * 0.32, middle),
    dot(x + size * 0.27, top - size * 0.28, size * 0.26, light),
  ]
}

/** @type {(x: number, y: number, size: number) => Drawing} */
export const fir = (x, y, size) => [
  faded(0.3, oval(x - size * 0.5, y, size * 0.8, size * 0.28, '#2f2c55')),
  times(3, (tier) => {
    const [half, foot] = [size * (0.72 - tier * 0.17), y - size * (0.15 + tier * 0.52)]
    return [
      shape(
        `M${x - half} ${foot}Q${x} ${foot + size * 0.2} ${x + half} ${foot}L${x} ${foot - size * 0.95}Z`,
        '#3f7360',
      ),
      shape(`M${x} ${foot + size * 0.08}L${x + half} ${foot}L${x} ${foot - size * 0.95}Z`, '#6da777'),
      line(`M${x - half} ${foot}Q${x} ${foot + size * 0.2} ${x + half} ${foot}L${x} ${foot - size * 0.95}Z`, INK, 1),
    ]
  }),
]

/** @type {(x: number, y: number, width: number, height: number) => Drawing} */
export const bush = (x, y, width, height) => [
  oval(x, y, width, height, INK),
  oval(x, y, width - 1, height - 1, '#6ba45d'),
  oval(x + width * 0.2, y - height * 0.25, width * 0.6, height * 0.5, '#a5cf72'),
]

export const meadow = () => {
  const random = seeded(21)
  return [
    shape('M0 0H1672V941H0Z', vertical(0, 941, '#b9d386, #cfdd97 0.45, #a9cb80')),
    blurred(
      14,
      times(70, () =>
        faded(
          random(0.15, 0.45),
          oval(
            random(0, 1672),
            random(0, 941),
            random(30, 130),
            random(12, 46),
            random(0, 1) < 0.5 ? '#8fbb6c' : '#e8e6a4',
          ),
        ),
      ),
    ),
    times(900, () => {
      const [x, y] = [random(0, 1672), random(0, 941)]
      return line(`M${x.toFixed()} ${y.toFixed()}l2-4l2 4`, '#7fa65c88', 1)
    }),
  ]
}

export const river = () => {
  const random = seeded(5)
  return [
    line(SHORE, '#7d6a5c', 15),
    line(SHORE, '#f1e2bd', 11),
    shape(SHORE, vertical(430, 941, '#79c4cf, #5aa9c6 0.5, #4a8fbc')),
    within(
      SHORE,
      blurred(4, moved('translate(0 4)', line(SHORE, '#2f6a99aa', 15))),
      times(150, () => {
        const [x, y, reach] = [random(0, 1640), random(430, 940), random(8, 30)]
        return faded(
          random(0.25, 0.8),
          strokes(
            '#c9f0ee',
            2,
            `${x} ${y} ${x + reach / 3} ${y - 2} ${x + reach * 0.7} ${y + reach * 0.3 + 2} ${x + reach} ${y + reach * 0.3}`,
          ),
        )
      }),
    ),
    line(SHORE, INK, 1.2),
  ]
}

/** @type {(x: number, y: number, hull: string, sail?: string) => Drawing} */
export const boat = (x, y, hull, sail) => [
  faded(0.35, oval(x, y + 6, 21, 4, '#173d66')),
  shape(
    `M${x - 20} ${y - 4}H${x + 22}Q${x + 15} ${y + 7} ${x + 6} ${y + 7}H${x - 10}Q${x - 17} ${y + 6} ${x - 20} ${y - 4}Z`,
    hull,
  ),
  line(
    `M${x - 20} ${y - 4}H${x + 22}Q${x + 15} ${y + 7} ${x + 6} ${y + 7}H${x - 10}Q${x - 17} ${y + 6} ${x - 20} ${y - 4}Z`,
    INK,
    1.2,
  ),
  sail && [
    line(`M${x} ${y - 4}V${y - 42}`, INK, 1.6),
    shape(`M${x + 2} ${y - 41}Q${x + 24} ${y - 22} ${x + 19} ${y - 8}H${x + 2}Z`, sail),
    shape(`M${x - 2} ${y - 36}L${x - 14} ${y - 8}H${x - 2}Z`, '#fff6e4'),
    line(
      `M${x + 2} ${y - 41}Q${x + 24} ${y - 22} ${x + 19} ${y - 8}H${x + 2}ZM${x - 2} ${y - 36}L${x - 14} ${y - 8}H${x - 2}Z`,
      INK,
      1,
    ),
  ],
]

/** @type {(point: Point, corners: Point[]) => boolean} */
export const isInside = ([x, y], corners) =>
  corners.reduce((inside, [ax, ay], index) => {
    const [bx, by] = corners[(index || corners.length) - 1] ?? [0, 0]
    return ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax ? !inside : inside
  }, false)

/** @type {(path: string) => Point[]} Its corners, with control points of curves among them. */
export const cornersOf = (path) => {
  const numbers = (path.match(/-?[\d.]+/g) ?? []).map(Number)
  return times(numbers.length / 2, (index) => [numbers[2 * index] ?? 0, numbers[2 * index + 1] ?? 0])
}
