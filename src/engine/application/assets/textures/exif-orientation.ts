/*
 * Finds the orientation in a block of Exif data and applies it to a size. The block is a TIFF
 * structure: a header that names the byte order, then a directory of entries. Whatever is missing,
 * damaged or out of range counts as upright.
 */
import type { Size } from '@engine/base/coordinates'
import type { ByteReader } from './byte-reader'

export const EXIF_SIGNATURE = 'Exif\0\0'
export const UPRIGHT = 1

const FIRST_QUARTER_TURN = 5
const LAST_ORIENTATION = 8
const TIFF_MAGIC = 42
const TIFF_HEADER_BYTES = 8
const ENTRY_BYTES = 12
const ORIENTATION_TAG = 274
const SHORT_TYPE = 3

/** PNG and WebP writers differ on whether the signature precedes the TIFF header. */
export function readExifOrientation(bytes: ByteReader, offset: number): number {
  return readTiffOrientation(bytes, bytes.has(offset, EXIF_SIGNATURE) ? offset + EXIF_SIGNATURE.length : offset)
}

export function applyExifOrientation({ width, height }: Size, orientation: number): Size {
  // Orientations 5 to 8 include a quarter turn, so 400x300 with orientation 6 is shown as 300x400.
  return orientation >= FIRST_QUARTER_TURN ? { width: height, height: width } : { width, height }
}

function readTiffOrientation(bytes: ByteReader, offset: number): number {
  const byteOrder = bytes.tag(offset, 2)
  if (offset + TIFF_HEADER_BYTES > bytes.length || (byteOrder !== 'II' && byteOrder !== 'MM')) return UPRIGHT
  const tiff = bytes.withOrder(byteOrder === 'II' ? 'little' : 'big')
  if (tiff.uint(offset + 2, 2) !== TIFF_MAGIC) return UPRIGHT

  // The position of the directory is counted from the start of the TIFF header, not of the file.
  const directory = offset + tiff.uint(offset + 4, 4)
  // The number of entries comes from the file, so the end is capped at the bytes there are.
  const end = Math.min(directory + 2 + tiff.uint(directory, 2) * ENTRY_BYTES, tiff.length)
  for (let entry = directory + 2; entry + ENTRY_BYTES <= end; entry += ENTRY_BYTES) {
    const isOrientation = tiff.uint(entry, 2) === ORIENTATION_TAG && tiff.uint(entry + 2, 2) === SHORT_TYPE
    if (!isOrientation || tiff.uint(entry + 4, 4) < 1) continue
    // A short value sits in the entry itself, at its ninth byte.
    const orientation = tiff.uint(entry + 8, 2)
    return orientation >= UPRIGHT && orientation <= LAST_ORIENTATION ? orientation : UPRIGHT
  }
  return UPRIGHT
}
