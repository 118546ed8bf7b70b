import { crc32, deflateSync } from 'node:zlib'

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
const BIT_DEPTH = 8
const COLOR_TYPE_GREY = 0
const COLOR_TYPE_RGB = 2
/** Each row is stored as its difference from the row above, which gradients leave nearly constant. */
const FILTER_UP = 2

/**
 * @param {string} type
 * @param {Uint8Array} data
 */
function chunk(type, data) {
  const bytes = Buffer.concat([Buffer.alloc(4), Buffer.from(type), data, Buffer.alloc(4)])
  bytes.writeUInt32BE(data.length)
  bytes.writeUInt32BE(crc32(bytes.subarray(4, -4)), bytes.length - 4)
  return bytes
}

/**
 * @param {Uint8Array} samples Row by row, one byte a pixel for grey or three for colour.
 * @param {number} width
 * @param {number} height
 */
export function encodePng(samples, width, height) {
  const rowLength = samples.length / height
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header[8] = BIT_DEPTH
  header[9] = rowLength === width ? COLOR_TYPE_GREY : COLOR_TYPE_RGB

  const rows = Buffer.alloc((rowLength + 1) * height, FILTER_UP)
  for (const [index, sample] of samples.entries()) {
    rows[index + Math.floor(index / rowLength) + 1] = sample - (samples[index - rowLength] ?? 0)
  }
  const pixels = deflateSync(rows, { level: 9 })
  return Buffer.concat([SIGNATURE, chunk('IHDR', header), chunk('IDAT', pixels), chunk('IEND', Buffer.alloc(0))])
}
