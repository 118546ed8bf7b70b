/*
 * Reads a LUT image into a `LutTable`, taking the arrangement of its tiles from its width and
 * height alone. `decodeImagePixels` yields the pixels and `lutTableFromImagePixels` reorders them
 * from tiles to the cube's order. The second needs no browser, since it takes any list of RGBA
 * numbers.
 */
import { fillCube, LUT_MAX_LEVELS, LutParseError, type LutTable } from './lut-table'

interface LutImageLayout {
  kind: 'grid' | 'horizontal-strip' | 'vertical-strip'
  levels: number
  /** Tiles in a row. Each level of blue has a square tile, with red across and green down. */
  tiles: number
}

function detectLutImageLayout(width: number, height: number): LutImageLayout | undefined {
  const levels = Math.min(width, height)
  if (!Number.isInteger(width) || !Number.isInteger(height) || levels < 2) return undefined
  if (width === height) {
    // A square of t × t tiles with t² levels is t³ pixels wide: 512 gives 8 tiles a row and 64
    // levels. The root is rounded because it may be inexact, and cubing it again refuses sizes
    // such as 100.
    const tiles = Math.round(Math.cbrt(width))
    return tiles ** 3 === width && tiles ** 2 <= LUT_MAX_LEVELS
      ? { kind: 'grid', levels: tiles ** 2, tiles }
      : undefined
  }
  // In a strip the short side is the number of levels and the long side its square, as in 64 × 8.
  if (Math.max(width, height) !== levels ** 2 || levels > LUT_MAX_LEVELS) return undefined
  return width > height
    ? { kind: 'horizontal-strip', levels, tiles: levels }
    : { kind: 'vertical-strip', levels, tiles: 1 }
}

/** Throws a `LutParseError`. */
export function lutTableFromImagePixels(pixels: ArrayLike<number>, width: number, height: number): LutTable {
  const layout = detectLutImageLayout(width, height)
  if (!layout) throw new LutParseError('unsupported-image-layout', `图片尺寸 ${width}×${height} 不是可识别的 LUT 排布`)
  if (pixels.length < width * height * 4) {
    throw new LutParseError('unsupported-image-layout', '像素数据长度与图片尺寸不符')
  }
  const { levels, tiles } = layout
  const data = fillCube(levels, (channel, red, green, blue) => {
    // In a grid of 64 levels, blue 30 starts at x = 6 × 64 and y = 3 × 64.
    const x = (blue % tiles) * levels + red
    const y = Math.floor(blue / tiles) * levels + green
    return (pixels[(y * width + x) * 4 + channel] ?? 0) / 255
  })
  return { size: levels, data, domainMin: [0, 0, 0], domainMax: [1, 1, 1] }
}

/** The file's own values: a colour profile would bend the table. */
export async function decodeImagePixels(bytes: ArrayBuffer): Promise<ImageData> {
  const bitmap = await createImageBitmap(new Blob([bytes]), { colorSpaceConversion: 'none', premultiplyAlpha: 'none' })
  try {
    const { width, height } = bitmap
    const options: CanvasRenderingContext2DSettings = { willReadFrequently: true }
    // Falls back to a canvas element where `OffscreenCanvas` does not exist.
    const context =
      typeof OffscreenCanvas === 'undefined'
        ? createCanvas(width, height).getContext('2d', options)
        : new OffscreenCanvas(width, height).getContext('2d', options)
    if (!context) throw new Error('Canvas 2D context is unavailable for LUT decoding')
    context.drawImage(bitmap, 0, 0)
    return context.getImageData(0, 0, width, height)
  } finally {
    // Frees the bitmap's memory now, also when reading the pixels throws.
    bitmap.close()
  }
}

function createCanvas(width: number, height: number): HTMLCanvasElement {
  return Object.assign(document.createElement('canvas'), { width, height })
}
