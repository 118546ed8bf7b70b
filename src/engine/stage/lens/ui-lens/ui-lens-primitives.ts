/*
 * Describes the lens as a flat list of SVG primitives, each naming its result so that later ones
 * can take it as input. Tearing comes first; from the torn picture run two branches, the colour
 * flattened on black and the coverage as grey. The colour is split and textured, then the last
 * step joins the branches again. `PrimitiveChain` collects the list in call order, and a result
 * name must stay unique, as both the inputs and the comparison between renders rely on it.
 */
import type { Point, Rect, Size } from '@engine/base/coordinates'
import { ACTIVATION_EPSILON } from '../lens-filter'
import type { UILensAnimationState } from './ui-lens-animation'
import { UI_LENS_NOISE_TILE_SIZE, type UILensFilterAssets } from './ui-lens-assets'
import type { UILensNoise, UILensParams } from './ui-lens-params'

/**
 * Rows give red, green, blue and alpha; the last number of a row is a constant. The final 1 makes
 * each channel picture opaque.
 */
const CHANNEL_RED = '1 0 0 0 0  0 0 0 0 0  0 0 0 0 0  0 0 0 0 1'
const CHANNEL_GREEN = '0 0 0 0 0  0 1 0 0 0  0 0 0 0 0  0 0 0 0 1'
const CHANNEL_BLUE = '0 0 0 0 0  0 0 0 0 0  0 0 1 0 0  0 0 0 0 1'
const ALPHA_TO_GRAY = '0 0 0 1 0  0 0 0 1 0  0 0 0 1 0  0 0 0 0 1'
/**
 * Black, with an alpha of 1 − red: a coverage of 0.25 becomes an alpha of 0.75.
 */
const GRAY_TO_INVERSE_ALPHA = '0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  -1 0 0 0 1'

export interface UILensFilterPrimitive {
  tag: string
  attrs: Readonly<Record<string, string>>
}

/**
 * The SVG filter over the UI. The colours are worked on as an opaque picture over black, and the UI's coverage is put
 * back at the end, so that the stage still shows through the empty parts.
 */
export function buildUILensFilterPrimitives(
  { size, redOffset, grain, vhs }: UILensParams,
  animation: UILensAnimationState,
  assets: UILensFilterAssets,
): UILensFilterPrimitive[] {
  const chain = new PrimitiveChain(size)
  const noiseTile = (name: string, { cell }: UILensNoise, origin: Point) => {
    const side = UI_LENS_NOISE_TILE_SIZE * cell
    return chain.tile(name, assets.noiseTile, { ...origin, width: side, height: side })
  }
  // With grain alone the offset is 0, and the primitives for the split are left out of the chain.
  const isSplit = Math.abs(redOffset) > ACTIVATION_EPSILON

  let source = 'SourceGraphic'
  if (vhs) {
    // `jitterY` is zero or negative and the strip is higher than the UI, so moving it brings other
    // rows into view.
    const strip = { ...chain.area, y: animation.jitterY, height: vhs.jitterStripHeight }
    source = chain.add('feDisplacementMap', 'jittered', {
      in: source,
      in2: chain.image('jitter', assets.jitterStrip, strip),
      scale: vhs.jitterScale,
      xChannelSelector: 'R',
      yChannelSelector: 'G',
    })
  }
  const black = chain.add('feFlood', 'black', { 'flood-color': '#000', 'flood-opacity': 1, ...chain.area })
  let color = chain.add('feComposite', 'flat', { in: source, in2: black, operator: 'over' })
  if (isSplit) color = splitChannels(chain, color, redOffset)

  // Taken from `source` because `flat` is opaque everywhere, and after the tearing so that
  // coverage moves along with the torn rows.
  let coverage = chain.matrix('coverage-base', source, ALPHA_TO_GRAY)
  if (isSplit) coverage = widenCoverage(chain, coverage, redOffset)
  const uncovered = chain.matrix('inverse-coverage', coverage, GRAY_TO_INVERSE_ALPHA)

  if (vhs) {
    const noise = noiseTile('vhs-noise', vhs.noise, animation.noiseOrigin)
    color = chain.addTexture('vhs-noisy', color, noise, vhs.noise.amount)
    const scanLine = { ...chain.area, y: animation.scanY, height: vhs.scanPeriod }
    color = chain.addTexture('vhs-color', color, chain.tile('vhs-scan', assets.scanlineTile, scanLine), vhs.scanAmount)
  }
  if (grain)
    color = chain.addTexture('grain-color', color, noiseTile('grain', grain, animation.grainOrigin), grain.amount)
  // Subtracting the black picture leaves the colours alone and lowers only alpha: where coverage
  // is 0.25, 1 − 0.75 gives 0.25 back.
  chain.sum('output', color, uncovered, { k3: -1 })
  return chain.primitives
}

