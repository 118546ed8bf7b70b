// Draws the pictures of the town game's package: `npm run sample:town-pictures`. The files are committed.
import { mkdirSync, writeFileSync } from 'node:fs'
import { openRasterizer } from './pictures/rasterizer.mjs'
import { svgDocument } from './pictures/svg.mjs'
import { MAP, town } from './town/map/town.mjs'
import { POSTERS } from './town/posters.mjs'

const PACKAGE_ASSETS = new URL('../../extensions/wistral.ferrowick/assets/', import.meta.url)
const QUALITY = 0.86

mkdirSync(PACKAGE_ASSETS, { recursive: true })
const rasterizer = await openRasterizer()
try {
  writeFileSync(
    new URL('wistral-town.webp', PACKAGE_ASSETS),
    await rasterizer.toWebP(svgDocument(MAP, town()), 1, QUALITY),
  )
  for (const [file, { drawing, ...frame }] of Object.entries(POSTERS)) {
    writeFileSync(new URL(file, PACKAGE_ASSETS), await rasterizer.toPng(svgDocument(frame, drawing), 1))
  }
} finally {
  await rasterizer.close()
}
