/*
 * Answers which layer of a portrait lies under a point. A part has to be visible, cover the point
 * and be opaque enough there once the alphas of its ancestors and their filters are counted.
 * Opacity comes from a mask that is read from the texture source at the first pick and kept until
 * the source reports an update.
 */
import { filtersOf } from '@engine/application/render/filter-list'
import { isUsableTexture } from '@engine/application/render/usable-texture'
import { unlessFailing } from '@engine/base/errors'
import { isFiniteNumber } from '@engine/base/numbers'
import type { PortraitPoint } from '@engine/types/portrait'
import type { Container, Texture, TextureSource } from 'pixi.js'
import type { PartView } from './part-view'

/** What is fainter than this cannot be picked. */
const LEAST_PICKED_ALPHA = 0.05

/**
 * One byte per physical pixel, row by row from the top.
 */
interface AlphaMask {
  width: number
  height: number
  alpha: Uint8Array
}

/** Finds the part that is drawn at a point, by the opacity of its picture there. */
export class PartPicker {
  /** `undefined` for a picture that cannot be read. A mask lasts until its picture changes. */
  private readonly masks = new Map<TextureSource, AlphaMask | undefined>()

  /** `parts` are bottom first. Returns the layer's id. */
  pick(content: Container, parts: readonly PartView[], point: PortraitPoint): string | null {
    const contentAlpha = effectiveWorldAlpha(content)
    const isHit = (part: PartView) => {
      // A hidden part or an unusable texture counts as alpha 0, so neither its geometry nor its
      // mask is looked at.
      const alpha = part.object.visible && isUsableTexture(part.texture) ? contentAlpha * part.object.alpha : 0
      const uv = alpha > LEAST_PICKED_ALPHA ? part.sourceUV(point) : undefined
      return uv !== undefined && alpha * this.opacityAt(part.texture, uv) > LEAST_PICKED_ALPHA
    }
    // Searches from the end, so the topmost part wins.
    return parts.findLast(isHit)?.layer.id ?? null
  }

  destroy(): void {
    // The sources can outlive the picker, so its listeners have to go.
    for (const source of this.masks.keys()) source.off('update', this.forget)
    this.masks.clear()
  }

  /**
   * An arrow property, so that `once` and `off` get the same function with `this` bound.
   */
  private readonly forget = (source: TextureSource): void => void this.masks.delete(source)

  private opacityAt({ source, frame }: Texture, uv: PortraitPoint): number {
    // Asks for the key and not the value: a source that could not be read is stored as `undefined`
    // and must not be read again at each pick.
    if (!this.masks.has(source)) {
      this.masks.set(
        source,
        unlessFailing(() => readTextureAlphaMask(source)),
      )
      source.once('update', this.forget)
    }
    const mask = this.masks.get(source)
    // Without a mask the whole picture counts as opaque, so the part can still be picked by its
    // shape.
    if (!mask) return 1
    // Goes from a fraction of the frame to a mask column. With a frame at 64 that is 64 wide, in a
    // source and mask of 128, the fraction 0.25 gives 64 + 16 = 80.
    const column = Math.floor(((frame.x + uv.x * frame.width) * mask.width) / source.width)
    const row = Math.floor(((frame.y + uv.y * frame.height) * mask.height) / source.height)
    // A column past the end would read from the next row. A row past the end finds no byte and
    // gives 0.
    return column < mask.width ? (mask.alpha[row * mask.width + column] ?? 0) / 255 : 0
  }
}

/** A stage sprite fades a layered portrait with a filter, so the filters' alphas count too. */
function effectiveWorldAlpha(object: Container | null): number {
  if (!object) return 1
  if (!object.visible || !object.renderable) return 0
  let alpha = object.alpha * effectiveWorldAlpha(object.parent)
  for (const filter of filtersOf(object)) {
    if (filter.enabled && 'alpha' in filter && isFiniteNumber(filter.alpha)) alpha *= filter.alpha
  }
  return alpha
}

function readTextureAlphaMask(source: TextureSource): AlphaMask | undefined {
  const { pixelWidth: width, pixelHeight: height, resource } = source
  const pixels = resource instanceof Uint8Array ? resource : drawnPixels(resource, width, height)
  // Too few bytes for four per pixel means another format, in which the alpha could not be found.
  if (!pixels || pixels.length < width * height * 4) return undefined
  return { width, height, alpha: Uint8Array.from({ length: width * height }, (_, at) => pixels[4 * at + 3] ?? 0) }
}

function drawnPixels(picture: CanvasImageSource, width: number, height: number): Uint8ClampedArray | undefined {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  try {
    const context = canvas.getContext('2d', { willReadFrequently: true })
    context?.drawImage(picture, 0, 0, width, height)
    // The browser throws here for a picture from another origin that it may not read; the caller
    // turns that into a missing mask.
    return context?.getImageData(0, 0, width, height).data
  } finally {
    // Gives the canvas memory back at once. The returned pixels are a copy and stay valid.
    canvas.width = canvas.height = 0
  }
}
