import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'

export const ASSETS_FOLDER = new URL('../../samples/demo/assets/', import.meta.url)

/** @typedef {import('@engine/types/project').ManifestAsset & { id?: string, thumbnail?: string }} Asset */

/** @type {(file: string) => string} */
export const assetId = (file) => createHash('sha256').update(file).digest('hex').slice(0, 16)

/** @type {(file: string, bytes: Uint8Array) => void} */
export function writeAsset(file, bytes) {
  const target = new URL(file, ASSETS_FOLDER)
  mkdirSync(new URL('.', target), { recursive: true })
  writeFileSync(target, bytes)
}

/**
 * Changes a JSON file of the sample in place.
 * @template Content
 * @param {string} file
 * @param {(content: Content) => Content} change
 */
export function updateJson(file, change) {
  const target = new URL(file, ASSETS_FOLDER)
  writeFileSync(target, `${JSON.stringify(change(JSON.parse(readFileSync(target, 'utf8'))), null, 2)}\n`)
}

/**
 * Makes `assets` the manifest's only entries under `folders`; what other scripts listed stays.
 * An asset without an id is keyed by the hash of its path, so that making it again leaves the manifest as it was.
 * @param {string[]} folders Each ending in "/".
 * @param {Asset[]} assets
 */
export function listAssets(folders, assets) {
  const isOthers = (/** @type {string} */ file) => !folders.some((folder) => file.startsWith(folder))
  updateJson('manifest.json', (/** @type {import('@engine/types/project').PlayerManifest} */ manifest) => {
    const entries = Object.entries(manifest.assets).filter(([, { file }]) => isOthers(file))
    const thumbnails = Object.entries(manifest.galleryThumbnails?.variants ?? {}).filter(([file]) => isOthers(file))
    for (const { id, thumbnail, ...asset } of assets) {
      entries.push([id ?? assetId(asset.file), asset])
      if (thumbnail) thumbnails.push([asset.file, thumbnail])
    }
    return {
      ...manifest,
      assets: Object.fromEntries(entries.sort(([, a], [, b]) => (a.file < b.file ? -1 : 1))),
      galleryThumbnails: { version: /** @type {const} */ (1), variants: Object.fromEntries(thumbnails) },
    }
  })
}
