/*
 * Packs a mono signal into an in-memory 16-bit PCM WAV file.
 */
import { SAMPLE_RATE } from './signal.mjs'

const HEADER_BYTES = 44
const SAMPLE_BYTES = 2
const PLAIN_PCM = 1

/** @param {import('./signal.mjs').Signal} signal */
export function encodeWav(signal) {
  const file = Buffer.alloc(HEADER_BYTES + signal.length * SAMPLE_BYTES)
  file.write('RIFF', 0)
  // This size leaves out the tag and itself: 100 samples make 244 bytes, and 236 is written.
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(PLAIN_PCM, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(SAMPLE_RATE, 24)
  file.writeUInt32LE(SAMPLE_RATE * SAMPLE_BYTES, 28)
  file.writeUInt16LE(SAMPLE_BYTES, 32)
  file.writeUInt16LE(SAMPLE_BYTES * 8, 34)
  file.write('data', 36)
  file.writeUInt32LE(file.length - HEADER_BYTES, 40)
  signal.forEach((sample, index) => {
    // A sample of 1 becomes 32767; at 1.1 writeInt16LE would throw, so signals must be scaled
    // beforehand.
    file.writeInt16LE(Math.round(sample * 0x7fff), HEADER_BYTES + index * SAMPLE_BYTES)
  })
  return file
}
