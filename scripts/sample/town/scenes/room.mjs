// Walls, windows and furniture that the rooms of the town share.
import {
  blurred,
  box,
  dot,
  faded,
  glow,
  line,
  moved,
  oval,
  polygon,
  seeded,
  shape,
  times,
  vertical,
  within,
} from '../../pictures/svg.mjs'
import { INK } from '../map/oblique.mjs'

/** @import { Drawing } from '../../pictures/svg.mjs' */

export const STAGE = { x: 0, y: 0, width: 1920, height: 1080 }
export const FLOOR = 790

/** @type {(x: number, y: number, width: number, height: number, fill: string, radius?: number, pen?: number) => Drawing} */
export const inked = (x, y, width, height, fill, radius = 3, pen = 3) => [
  box(x - pen / 2, y - pen / 2, width + pen, height + pen, INK, radius + pen / 2),
  box(x + pen / 2, y + pen / 2, width - pen, height - pen, fill, radius),
]

/** @type {(d: string, fill: string, pen?: number) => Drawing} */
export const drawn = (d, fill, pen = 3) => [shape(d, fill), line(d, INK, pen)]

/** @type {(wall: [string, string], floor: [string, string], seam?: string) => Drawing} */
export const room = ([top, bottom], [far, near], seam = `${INK}33`) => [
  box(0, 0, 1920, FLOOR, vertical(0, FLOOR, `${top}, ${bottom}`)),
  box(0, FLOOR, 1920, 290, vertical(FLOOR, 1080, `${far}, ${near}`)),
  times(23, (index) => line(`M${960 + (index - 11) * 110} ${FLOOR}L${960 + (index - 11) * 260} 1080`, seam, 2)),
  [824, 876, 960].map((y) => line(`M0 ${y}H1920`, seam, 2)),
  box(0, FLOOR - 26, 1920, 26, '#fff3dc'),
  line(`M0 ${FLOOR - 26}H1920M0 ${FLOOR}H1920`, INK, 3),
]

/** @type {(x: number, y: number, width: number, height: number) => Drawing} Clouds and roofs of the town. */
export function view(x, y, width, height) {
  const random = seeded(Math.abs(x) + width)
  return [
    box(x, y, width, height, vertical(y, y + height, '#7ec8e8, #c9ecf2 0.6, #fff0cf')),
    times(4, () => {
      const [cloudX, cloudY, size] = [x + random(0, width), y + random(0.08, 0.4) * height, random(24, 60)]
      return [
        dot(cloudX, cloudY, size * 0.6, '#fffdf6'),
        oval(cloudX - size * 0.7, cloudY + size * 0.2, size * 0.7, size * 0.4, '#fffdf6'),
        oval(cloudX + size * 0.8, cloudY + size * 0.2, size * 0.8, size * 0.36, '#fffdf6'),
      ]
    }),
    times(Math.ceil(width / 70) + 1, (index) => {
      const [roofX, roofY] = [x + index * 70 - 20, y + height - 60 - random(0, height * 0.16)]
      return [
        drawn(
          `M${roofX} ${roofY + 34}V${y + height + 9}H${roofX + 62}V${roofY + 34}Z`,
          ['#fff1d6', '#f8dcb4', '#f3e6d8'][index % 3] ?? '',
          2,
        ),
        drawn(
          `M${roofX - 8} ${roofY + 36}L${roofX + 31} ${roofY}L${roofX + 70} ${roofY + 36}Z`,
          ['#d9705a', '#7f9fb0', '#e39a5b', '#8aa36c'][index % 4] ?? '',
          2,
        ),
        dot(roofX + 66, y + height - 6, 24, '#6ba45d'),
      ]
    }),
  ]
}

/** @type {(x: number, y: number, width: number, height: number, columns?: number, rows?: number, frame?: string) => Drawing} */
export const pane = (x, y, width, height, columns = 2, rows = 2, frame = '#fff8ea') => {
  const glass = `M${x} ${y}h${width}v${height}h${-width}Z`
  return [
    inked(x - 14, y - 14, width + 28, height + 28, frame, 4),
    within(
      glass,
      view(x, y, width, height),
      faded(
        0.28,
        shape(
          polygon([
            [x, y + height * 0.7],
            [x + width * 0.7, y],
            [x + width, y],
            [x, y + height],
          ]),
          '#ffffff',
        ),
      ),
    ),
    line(glass, INK, 3),
    times(columns - 1, (index) => line(`M${x + (width * (index + 1)) / columns} ${y}v${height}`, frame, 9)),
    times(rows - 1, (index) => line(`M${x} ${y + (height * (index + 1)) / rows}h${width}`, frame, 9)),
  ]
}

/** @type {(x: number, width: number) => Drawing} Sunlight from a window on the floor. */
export const sunPatch = (x, width) =>
  faded(0.5, blurred(5, shape(`M${x} ${FLOOR + 20}h${width}l-70 220h${-width * 1.15}Z`, '#fff4c4')))

