import { clamp01, lerp } from '@engine/base/numbers'

export const LUT_MAX_LEVELS = 256

export type Rgb = [red: number, green: number, blue: number]

/** A colour cube of `size` levels on each axis. */
export interface LutTable {
  size: number
  /** Three numbers an entry; red varies fastest, then green, then blue. */
  data: Float32Array
  /** The inputs that are mapped to the first and the last level. */
  domainMin: Readonly<Rgb>
  domainMax: Readonly<Rgb>
}

type LutParseErrorCode =
  | 'invalid-number'
  | 'invalid-size'
  | 'invalid-domain'
  | 'empty'
  | 'missing-size'
  | 'data-count-mismatch'
  | 'unsupported-image-layout'

export class LutParseError extends Error {
  override readonly name = 'LutParseError'

  constructor(
    readonly code: LutParseErrorCode,
    message: string,
  ) {
    super(message)
  }
}

/** The entries of a cube, each channel as `valueAt` gives it for the levels of red, green and blue. */
export function fillCube(
  size: number,
  valueAt: (channel: number, red: number, green: number, blue: number) => number,
): Float32Array {
  const data = new Float32Array(size ** 3 * 3)
  let index = 0
  for (let blue = 0; blue < size; blue++) {
    for (let green = 0; green < size; green++) {
      for (let red = 0; red < size; red++) {
        for (let channel = 0; channel < 3; channel++) data[index++] = valueAt(channel, red, green, blue)
      }
    }
  }
  return data
}

/** Interpolates between the eight entries around the colour. Fills and returns `out`. */
export function sampleLutTable(table: LutTable, red: number, green: number, blue: number, out: Rgb): Rgb {
  const { size, data } = table
  const x = levelOf(table, red, 0)
  const y = levelOf(table, green, 1)
  const z = levelOf(table, blue, 2)
  // The last level is read as the far side of the cell before it.
  const x0 = Math.min(Math.floor(x), size - 2)
  const y0 = Math.min(Math.floor(y), size - 2)
  const z0 = Math.min(Math.floor(z), size - 2)
  const row = size * 3
  const slice = size * row
  for (let channel = 0; channel < 3; channel++) {
    const near = z0 * slice + y0 * row + x0 * 3 + channel
    const far = near + slice
    const nearValue = lerp(alongRed(data, near, x - x0), alongRed(data, near + row, x - x0), y - y0)
    const farValue = lerp(alongRed(data, far, x - x0), alongRed(data, far + row, x - x0), y - y0)
    out[channel] = clamp01(lerp(nearValue, farValue, z - z0))
  }
  return out
}

function levelOf({ size, domainMin, domainMax }: LutTable, value: number, channel: 0 | 1 | 2): number {
  return clamp01((value - domainMin[channel]) / (domainMax[channel] - domainMin[channel])) * (size - 1)
}

function alongRed(data: Float32Array, index: number, fraction: number): number {
  return lerp(data[index] ?? 0, data[index + 3] ?? 0, fraction)
}
