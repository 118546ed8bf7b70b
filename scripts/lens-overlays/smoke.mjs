// A smoke picture holds how much the smoke hides. A plume has thinned out to nothing at the far side.
import { ASPECT, clouds, noise } from '../fields.mjs'

const { abs, exp, max, min } = Math

/** @import { Field } from '../fields.mjs' */

/** @type {(from: number, to: number, value: number) => number} */
function ramp(from, to, value) {
  const progress = min(1, max(0, (value - from) / (to - from)))
  return progress * progress * (3 - 2 * progress)
}

/** @type {(x: number, y: number, strength: number) => [number, number]} Carries a point along the eddies of the air. */
function swirl(x, y, strength) {
  const delta = 0.01
  /** @type {Field} */
  const stream = (u, v) => noise(u * 2.2, v * 2.2) + 0.3 * noise(u * 5.3 + 7, v * 5.3)
  let [u, v] = [x, y]
  for (let step = 0; step < 10; step++) {
    const here = stream(u, v)
    const [du, dv] = [stream(u, v + delta) - here, here - stream(u + delta, v)]
    u += (du / delta) * strength
    v += (dv / delta) * strength
  }
  return [u, v]
}

/**
 * How thick each style is at a point, around 0.
 * @satisfies {Record<string, Field>}
 */
const STYLES = {
  // Curls, with the thin bright veils of incense.
  warm(x, y) {
    const [u, v] = swirl(x, y, 0.005)
    const veils = exp(-14 * abs(noise(u * 3.5 + 3, v * 1.6))) * ramp(-0.3, 0.4, noise(x * 2 + 11, y * 2))
    return 0.75 * clouds(u * 2.4, v * 1.8) + 0.4 * veils
  },
  // Puffs of steam.
  soft(x, y) {
    const [u, v] = swirl(x, y, 0.003)
    return 0.1 + 0.7 * noise(u * 2.6, v * 2.6) + 0.45 * noise(u * 5.6 + 5, v * 5.6) + 0.2 * noise(u * 11, v * 11)
  },
  // The heavy billows of a fire.
  dark(x, y) {
    const [u, v] = swirl(x, y, 0.0018)
    const billows = [3, 6.3, 13, 27].reduce((sum, scale) => sum + (3 * abs(noise(u * scale, v * scale))) / scale, 0)
    return 1.1 * billows + 0.5 * noise(u * 1.7 + 4, v * 1.7) - 0.2
  },
}

/** @type {(thickness: number) => number} */
const opacity = (thickness) => 1 - exp(-2.6 * max(0, thickness) ** 1.5)

/** @type {(style: Field, seed: number) => Field} Lies everywhere, thickest near the ground. */
const full = (style, seed) => (x, y) => opacity(0.36 + 0.3 * y + style(x + seed, y))

/** @type {(style: Field, side: -1 | 1, seed: number) => Field} Rises from the lower corner of one side. */
const plume = (style, side, seed) => (x, y) => {
  const inwards = ASPECT / 2 - side * x
  return opacity(0.95 - 1.15 * inwards + 0.35 * y + style(x + seed, y)) * (1 - ramp(0.8, 1.35, inwards))
}

/** @type {Record<string, Field>} */
export const SMOKE_PICTURES = {
  'smoke-full': full(STYLES.warm, 0),
  'smoke-full-dark': full(STYLES.dark, 10),
  'smoke-left': plume(STYLES.warm, -1, 20),
  'smoke-left-dark': plume(STYLES.dark, -1, 30),
  'smoke-left-soft': plume(STYLES.soft, -1, 40),
  'smoke-right': plume(STYLES.warm, 1, 50),
  'smoke-right-dark': plume(STYLES.dark, 1, 60),
  'smoke-right-soft': plume(STYLES.soft, 1, 70),
}