function splitChannels(chain: PrimitiveChain, color: string, redOffset: number): string {
  const red = chain.offset('red', chain.matrix('red-base', color, CHANNEL_RED), redOffset)
  // Green stays in place. Being opaque over the whole area, it also fills the alpha where the
  // shifted red and blue leave an empty edge.
  const green = chain.matrix('green', color, CHANNEL_GREEN)
  const blue = chain.offset('blue', chain.matrix('blue-base', color, CHANNEL_BLUE), -redOffset)
  return chain.sum('split', chain.sum('red-green', red, green), blue)
}

/** Makes room for the fringes of red and blue. */
function widenCoverage(chain: PrimitiveChain, coverage: string, redOffset: number): string {
  // Lighten keeps the greatest of the three coverages. Adding them would turn a half-transparent
  // 0.5 into full cover.
  const red = chain.offset('coverage-red', coverage, redOffset)
  const blue = chain.offset('coverage-blue', coverage, -redOffset)
  const redGreen = chain.add('feBlend', 'coverage-red-green', { in: red, in2: coverage, mode: 'lighten' })
  return chain.add('feBlend', 'coverage', { in: blue, in2: redGreen, mode: 'lighten' })
}

/** Each method appends primitives and returns the name of their result. */
class PrimitiveChain {
  readonly primitives: UILensFilterPrimitive[] = []
  readonly area: Rect

  constructor({ width, height }: Size) {
    this.area = { x: 0, y: 0, width, height }
  }

  /** Numbers are rounded, so that a change too small to see writes no attribute. */
  add(tag: string, result: string, values: Record<string, string | number>): string {
    const attrs: Record<string, string> = { result }
    // Three decimals are kept, so 3.66404 and 3.66401 both give "3.664".
    for (const [name, value] of Object.entries(values)) {
      attrs[name] = typeof value === 'number' ? String(Math.round(value * 1000) / 1000) : value
    }
    this.primitives.push({ tag, attrs })
    return result
  }

  image(result: string, href: string, place: Rect): string {
    // The pictures may be stretched freely: the jitter strip is one pixel wide and has to fill the
    // UI's width.
    return this.add('feImage', result, { href, ...place, preserveAspectRatio: 'none' })
  }

  /** The image at that place, repeated over the whole UI. */
  tile(result: string, href: string, place: Rect): string {
    // `place` bounds the image and thereby the tile; the area bounds what is filled with it.
    return this.add('feTile', result, { in: this.image(`${result}-tile`, href, place), ...this.area })
  }

  matrix(result: string, input: string, values: string): string {
    return this.add('feColorMatrix', result, { in: input, type: 'matrix', values })
  }

  offset(result: string, input: string, dx: number): string {
    return this.add('feOffset', result, { in: input, dx, dy: 0 })
  }

  /** k2 × first + k3 × second + k4. */
  sum(result: string, first: string, second: string, { k2 = 1, k3 = 1, k4 = 0 } = {}): string {
    return this.add('feComposite', result, { in: first, in2: second, operator: 'arithmetic', k1: 0, k2, k3, k4 })
  }

  /** color + amount × (texture − 0.5). */
  addTexture(result: string, color: string, texture: string, amount: number): string {
    // With an amount of 0.238 a white speck adds 0.119, a black one takes off 0.119 and mid grey
    // changes nothing. Alpha comes to 1 + amount / 2 and is clamped to 1, so the colour stays
    // opaque.
    return this.sum(result, texture, color, { k2: amount, k4: -amount / 2 })
  }
}
