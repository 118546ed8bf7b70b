// Draws the town game's pictures and makes its music: `npm run sample:town-pictures`. The files are committed.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { openRasterizer } from './pictures/rasterizer.mjs'
import { svgDocument } from './pictures/svg.mjs'
import { encodeWav } from './sounds/wav.mjs'
import { TRACKS } from './town/music.mjs'
import { packagePictures, samplePictures } from './town/pictures.mjs'

const PACKAGE_ASSETS = new URL('../../extensions/wistral.ferrowick/assets/', import.meta.url)
const SAMPLE_ASSETS = new URL('../../samples/town/assets/', import.meta.url)
const QUALITY = 0.84

/** @type {(folder: URL, file: string, bytes: Uint8Array) => void} */
function write(folder, file, bytes) {
  const target = new URL(file, folder)
  mkdirSync(new URL('.', target), { recursive: true })
  writeFileSync(target, bytes)
}

rmSync(new URL('images/', SAMPLE_ASSETS), { recursive: true, force: true })
const rasterizer = await openRasterizer()
try {
  for (const [folder, pictures] of /** @type {const} */ ([
    [PACKAGE_ASSETS, packagePictures],
    [SAMPLE_ASSETS, samplePictures],
  ])) {
    for (const { file, frame, scale = 1, drawing } of pictures) {
      const svg = svgDocument(frame, drawing)
      const bytes = await (file.endsWith('.png')
        ? rasterizer.toPng(svg, scale)
        : rasterizer.toWebP(svg, scale, QUALITY))
      write(folder, file, bytes)
    }
  }
} finally {
  await rasterizer.close()
}

for (const [file, makeTrack] of Object.entries(TRACKS)) write(SAMPLE_ASSETS, file, encodeWav(makeTrack()))
