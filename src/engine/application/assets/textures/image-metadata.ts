/*
 * Tells format, displayed size and animation of an encoded picture from its first bytes. The
 * signature picks a reader for PNG, GIF, JPEG or WebP, which walks the chunks or segments and
 * collects the orientation on the way. When the file is longer than the part read and the answer
 * might depend on the rest, the result is undefined, as it is for unknown formats.
 */
import type { Size } from '@engine/base/coordinates'
import { ByteReader } from './byte-reader'
import { applyExifOrientation, EXIF_SIGNATURE, readExifOrientation, UPRIGHT } from './exif-orientation'

export const MAX_ENCODED_IMAGE_METADATA_BYTES = 1024 * 1024

/** The size is the one on screen, after the orientation. */
interface ImageMetadata extends Size {
  format: 'png' | 'gif' | 'jpeg' | 'webp'
  animated: boolean
}

/**
 * Four bytes each for length, type and checksum; the length in the file covers the data alone.
 */
const PNG_CHUNK_OVERHEAD = 12

const JPEG_MARKER_LEAD = 0xff
/**
 * No length follows these markers, so reading one would take picture data for it and lose the way.
 */
const JPEG_MARKERS_WITHOUT_LENGTH = new Set([0xd8, 0xd9, 0x01])
const JPEG_APP1 = 0xe1
/**
 * 0xc4, 0xc8 and 0xcc are left out of the row because they do not begin a frame and hold no size.
 */
const JPEG_FRAME_MARKERS = new Set([0xc0, 0xc1, 0xc2, 0xc3, 0xc5, 0xc6, 0xc7, 0xc9, 0xca, 0xcb, 0xcd, 0xce, 0xcf])

const WEBP_ANIMATION_FLAG = 2
const WEBP_EXIF_FLAG = 8
const WEBP_SIDE_MASK = 0x3fff

/** Reads a picture's size without decoding it. Returns undefined when the first bytes do not tell it. */
export async function readEncodedImageMetadata(blob: Blob): Promise<ImageMetadata | undefined> {
  const head = await blob.slice(0, MAX_ENCODED_IMAGE_METADATA_BYTES).arrayBuffer()
  const metadata = readHeader(new ByteReader(new Uint8Array(head)), blob.size > head.byteLength)
  // A side of 0 means the header cannot be trusted for a size, so it counts as not found.
  return metadata && metadata.width > 0 && metadata.height > 0 ? metadata : undefined
}

function readHeader(bytes: ByteReader, isCutShort: boolean): ImageMetadata | undefined {
  if (bytes.length >= 24 && bytes.has(0, '\x89PNG')) return readPng(bytes, isCutShort)
  if (bytes.length >= 10 && bytes.has(0, 'GIF')) return readGif(bytes.withOrder('little'))
  if (bytes.length >= 4 && bytes.has(0, '\xff\xd8')) return readJpeg(bytes)
  if (bytes.length >= 30 && bytes.has(0, 'RIFF') && bytes.has(8, 'WEBP')) {
    return readWebp(bytes.withOrder('little'), isCutShort)
  }
  return undefined
}

function readPng(bytes: ByteReader, isCutShort: boolean): ImageMetadata | undefined {
  // The signature takes 8 bytes, then the length and type of the first chunk another 8, so the
  // width is at 16 and the height at 20.
  const size = { width: bytes.uint(16, 4), height: bytes.uint(20, 4) }
  let orientation = UPRIGHT
  const result = (animated: boolean): ImageMetadata => ({
    ...applyExifOrientation(size, orientation),
    format: 'png',
    animated,
  })

  for (let chunk = 8; chunk + PNG_CHUNK_OVERHEAD <= bytes.length; ) {
    const type = bytes.tag(chunk + 4)
    // The animation chunk has to stand before the picture data, so whichever of these comes first
    // settles the question.
    if (type === 'acTL' || type === 'IDAT' || type === 'IEND') return result(type === 'acTL')
    const next = chunk + PNG_CHUNK_OVERHEAD + bytes.uint(chunk, 4)
    // The chunk runs past the bytes at hand. In a file cut short this ends as undefined, in a
    // complete one as a still picture.
    if (next > bytes.length) break
    if (type === 'eXIf') orientation = readExifOrientation(bytes, chunk + 8)
    chunk = next
  }
  // An animation chunk might lie beyond the bytes read.
  return isCutShort ? undefined : result(false)
}

