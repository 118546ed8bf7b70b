// Draws the pictures of the ink splash and smoke overlay lens effects: `node scripts/lens-overlays.mjs`.
// They are grey; the effects colour them. The files are committed.
import { mkdirSync, writeFileSync } from 'node:fs'
import { ASPECT } from './fields.mjs'
import { INK_PICTURES } from './lens-overlays/ink.mjs'
import { SMOKE_PICTURES } from './lens-overlays/smoke.mjs'
import { encodePng } from './png.mjs'

const FOLDER = new URL('../src/engine/stage/lens/effects/overlays/', import.meta.url)
/** Ink has fine droplets; smoke has no edges, and can be stretched further. */
const INK_HEIGHT = 576
const SMOKE_HEIGHT = 324

/** @type {(pictures: Record<string, import('./fields.mjs').Field>, height: number) => void} The values go from 0 to 1. */
function draw(pictures, height) {
  const width = Math.round(height * ASPECT)
  for (const [name, field] of Object.entries(pictures)) {
    const greys = Uint8ClampedArray.from({ length: width * height }, (_, index) => {
      const [column, row] = [index % width, Math.floor(index / width)]
      return 255 * field((column + 0.5 - width / 2) / height, (row + 0.5 - height / 2) / height)
    })
    writeFileSync(new URL(`${name}.png`, FOLDER), encodePng(new Uint8Array(greys), width, height))
  }
}

mkdirSync(FOLDER, { recursive: true })
draw(INK_PICTURES, INK_HEIGHT)
draw(SMOKE_PICTURES, SMOKE_HEIGHT)
