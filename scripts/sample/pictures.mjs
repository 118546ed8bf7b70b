// Draws the sample game's scenes, characters and particles and writes their records: `npm run sample:pictures`.
// The files are committed.
import { rmSync } from 'node:fs'
import { basename } from 'node:path'
import { ASSETS_FOLDER, listAssets, updateJson, writeAsset } from './manifest.mjs'
import { castPictures, characterRecords, layoutSettings } from './pictures/cast.mjs'
import { particlePictures } from './pictures/particles.mjs'
import { openRasterizer } from './pictures/rasterizer.mjs'
import { scenePictures, sceneRecords } from './pictures/scenes.mjs'
import { svgDocument } from './pictures/svg.mjs'

/**
 * @typedef {object} Picture
 * @property {string} file
 * @property {import('./pictures/svg.mjs').Frame} frame
 * @property {number} [scale]
 * @property {number} [thumbnailScale]
 * @property {import('./pictures/svg.mjs').Drawing} drawing
 */

const FOLDERS = ['images/', 'thumbnails/']
const QUALITY = 0.86
const THUMBNAIL_QUALITY = 0.7
const THUMBNAIL_SCALE = 0.25

const thumbnailOf = (file = '') => file.replace(/^images/, 'thumbnails')

/** @type {<Entry extends { id: string }>(known: Entry[] | undefined, drawn: Entry[]) => Entry[]} Keeps what the story added. */
const mergeRecords = (known = [], drawn) => [
  ...drawn.map((record) => ({ ...known.find(({ id }) => id === record.id), ...record })),
  ...known.filter((record) => !drawn.some(({ id }) => id === record.id)),
]

const pictures = [...scenePictures, ...castPictures, ...particlePictures]
const files = new Map()
const rasterizer = await openRasterizer()
try {
  for (const { file, frame, scale = 1, thumbnailScale = THUMBNAIL_SCALE, drawing } of pictures) {
    const svg = svgDocument(frame, drawing)
    files.set(file, await rasterizer.toWebP(svg, scale, QUALITY))
    files.set(thumbnailOf(file), await rasterizer.toWebP(svg, thumbnailScale, THUMBNAIL_QUALITY))
  }
} finally {
  await rasterizer.close()
}

for (const folder of FOLDERS) rmSync(new URL(folder, ASSETS_FOLDER), { recursive: true, force: true })
for (const [file, bytes] of files) writeAsset(file, bytes)
listAssets(
  FOLDERS,
  pictures.map(({ file }) => ({ file, originalName: basename(file), type: 'image', thumbnail: thumbnailOf(file) })),
)
updateJson('meta.json', (/** @type {import('@engine/types/project-meta').ProjectMeta} */ meta) => ({
  ...meta,
  characters: {
    ...meta.characters,
    characters: mergeRecords(meta.characters?.characters, characterRecords),
    globalSettings: { ...meta.characters?.globalSettings, ...layoutSettings },
  },
  scenes: { scenes: mergeRecords(meta.scenes?.scenes, sceneRecords) },
}))
