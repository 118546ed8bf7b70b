import { readFileSync } from 'node:fs'

/** What showcase-media.mjs has drawn and recorded. */
export const MEDIA_FOLDER = new URL('media/', import.meta.url)

/** @param {string} name */
export const mediaPath = (name) => `media/${name}`

/** @param {string[]} names Returns the files as an exhibit lists them. */
export const mediaFiles = (...names) =>
  Object.fromEntries(names.map((name) => [`assets/${mediaPath(name)}`, readFileSync(new URL(name, MEDIA_FOLDER))]))
