import { readList, readRecord, readText } from '../read'
import type { GalleryEntry } from './entry'

/** "detail" is the opened picture. */
export type GalleryImageQuality = 'thumbnail' | 'detail'

/** What an entry, and each scene of an album, may be drawn from. */
export type GalleryPictureSource = Pick<GalleryEntry, 'thumbnailImage' | 'layers' | 'coverImage'>

/** The pictures that are stacked to draw an entry, bottom to top. */
export function galleryItemImagePaths(item: GalleryPictureSource, quality: GalleryImageQuality): string[] {
  const thumbnail = nonBlankText(item.thumbnailImage)
  if (quality === 'thumbnail' && thumbnail) return [thumbnail]
  const layers = layerImagePaths(item.layers)
  return layers.length > 0 ? layers : [item.coverImage].map(nonBlankText).filter(Boolean)
}

/** A particle layer's picture is a single leaf or flake, which would cover the whole entry. */
function layerImagePaths(layers: unknown): string[] {
  return readList(layers)
    .map(readRecord)
    .filter(({ kind }) => kind !== 'particle')
    .map(({ assetPath }) => nonBlankText(assetPath))
    .filter(Boolean)
}

/** The text as it stands, or "" when it is blank. */
export function nonBlankText(value: unknown): string {
  const text = readText(value)
  return text.trim() ? text : ''
}

/**
 * The pictures named by a method's parameters: `field` first, then those whose names are `prefix` and a number, in
 * the order of the numbers.
 */
export function assetParamPaths(params: Readonly<Record<string, unknown>>, field: string, prefix: string): string[] {
  const furtherNames = Object.keys(params)
    .filter((name) => name !== field && name.startsWith(prefix))
    .sort((a, b) => paramNumber(a, prefix) - paramNumber(b, prefix))
  return [field, ...furtherNames].map((name) => readText(readRecord(params)[name]).trim()).filter(Boolean)
}

/** A name that does not end in a number comes last. */
function paramNumber(name: string, prefix: string): number {
  const number = Number.parseInt(name.slice(prefix.length), 10)
  return Number.isNaN(number) ? Number.MAX_SAFE_INTEGER : number
}
