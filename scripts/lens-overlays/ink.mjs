// An ink picture holds the signed distance from the ink's edge, which lies at half grey. Its border is empty.
import { ASPECT, clouds, noise, random } from '../fields.mjs'

const { abs, cos, floor, hypot, max, min, PI, sin } = Math

/** @import { Field } from '../fields.mjs' */
/** @typedef {{ x: number, y: number, radius: number }} Drop */

/** The distance that goes from black to white. */
const RANGE = 0.016
/** Drops this close flow together. */
const WETNESS = 0.006
const BANDS = 64

/** @type {(seed: number) => (from: number, to: number) => number} */
function dice(seed) {
  let thrown = 0
  return (from, to) => from + (to - from) * random(seed, thrown++)
}

/** @type {(origin: { x: number, y: number }, angle: number, distance: number, radius: number) => Drop} */
const dropAt = ({ x, y }, angle, distance, radius) => ({
  x: x + cos(angle) * distance,
  y: y + sin(angle) * distance,
  radius,
})

/**
 * A blot with the tongues and droplets that its impact threw out.
 * @param {Drop & { seed: number, tongues: number, reach: number }} blot `reach` is in radii.
 */
function splat({ seed, tongues, reach, ...blot }) {
  const between = dice(seed)
  const { radius } = blot
  const drops = [blot]
  for (let tongue = 0; tongue < tongues; tongue++) {
    const angle = (2 * PI * (tongue + between(0, 1))) / tongues
    const length = radius * (0.3 + reach * between(0, 1) ** 2.2)
    const root = (radius * between(2, 6)) / tongues ** 0.95
    const bend = between(-0.06, 0.06)
    for (let step = 0; step <= 1; step += 0.003 / length) {
      const width = root * (0.1 + 0.9 * (1 - step) ** 2.6)
      drops.push(dropAt(blot, angle + bend * step, 0.85 * radius + length * step, width))
    }
    for (let distance = 0.85 * radius + length, size = root * 0.3; size > 0.002; size *= between(0.4, 0.8)) {
      drops.push(dropAt(blot, angle + bend, distance, size))
      distance += size * between(2.5, 6)
    }
  }
  for (let droplet = 0; droplet < tongues * 5; droplet++) {
    const size = 0.0016 + radius * 0.07 * between(0, 1) ** 6
    drops.push(dropAt(blot, between(0, 2 * PI), radius * (1.2 + 1.3 * reach * between(0, 1) ** 1.5), size))
  }
  return drops
}

/** @type {(drops: Drop[]) => Field} How deep a point lies in the drops. Those that the border would cut are left out. */
function puddle(drops) {
  const whole = drops.filter(({ x, y, radius }) => max(abs(x) - ASPECT / 2, abs(y) - 0.5) + radius < -1.5 * RANGE)
  // Sorted into bands of the picture, so that a point meets only the drops at its height.
  const bands = Array.from({ length: BANDS }, (_, band) =>
    whole.filter(({ y, radius }) => abs((band + 0.5) / BANDS - 0.5 - y) < radius + RANGE + 1 / BANDS),
  )
  return (x, y) => {
    let [deepest, second] = [-1, -1]
    for (const drop of bands[floor((y + 0.5) * BANDS)] ?? []) {
      if (max(abs(x - drop.x), abs(y - drop.y)) > drop.radius + RANGE) continue
      const depth = drop.radius - hypot(x - drop.x, y - drop.y)
      second = max(second, min(deepest, depth))
      deepest = max(deepest, depth)
    }
    return deepest + max(0, WETNESS - (deepest - second)) ** 2 / (4 * WETNESS)
  }
}

/** @type {(depth: Field) => Field} Roughens the edge as paper would. */
const inked = (depth) => (x, y) =>
  0.5 + depth(x + 0.007 * clouds(x * 13, y * 13), y + 0.007 * clouds(x * 13 + 40, y * 13)) / RANGE

/** @type {Field} The line that the brush follows, and the distance across it. */
const acrossStroke = (x, y) => (y + 0.36 * x - 0.16 * x * x + 0.03) * 0.93

/** @type {Field} One sweep of a wide brush, which starts wet at the lower left and runs dry. */
function brushStroke(x, y) {
  const across = acrossStroke(x, y)
  const along = (x - 0.4 * across + 0.7) / 1.48
  const bristles = noise(along * 2.5, across * 70) + 0.7 * noise(along * 7 + 9, across * 190)
  const width = 0.115 * min(1, max(0, (along + 0.01) * 14)) ** 0.5 * (1 - 0.85 * max(0, along) ** 2.2)
  const outline = min(width - abs(across) + 0.012 * bristles, along + 0.05 * bristles, 1 - along)
  const dryness = 0.85 * along ** 2 + 0.55 * (abs(across) / max(width, 0.001)) ** 3
  return min(outline, 0.012 * (0.8 - dryness + bristles))
}

function slash() {
  const between = dice(7)
  const spray = Array.from({ length: 190 }, () => {
    const x = between(-0.75, 0.8)
    const y = between(-1, 1) * between(0.1, 0.3) - acrossStroke(x, 0)
    return { x, y, radius: 0.0016 + 0.013 * between(0, 1) ** 6 }
  })
  const drops = puddle([...spray, ...splat({ seed: 8, x: -0.6, y: 0.23, radius: 0.07, tongues: 13, reach: 1.5 })])
  return inked((x, y) => max(drops(x, y), brushStroke(x, y)))
}

const CLUSTER = [
  { seed: 1, x: -0.42, y: -0.1, radius: 0.135, tongues: 23, reach: 1.3 },
  { seed: 2, x: 0.44, y: 0.13, radius: 0.11, tongues: 19, reach: 1.5 },
  { seed: 3, x: 0.2, y: -0.27, radius: 0.055, tongues: 13, reach: 1.5 },
  { seed: 4, x: -0.12, y: 0.26, radius: 0.062, tongues: 14, reach: 1.4 },
  { seed: 5, x: 0.66, y: -0.24, radius: 0.034, tongues: 10, reach: 1.6 },
  { seed: 6, x: -0.68, y: 0.3, radius: 0.03, tongues: 9, reach: 1.6 },
]

/** @type {Record<string, Field>} */
export const INK_PICTURES = {
  'ink-splash': inked(puddle(CLUSTER.flatMap(splat))),
  'ink-burst': inked(puddle(splat({ seed: 11, x: 0, y: 0, radius: 0.16, tongues: 46, reach: 1.65 }))),
  'ink-slash': slash(),
}