/** @type {(x: number, y: number, width: number, height: number, rows: number, wood?: string) => Drawing} */
export function bookcase(x, y, width, height, rows, wood = '#a9683f') {
  const random = seeded(Math.abs(x) + rows)
  const rowHeight = (height - 18) / rows
  return [
    inked(x, y, width, height, wood, 4),
    times(rows, (row) => {
      const shelfY = y + 14 + row * rowHeight
      /** @type {Drawing[]} */
      const books = []
      for (let bookX = x + 16; bookX < x + width - 34; ) {
        const [thick, tall] = [random(13, 27), random(0.6, 0.88) * rowHeight]
        const color =
          ['#c8473f', '#4d8f8d', '#f3bd59', '#5573b0', '#fff1d6', '#8c5a7c', '#7aa36c'][Math.floor(random(0, 7))] ?? ''
        if (random(0, 1) > 0.07) {
          books.push(
            inked(bookX, shelfY + rowHeight - 12 - tall, thick, tall, color, 1, 2),
            line(`M${bookX + 5} ${shelfY + rowHeight - 18 - tall * 0.7}h${thick - 10}`, '#fff6dc', 3),
          )
        }
        bookX += thick + 1
      }
      return [
        box(x + 12, shelfY, width - 24, rowHeight - 10, '#5b3540'),
        books,
        inked(x + 6, shelfY + rowHeight - 12, width - 12, 10, wood, 1, 2),
      ]
    }),
  ]
}

/** @type {(x: number, y: number, width: number, height: number, wood?: string) => Drawing} */
export const table = (x, y, width, height, wood = '#c98a58') => [
  faded(0.25, oval(x + width / 2, y + height, width * 0.56, 17, '#2f2c55')),
  [x + 24, x + width - 42].map((leg) => inked(leg, y, 18, height, '#8f5a40')),
  inked(x, y - 12, width, 26, wood, 6),
  line(`M${x + 14} ${y - 5}h${width - 28}`, '#ffffff55', 4),
]

/** @type {(x: number, y: number, color?: string, cord?: number) => Drawing} */
export const pendant = (x, y, color = '#d8483f', cord = y) => [
  line(`M${x} ${y - cord}V${y}`, INK, 4),
  glow(x, y + 52, 150, 120, '#ffe7a0', 0.65),
  dot(x, y + 44, 16, '#fffbe0'),
  drawn(`M${x - 52} ${y + 44}Q${x - 42} ${y} ${x} ${y - 4}Q${x + 42} ${y} ${x + 52} ${y + 44}Z`, color),
]

/** @type {(x: number, y: number, size: number, pot?: string) => Drawing} */
export const plant = (x, y, size, pot = '#d9705a') => [
  faded(0.25, oval(x, y, size * 0.5, size * 0.09, '#2f2c55')),
  times(9, (index) => {
    const reach = (index - 4) * size * 0.17
    const top = y - size * (1.5 - Math.abs(index - 4) * 0.13)
    return drawn(
      `M${x} ${y - size * 0.5}Q${x + reach * 0.2 - 12} ${top + size * 0.2} ${x + reach} ${top}Q${x + reach * 0.7 + 16} ${top + size * 0.3} ${x} ${y - size * 0.5}Z`,
      index % 2 ? '#5f9a58' : '#8cc56a',
      2.4,
    )
  }),
  drawn(`M${x - size * 0.34} ${y - size * 0.55}H${x + size * 0.34}L${x + size * 0.25} ${y}H${x - size * 0.25}Z`, pot),
]

/** @type {(x: number, y: number, size: number, fill: string, text: string, anchor?: string) => string} */
export const sign = (x, y, size, fill, text, anchor = 'middle') =>
  `<text x="${x}" y="${y}" font-size="${size}" font-weight="bold" font-family="'Noto Serif CJK SC', serif" text-anchor="${anchor}" fill="${fill}">${text}</text>`

const SPAN = 970

/** @type {(x: number, y: number) => number} Where a cord that is fixed at both edges and in the middle hangs. */
export const cordAt = (x, y) => {
  const part = ((((x + 10) % SPAN) + SPAN) % SPAN) / SPAN
  return y + 220 * part * (1 - part)
}

/** @type {(y: number) => Drawing} */
export const cord = (y) => line(`M-10 ${y}Q475 ${y + 110} 960 ${y}Q1445 ${y + 110} 1930 ${y}`, INK, 4)

/** @type {(y: number, colors: string[]) => Drawing} */
export const bunting = (y, colors) => [
  cord(y),
  times(26, (index) => {
    const x = index * 76 + 8
    return moved(
      `translate(${x} ${cordAt(x + 23, y)})`,
      drawn('M0 0H46L23 50Z', colors[index % colors.length] ?? '', 2.4),
    )
  }),
]

/** @type {(x: number, y: number, width: number, height: number, glass?: string) => Drawing} */
export const monitor = (x, y, width, height, glass = '#2f4d78') => [
  drawn(`M${x + width * 0.4} ${y + height}l-12 30h${width * 0.2 + 24}l-12-30Z`, '#c9ccd9'),
  inked(x, y, width, height, '#3b3a52', 8),
  inked(x + 10, y + 10, width - 20, height - 20, glass, 3, 2),
  faded(0.2, shape(`M${x + 12} ${y + height * 0.7}L${x + width * 0.6} ${y + 12}H${x + 12}Z`, '#ffffff')),
]
