// Draws the built-in rule images of the "rule" scene transition: `node scripts/transition-rules.mjs`.
// The incoming scene appears where an image is darkest first. The files are committed.
import { mkdirSync, writeFileSync } from 'node:fs'
import { ASPECT } from './fields.mjs'
import { encodePng } from './png.mjs'
import { RULE_PATTERNS } from './transition-rules/patterns.mjs'

const FOLDER = new URL('../src/engine/application/assets/transition-rules/', import.meta.url)
/** Rules are stretched over the stage and smoothed on the way, so they can be small. */
const HEIGHT = 270
const WIDTH = Math.round(HEIGHT * ASPECT)

/** @param {import('./fields.mjs').Field} pattern */
function sample(pattern) {
  return Float32Array.from({ length: WIDTH * HEIGHT }, (_, index) =>
    pattern(((index % WIDTH) + 0.5 - WIDTH / 2) / HEIGHT, (Math.floor(index / WIDTH) + 0.5 - HEIGHT / 2) / HEIGHT),
  )
}

/**
 * Gives every grey the same share of the picture, so that each rule uncovers the stage at an even pace.
 * @param {Float32Array} values
 */
function equalize(values) {
  const ranks = new Map(Array.from(values.toSorted(), (value, rank) => [value, rank]))
  return Uint8Array.from(values, (value) => Math.round((255 * (ranks.get(value) ?? 0)) / (values.length - 1)))
}

mkdirSync(FOLDER, { recursive: true })
for (const [number, pattern] of Object.entries(RULE_PATTERNS)) {
  const file = new URL(`mask-${number.padStart(2, '0')}.png`, FOLDER)
  writeFileSync(file, encodePng(equalize(sample(pattern)), WIDTH, HEIGHT))
}
