export const UI_LENS_NOISE_TILE_SIZE = 128
const SCANLINE_TILE_HEIGHT = 16
const JITTER_STRIP_COARSE_ROWS = 64
const JITTER_STRIP_BANDS_PER_ROW = 10
const JITTER_TEAR_CHANCE = 0.06
/** The value of a displacement map that moves nothing. */
const NEUTRAL = 128

/** PNG data addresses; empty where the page cannot paint. */
export interface UILensFilterAssets {
  noiseTile: string
  scanlineTile: string
  jitterStrip: string
}

let painted: UILensFilterAssets | undefined

/** Painted once for the page. */
export function getUILensFilterAssets(): UILensFilterAssets {
  painted ??= { noiseTile: createNoiseTile(), scanlineTile: createScanlineTile(), jitterStrip: createJitterStrip() }
  return painted
}

const randomBelow = (limit: number) => Math.floor(Math.random() * limit)
const grey = (value: number) => [value, value, value]

function createNoiseTile(): string {
  return paintImage(UI_LENS_NOISE_TILE_SIZE, UI_LENS_NOISE_TILE_SIZE, () => grey(randomBelow(256)))
}

function createScanlineTile(): string {
  return paintImage(1, SCANLINE_TILE_HEIGHT, (y) =>
    grey(Math.round((Math.sin(((y + 0.5) / SCANLINE_TILE_HEIGHT) * 2 * Math.PI) * 0.5 + 0.5) * 255)),
  )
}

/** Red moves a row sideways, and differs from neutral only in the few torn rows. */
function createJitterStrip(): string {
  const torn = Array.from({ length: JITTER_STRIP_COARSE_ROWS }, () => Math.random() < JITTER_TEAR_CHANCE)
  if (!torn.includes(true)) torn[randomBelow(torn.length)] = true
  return paintImage(1, torn.length * JITTER_STRIP_BANDS_PER_ROW, (y) => [
    torn[Math.floor(y / JITTER_STRIP_BANDS_PER_ROW)] ? randomBelow(256) : NEUTRAL,
    NEUTRAL,
    NEUTRAL,
  ])
}

/** `colorInRow` is asked for every pixel. */
function paintImage(width: number, height: number, colorInRow: (y: number) => number[]): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')
  if (!context) return ''
  const image = context.createImageData(width, height)
  image.data.fill(255)
  for (let pixel = 0; pixel < width * height; pixel++) image.data.set(colorInRow(Math.floor(pixel / width)), pixel * 4)
  context.putImageData(image, 0, 0)
  return canvas.toDataURL('image/png')
}