/** Counting the frames would take the whole file, so every GIF passes for animated. */
function readGif(bytes: ByteReader): ImageMetadata {
  return { width: bytes.uint(6, 2), height: bytes.uint(8, 2), format: 'gif', animated: true }
}

function readJpeg(bytes: ByteReader): ImageMetadata | undefined {
  let orientation = UPRIGHT
  let position = 2
  while (position + 8 < bytes.length) {
    while (position < bytes.length && bytes.byte(position) !== JPEG_MARKER_LEAD) position++
    // A marker may be preceded by several fill bytes of 0xff, so the last of them is followed by
    // the marker itself.
    while (bytes.byte(position) === JPEG_MARKER_LEAD) position++
    const marker = bytes.byte(position++)
    if (JPEG_MARKERS_WITHOUT_LENGTH.has(marker)) continue

    const length = bytes.uint(position, 2)
    // The length includes its own two bytes, so a smaller one is damaged. A segment reaching past
    // the end leaves nothing reliable to read.
    if (length < 2 || position + length > bytes.length) return undefined
    if (JPEG_FRAME_MARKERS.has(marker) && length >= 7) {
      // After the length come one byte of precision, the height at 3 and the width at 5. A segment
      // of 7 bytes is the shortest that holds both.
      const size = { width: bytes.uint(position + 5, 2), height: bytes.uint(position + 3, 2) }
      return { ...applyExifOrientation(size, orientation), format: 'jpeg', animated: false }
    }
    // Cameras and editors put their XMP data into a second APP1 segment, which says nothing of the orientation.
    if (marker === JPEG_APP1 && length >= 10 && bytes.has(position + 2, EXIF_SIGNATURE)) {
      orientation = readExifOrientation(bytes, position + 2)
    }
    position += length
  }
  return undefined
}

function readWebp(bytes: ByteReader, isCutShort: boolean): ImageMetadata | undefined {
  const flags = bytes.has(12, 'VP8X') ? bytes.byte(20) : 0
  const orientation = findWebpOrientation(bytes)
  // The flag promises Exif data that was not found in the part read, so the sides might have to be
  // swapped. In a complete file the picture counts as upright.
  if (isCutShort && flags & WEBP_EXIF_FLAG && orientation === undefined) return undefined
  const size = readWebpSize(bytes)
  const animated = (flags & WEBP_ANIMATION_FLAG) !== 0
  return size && { ...applyExifOrientation(size, orientation ?? UPRIGHT), format: 'webp', animated }
}

function findWebpOrientation(bytes: ByteReader): number | undefined {
  for (let chunk = 12; chunk + 8 <= bytes.length; ) {
    const data = chunk + 8
    const size = bytes.uint(chunk + 4, 4)
    if (data + size > bytes.length) break
    if (bytes.has(chunk, 'EXIF')) return readExifOrientation(bytes, data)
    // Chunks start at even offsets: after 3 bytes of data one padding byte is skipped.
    chunk = data + size + (size % 2)
  }
  return undefined
}

function readWebpSize(bytes: ByteReader): Size | undefined {
  // 24 bits for each side, stored less one.
  if (bytes.has(12, 'VP8X')) return { width: bytes.uint(24, 3) + 1, height: bytes.uint(27, 3) + 1 }
  if (bytes.has(12, 'VP8L') && bytes.has(20, '\x2f')) {
    // Width and height less one lie side by side in 14 bits each. For 399 + (299 << 14) the low
    // bits give 400, the next 300.
    const bits = bytes.uint(21, 4)
    return { width: (bits & WEBP_SIDE_MASK) + 1, height: ((bits >>> 14) & WEBP_SIDE_MASK) + 1 }
  }
  if (bytes.has(12, 'VP8 ') && bytes.has(23, '\x9d\x01\x2a')) {
    // The upper two bits of each field hold a scaling hint, which must not count towards the size.
    return { width: bytes.uint(26, 2) & WEBP_SIDE_MASK, height: bytes.uint(28, 2) & WEBP_SIDE_MASK }
  }
  return undefined
}
