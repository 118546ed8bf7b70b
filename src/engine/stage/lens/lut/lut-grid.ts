import { clamp01 } from '@engine/base/numbers'
import { BufferImageSource, Texture } from 'pixi.js'
import { type LutTable, type Rgb, sampleLutTable } from './lut-table'

export const LUT_GRID_LEVELS = 64
const LUT_GRID_TILES = 8
export const LUT_GRID_IMAGE_SIZE = LUT_GRID_LEVELS * LUT_GRID_TILES
export const LUT_GRID_TOP_LEVEL = LUT_GRID_LEVELS - 1

/**
 * The one form in which every LUT reaches the renderer: RGBA rows of 8 × 8 tiles, one tile for each level of blue,
 * with red across and green down. `colorAt` is given the three levels, 0 to 63, and fills `out` with values of 0 to 1.
 */
export function bakeLutGrid(colorAt: (red: number, green: number, blue: number, out: Rgb) => void): Uint8Array {
  const grid = new Uint8Array(LUT_GRID_IMAGE_SIZE ** 2 * 4).fill(255)
  const color: Rgb = [0, 0, 0]
  for (let blue = 0; blue < LUT_GRID_LEVELS; blue++) {
    const left = (blue % LUT_GRID_TILES) * LUT_GRID_LEVELS
    const top = Math.floor(blue / LUT_GRID_TILES) * LUT_GRID_LEVELS
    for (let green = 0; green < LUT_GRID_LEVELS; green++) {
      let index = ((top + green) * LUT_GRID_IMAGE_SIZE + left) * 4
      for (let red = 0; red < LUT_GRID_LEVELS; red++, index += 4) {
        colorAt(red, green, blue, color)
        grid[index] = toByte(color[0])
        grid[index + 1] = toByte(color[1])
        grid[index + 2] = toByte(color[2])
      }
    }
  }
  return grid
}

function toByte(value: number): number {
  return Math.floor(clamp01(value) * 255 + 0.5)
}

export function bakeLutTableToGrid(table: LutTable): Uint8Array {
  return bakeLutGrid((red, green, blue, out) =>
    sampleLutTable(table, red / LUT_GRID_TOP_LEVEL, green / LUT_GRID_TOP_LEVEL, blue / LUT_GRID_TOP_LEVEL, out),
  )
}

export function createLutGridTexture(grid: Uint8Array, label: string): Texture {
  const source = new BufferImageSource({
    label,
    resource: grid,
    width: LUT_GRID_IMAGE_SIZE,
    height: LUT_GRID_IMAGE_SIZE,
    format: 'rgba8unorm',
    scaleMode: 'linear',
    addressMode: 'clamp-to-edge',
    alphaMode: 'no-premultiply-alpha',
    autoGenerateMipmaps: false,
  })
  return new Texture({ source })
}
