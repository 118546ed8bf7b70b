// The flowers and leaves of both paper designs.
import { faded, line, moved, seeded, shape, strokes, times, vertical } from '../sample/pictures/svg.mjs'

/** @import { Drawing } from '../sample/pictures/svg.mjs' */

const PETAL = 'M0 0C-17-9-22-33-9-46L0-38L9-46C22-33 17-9 0 0Z'
const LEAF = 'M0 0C-13-14-12-38 0-56C12-38 13-14 0 0Z'
const PINK = vertical(-46, 2, '#fdeeea, #f7c9c2 0.55, #ea9c94')

/** @type {(x: number, y: number, scale: number, turn: number, ...drawing: Drawing[]) => string} */
export const placed = (x, y, scale, turn, ...drawing) =>
  moved(`translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${turn.toFixed(1)}) scale(${scale.toFixed(3)})`, ...drawing)

/** @type {(x: number, y: number, scale: number, turn?: number, fill?: string) => string} A loose cherry petal. */
export const petal = (x, y, scale, turn = 0, fill = PINK) =>
  placed(x, y, scale, turn, shape(PETAL, fill), line('M0-6Q2-20 0-32', '#d9837c66', 1.4))

/** @type {(x: number, y: number, scale: number, turn?: number) => string} An open cherry blossom. */
export const blossom = (x, y, scale, turn = 0) =>
  placed(
    x,
    y,
    scale,
    turn,
    times(5, (index) => moved(`rotate(${index * 72})`, shape(PETAL, PINK), line(PETAL, '#dd8f8860', 1))),
    times(10, (index) =>
      moved(
        `rotate(${index * 36 + 14})`,
        line('M0-3V-17', '#d56f6a', 1.1),
        anther(0, -18, index % 2 ? '#f3c56b' : '#e3a54c'),
      ),
    ),
  )

/** @type {(x: number, y: number, fill: string) => string} */
const anther = (x, y, fill) => shape(`M${x - 2} ${y}a2 2 0 1 0 4 0a2 2 0 1 0-4 0Z`, fill)

/** @type {(x: number, y: number, scale: number, color: string, turn?: number) => string} A blossom in pen strokes. */
export const inkBlossom = (x, y, scale, color, turn = 0) =>
  placed(
    x,
    y,
    scale,
    turn,
    times(5, (index) => moved(`rotate(${index * 72})`, line(PETAL, color, 1.8))),
    times(5, (index) => moved(`rotate(${index * 72 + 36})`, line('M0-4V-15', color, 1.4), anther(0, -17, color))),
  )

/** @type {(x: number, y: number, scale: number, turn: number, fill: string, vein?: string) => string} */
export const leaf = (x, y, scale, turn, fill, vein = '#ffffff55') =>
  placed(x, y, scale, turn, shape(LEAF, fill), line('M0-3V-48', vein, 1.2))

/**
 * A stem that grows upwards from 0, 0 with pairs of leaves and a bud at its tip.
 * @type {(x: number, y: number, scale: number, turn: number, color: string, pairs?: number) => string}
 */
export const inkSprig = (x, y, scale, turn, color, pairs = 5) =>
  placed(
    x,
    y,
    scale,
    turn,
    strokes(color, 3, `0 0 10 ${-pairs * 14} -12 ${-pairs * 28} 0 ${-pairs * 42}`),
    times(pairs, (index) => {
      const size = 0.95 - index * 0.11
      const height = -22 - index * 38
      const side = Math.sin(index / 1.4) * 5
      return [
        placed(side, height, size, 58, line(LEAF, color, 1.8), line('M0 0V-40', color, 1)),
        placed(side, height - 14, size, -56, line(LEAF, color, 1.8), line('M0 0V-40', color, 1)),
      ]
    }),
    placed(0, -pairs * 42 + 4, 0.6, 0, line(LEAF, color, 2)),
  )

/**
 * A flowering branch along a cubic curve, given as its eight coordinates.
 * @type {(seed: number, curve: string, count: number, size: number) => Drawing}
 */
export function floweringBranch(seed, curve, count, size) {
  const random = seeded(seed)
  const [x0 = 0, y0 = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = curve.split(' ').map(Number)
  /** @type {(t: number, a: number, b: number, c: number, d: number) => number} */
  const at = (t, a, b, c, d) => (1 - t) ** 3 * a + 3 * t * (1 - t) ** 2 * b + 3 * t * t * (1 - t) * c + t ** 3 * d
  const spots = times(count, (index) => {
    const t = 0.12 + (0.88 * index) / (count - 1)
    const spread = size * 62
    return {
      x: at(t, x0, x1, x2, x3) + random(-spread, spread),
      y: at(t, y0, y1, y2, y3) + random(-spread, spread),
      scale: size * random(0.62, 1.1),
      turn: random(0, 72),
    }
  })
  return [
    line(`M${x0} ${y0}C${x1} ${y1} ${x2} ${y2} ${x3} ${y3}`, '#6d5350', 9 * size),
    line(`M${x0} ${y0 - 2}C${x1} ${y1 - 2} ${x2} ${y2 - 2} ${x3} ${y3 - 2}`, '#a08078', 2.5 * size),
    spots.map(({ x, y, scale, turn }, index) =>
      index % 3 ? false : leaf(x, y, scale * 0.9, turn * 5, vertical(-56, 0, '#b9c98f, #8aa273')),
    ),
    spots.map(({ x, y, scale, turn }, index) =>
      index % 6 === 5 ? faded(0.92, petal(x, y, scale, turn * 5)) : blossom(x, y, scale, turn),
    ),
  ]
}
