/*
 * Builds small image files by hand, each 400 wide and 300 high before any turn, and checks the
 * format, size and animation read from them. The helpers write only the fields that the reader
 * looks at. Several rows place data beyond the limit of bytes read, where the answer must be
 * undefined rather than a guess.
 */
import { expect, test } from 'vitest'
import { MAX_ENCODED_IMAGE_METADATA_BYTES, readEncodedImageMetadata } from './image-metadata'

// Files are written as texts of one character for each byte.
const le = (value: number, size: number) =>
  Array.from({ length: size }, (_, index) => String.fromCharCode((value >>> (8 * index)) & 255)).join('')
const be = (value: number, size: number) => [...le(value, size)].reverse().join('')
/**
 * As long as the whole portion that is read, so whatever follows it in a file lies out of reach.
 */
const FILLER = ' '.repeat(MAX_ENCODED_IMAGE_METADATA_BYTES)

/**
 * A header of 8 bytes, then a directory with a single entry, the orientation. The two zero bytes
 * fill its value field up to four.
 */
const tiff = (orientation: number, uint = be) =>
  `${uint === be ? 'MM' : 'II'}${uint(42, 2)}${uint(8, 4)}${uint(1, 2)}` +
  `${uint(274, 2)}${uint(3, 2)}${uint(1, 4)}${uint(orientation, 2)}\0\0`

/**
 * The four characters at the end take the place of the checksum, which the reader skips without
 * checking.
 */
const pngChunk = (type: string, data = '') => `${be(data.length, 4)}${type}${data}crc!`
const png = (...chunks: string[]) =>
  `\x89PNG\r\n\x1a\n${pngChunk('IHDR', `${be(400, 4)}${be(300, 4)}\0\0\0\0\0`)}${chunks.join('')}`

/**
 * The length of a JPEG segment counts its own two bytes, hence the 2 added.
 */
const segment = (marker: string, data: string) => `\xff${marker}${be(data.length + 2, 2)}${data}`
/**
 * The extra \xff before the frame is a fill byte, which the format allows in front of a marker.
 * Height comes before width.
 */
const jpeg = (...app1: string[]) =>
  `\xff\xd8${app1.map((data) => segment('\xe1', data)).join('')}\xff${segment('\xc2', `\x08${be(300, 2)}${be(400, 2)}\x01`)}`

/**
 * Chunks of odd length get a padding byte that their length does not count; 'odd' takes 4 bytes
 * but states 3.
 */
const webpChunk = (type: string, data: string) => `${type}${le(data.length, 4)}${data}${data.length % 2 ? '\0' : ''}`
const webp = (...chunks: string[]) => `RIFF\0\0\0\0WEBP${chunks.join('')}`
/**
 * The sides are stored less one, so 399 and 299 mean 400 and 300.
 */
const extended = (flags: number) => webpChunk('VP8X', `${le(flags, 4)}${le(399, 3)}${le(299, 3)}`)

test.each([
  ['a PNG', png(pngChunk('IDAT')), 'png 400x300'],
  ['an animated PNG', png(pngChunk('acTL'), pngChunk('IDAT')), 'png 400x300 animated'],
  ['a turned PNG', png(pngChunk('eXIf', tiff(8, le)), pngChunk('IDAT')), 'png 300x400'],
  ['a large PNG', png(pngChunk('IDAT', FILLER)), 'png 400x300'],
  ['a PNG whose picture begins too late', png(pngChunk('tEXt', FILLER), pngChunk('IDAT')), undefined],
  ['a GIF', `GIF89a${le(400, 2)}${le(300, 2)}`, 'gif 400x300 animated'],
  ['a GIF without area', `GIF89a${le(0, 2)}${le(300, 2)}`, undefined],
  ['a turned JPEG', jpeg(`Exif\0\0${tiff(6)}`), 'jpeg 300x400'],
  ['a turned JPEG with XMP data', jpeg(`Exif\0\0${tiff(6)}`, '<x:xmpmeta></x:xmpmeta>'), 'jpeg 300x400'],
  ['a JPEG with an impossible orientation', jpeg(`Exif\0\0${tiff(9)}`), 'jpeg 400x300'],
  ['a JPEG that breaks off', jpeg(`Exif\0\0${tiff(6)}`).slice(0, 20), undefined],
  ['a lossy WebP', webp(webpChunk('VP8 ', `\0\0\0\x9d\x01\x2a${le(400, 2)}${le(300, 2)}`)), 'webp 400x300'],
  ['a lossless WebP', webp(webpChunk('VP8L', `\x2f${le(399 + (299 << 14), 4)}\0\0\0\0\0`)), 'webp 400x300'],
  ['an animated WebP', webp(extended(2)), 'webp 400x300 animated'],
  ['a turned WebP', webp(extended(8), webpChunk('VP8 ', 'odd'), webpChunk('EXIF', tiff(6))), 'webp 300x400'],
  ['a WebP turned too late', webp(extended(8), webpChunk('VP8 ', FILLER), webpChunk('EXIF', tiff(6))), undefined],
  ['an error page', '<!doctype html><title>Not found</title>', undefined],
])('%s', async (_, file, expected) => {
  // latin1 turns each character into exactly one byte; UTF-8 would write two for \x89.
  const read = await readEncodedImageMetadata(new Blob([Buffer.from(file, 'latin1')]))
  expect(read && `${read.format} ${read.width}x${read.height}${read.animated ? ' animated' : ''}`).toBe(expected)
})
