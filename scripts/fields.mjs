// What the drawn rules and lens overlays are made of.
const { cos, floor, PI, sin } = Math

/**
 * A value for each point of a picture. The origin is its middle, its height is 1, and y points down.
 * @typedef {(x: number, y: number) => number} Field
 */

/** Of the stage, which the pictures are stretched over. */
export const ASPECT = 16 / 9

/** @type {Field} A fixed random value for each pair of whole numbers. */
export function random(column, row) {
  let hash = Math.imul(column + 101, 0x27d4eb2d) ^ Math.imul(row + 307, 0x165667b1)
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d)
  hash = Math.imul(hash ^ (hash >>> 13), 0x297a2d39)
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32
}

/** @type {Field} Smooth hills about one unit wide, around 0. */
export function noise(x, y) {
  let sum = 0
  for (const column of [floor(x), floor(x) + 1]) {
    for (const row of [floor(y), floor(y) + 1]) {
      const [dx, dy, angle] = [x - column, y - row, 2 * PI * random(column, row)]
      sum += (dx * cos(angle) + dy * sin(angle)) * cos((dx * PI) / 2) ** 2 * cos((dy * PI) / 2) ** 2
    }
  }
  return sum
}

/** @type {Field} */
export const clouds = (x, y) =>
  [1, 2.1, 4.3, 8.7].reduce((sum, scale) => sum + noise(x * scale + scale, y * scale) / scale, 0)
