import { ASPECT, clouds, noise, random } from '../fields.mjs'

const { abs, atan2, cos, floor, hypot, max, min, PI, round, sin, sqrt } = Math

/** @import { Field } from '../fields.mjs' */

/** @param {number} value */
const fract = (value) => value - floor(value)

/**
 * The signed distance from the nearest whole number.
 * @param {number} value
 */
const offCentre = (value) => value - round(value)

/** @type {Field} Turns clockwise from straight up, 0 to 1. */
const turn = (x, y) => fract(atan2(x, -y) / (2 * PI))

/**
 * The nearest of some scattered points, about one to a unit square.
 * @param {number} x
 * @param {number} y
 */
function nearestSeed(x, y) {
  let nearest = { distance: Infinity, x: 0, y: 0, chance: 0 }
  for (let column = floor(x) - 1; column <= floor(x) + 1; column++) {
    for (let row = floor(y) - 1; row <= floor(y) + 1; row++) {
      const seed = { x: column + random(column, row), y: row + random(row + 50, column) }
      const distance = hypot(x - seed.x, y - seed.y)
      if (distance < nearest.distance) nearest = { ...seed, distance, chance: random(column + 90, row) }
    }
  }
  return nearest
}

/**
 * A shape that grows in every cell of a grid, the cells starting one after another.
 * @param {number} rows
 * @param {Field} shape Of the place in the cell, each coordinate from -0.5 to 0.5.
 * @param {Field} delay Of the cell's middle.
 * @returns {Field}
 */
function tiles(rows, shape, delay) {
  return (x, y) =>
    shape(offCentre(x * rows), offCentre(y * rows)) + delay(round(x * rows) / rows, round(y * rows) / rows)
}

/** @type {Field} */
const diamond = (x, y) => abs(x) + abs(y)

/** @type {Field} */
const square = (x, y) => max(abs(x), abs(y))

/** @type {Field} */
function honeycomb(x, y) {
  const [u, v, period] = [x * 7, y * 7, sqrt(3)]
  /** @param {number} shift */
  const inCell = (shift) => ({ x: offCentre(u + shift), y: offCentre(v / period + shift) * period })
  const [even, odd] = [inCell(0), inCell(0.5)]
  const cell = hypot(even.x, even.y) < hypot(odd.x, odd.y) ? even : odd
  return max(abs(cell.x), (abs(cell.x) + abs(cell.y) * period) / 2) + 0.12 * hypot(u - cell.x, v - cell.y)
}

/** @type {Field} */
function star(x, y) {
  const angle = (abs(offCentre(turn(x, y) * 5)) * 2 * PI) / 5
  return hypot(x, y) * cos(angle - 1.15)
}

/** @type {Field} The scale at which the curve x² + (y - 0.7|x|)² = 1 passes through the point. */
const heart = (x, y) => hypot(x, 0.08 - y - 0.7 * abs(x))

/** @type {Field} */
function brushStrokes(x, y) {
  const across = y + 0.22 * x + 0.03 * noise(x * 4, y * 30)
  const stroke = floor(across * 4)
  return stroke + (stroke % 2 === 0 ? x : -x) / ASPECT + 0.3 * noise(x * 1.5, across * 45)
}

/** @type {Field} */
function shards(x, y) {
  const seed = nearestSeed(x * 6, y * 6)
  return hypot(seed.x, seed.y) + 2 * seed.chance + 0.6 * (x * 6 - seed.x)
}

/** @type {Field} */
function raindrops(x, y) {
  const [column, row] = [floor(x * 3), floor(y * 3)]
  const reach = [-2, -1, 0, 1, 2]
  const drops = reach.flatMap((dx) => reach.map((dy) => ({ u: column + dx, v: row + dy })))
  return min(
    ...drops.map(({ u, v }) => hypot(x * 3 - u - random(u, v), y * 3 - v - random(v + 9, u)) + random(u + 7, v) / 2),
  )
}

/**
 * By rule number: when a point is uncovered. Only the order of the values counts. Rule 29 has no picture of its own.
 * @type {Record<number, Field>}
 */
export const RULE_PATTERNS = {
  0: (x) => x,
  1: (_, y) => y,
  2: (x, y) => x + y,
  3: (x) => abs(x),
  4: (_, y) => abs(y),
  5: hypot,
  6: (x, y) => -hypot(x, y),
  7: diamond,
  8: (x, y) => clouds(x * 2.2, y * 2.2),
  9: turn,
  10: (x, y) => abs(atan2(x, 0.5 - y)),
  11: (x, y) => fract(turn(x, y) * 6 + hypot(x, y) * 0.9),
  12: (x, y) => fract(hypot(x, y) * 4 - turn(x, y)) + 2 * hypot(x, y),
  13: (x) => fract(x * 9) + 1.2 * x,
  14: (_, y) => fract(y * 9) + 2 * y,
  15: (x, y) => abs(offCentre((x + y) * 5)) + 0.35 * (x + y),
  16: (x, y) => (floor(y * 10) % 2 === 0 ? x : -x),
  17: (x, y) => x + 0.07 * sin(y * 4 * PI),
  18: (x, y) => x + abs(y) * 0.8 + 0.45 * fract((x + abs(y) * 0.8) * 5),
  19: (x, y) => hypot(x, y) + 0.09 * sin(hypot(x, y) * 48),
  20: tiles(9, hypot, (x) => 0.9 * x),
  21: tiles(7, diamond, (x, y) => 0.8 * (x + y)),
  22: tiles(7, square, (x, y) => hypot(x, y)),
  23: tiles(
    9,
    (x) => 0.15 * x,
    (x, y) => random(round(x * 9), round(y * 9)),
  ),
  24: honeycomb,
  25: tiles(5, turn, (x) => 0.8 * x),
  26: star,
  27: heart,
  28: (x, y) => hypot(x, y) / (0.75 + 0.35 * abs(cos(turn(x, y) * 6 * PI))),
  30: (x, y) => x + 0.55 * clouds(x * 3, y * 3 + 11),
  31: (x, y) => hypot(x, y) + 0.3 * clouds(x * 4 + 5, y * 4),
  32: (x, y) => -y + 0.5 * clouds(x * 6 + noise(x * 3, y * 4), y * 2),
  33: (x, y) => y + 0.5 * noise(x * 14, 0.3) + 0.25 * noise(x * 33, 4.6),
  34: (x, y) => x + 0.9 * random(0, floor(y * 54)),
  35: brushStrokes,
  36: shards,
  37: raindrops,
  38: (x, y) => abs(y) / (1.2 - x * x),
  39: (x, y) => -hypot(x, y) + 0.3 * noise(turn(x, y) * 90 + 0.5, 0.5) * sin(turn(x, y) * PI) ** 0.2,
  50: (x, y) => noise(x * 2 + 1.6 * noise(x * 2.5, y * 2.5 + 7), y * 2 + 1.6 * noise(x * 2.5 + 3, y * 2.5)),
}
