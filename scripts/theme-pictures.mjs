// Draws the pictures of the built-in themes: `npm run theme:pictures`. The files are committed.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { openRasterizer } from './sample/pictures/rasterizer.mjs'
import { svgDocument } from './sample/pictures/svg.mjs'
import { campusNotesPictures } from './theme-pictures/campus-notes.mjs'
import { curatedShellPictures } from './theme-pictures/curated-shell.mjs'
import { springBookPictures } from './theme-pictures/spring-book.mjs'

/**
 * @typedef {object} ThemePicture
 * @property {string} file
 * @property {number} width
 * @property {number} height
 * @property {import('./sample/pictures/svg.mjs').Drawing} drawing
 */

const FOLDER = new URL('../public/assets/ui/presets/', import.meta.url)

/** So that the SVG files stretch with their boxes, as the bitmaps do. */
const STRETCHES = { preserveAspectRatio: 'none' }

const rasterizer = await openRasterizer()
try {
  rmSync(FOLDER, { recursive: true, force: true })
  for (const { file, width, height, drawing } of [
    ...campusNotesPictures,
    ...curatedShellPictures,
    ...springBookPictures,
  ]) {
    const svg = svgDocument({ x: 0, y: 0, width, height }, drawing, STRETCHES)
    const path = new URL(file, FOLDER)
    mkdirSync(new URL('.', path), { recursive: true })
    writeFileSync(path, file.endsWith('.svg') ? `${svg}\n` : await rasterizer.toPng(svg, 1))
  }
} finally {
  await rasterizer.close()
}
