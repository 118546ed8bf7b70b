/*
 * Loads the pictures for a portrait's layers and cuts them to the rectangles that their options
 * ask for. `load` leases the textures, checks each and builds the list of frames per option;
 * `frameOf` then looks frames up without waiting. The instance owns both the leases and the crops,
 * and `release` ends both.
 */
import { isUsableTexture } from '@engine/application/render/usable-texture'
import { differentialPortraitAssetPaths } from '@engine/content/portrait/differential'
import type { AssetsServerSystemApi, TextureAcquisition } from '@engine/types/assets'
import type { DifferentialPortraitLayer, DifferentialPortraitOption, PortraitRect } from '@engine/types/portrait'
import { Rectangle, Texture } from 'pixi.js'

/** The pictures of every option of a portrait, resident until `release`. */
export class PartTextures {
  /**
   * Keyed by the option object itself, so a lookup needs the same object that was loaded and not a
   * copy of it.
   */
  private readonly frames = new Map<DifferentialPortraitOption, Texture[]>()
  private readonly crops: Texture[] = []

  private constructor(private readonly leases: readonly TextureAcquisition[]) {}

  /** All or nothing: a failure leaves no texture leased. */
  static async load(layers: DifferentialPortraitLayer[], assets: AssetsServerSystemApi): Promise<PartTextures> {
    const paths = differentialPortraitAssetPaths({ layers })
    const leases = await assets.acquireTextures(paths, { usage: 'display' })
    const parts = new PartTextures(leases)
    try {
      // The leases come in the order of the paths, so the index pairs them.
      const pictures = new Map(paths.map((path, index) => [path, usable(leases[index]?.texture, path)]))
      for (const option of layers.flatMap(({ options }) => options)) parts.cutFrames(option, pictures)
      return parts
    } catch (error) {
      // Also destroys the crops that were cut before the failure.
      parts.release()
      throw error
    }
  }

  /** The index -1, for a single image, gives the first. */
  frameOf(option: DifferentialPortraitOption, frameIndex: number): Texture {
    // An unknown option or an index past the last frame gives the empty texture.
    return this.frames.get(option)?.[Math.max(0, frameIndex)] ?? Texture.EMPTY
  }

  release(): void {
    // Emptying the list keeps a second call from destroying a crop twice. Destroying a crop leaves
    // its source alone, which belongs to the lease.
    for (const crop of this.crops.splice(0)) crop.destroy()
    for (const lease of this.leases) lease.release()
  }

  private cutFrames(option: DifferentialPortraitOption, pictures: ReadonlyMap<string, Texture>): void {
    // Frames take the place of the single image, and a source rectangle is cut from each of them.
    const paths = option.frames?.length ? option.frames : [option.assetPath]
    const frames = paths.map((path) => {
      const picture = usable(pictures.get(path), path)
      return option.sourceRect ? this.crop(picture, option.sourceRect, path) : picture
    })
    this.frames.set(option, frames)
  }

  private crop({ source, frame, orig }: Texture, { x, y, width, height }: PortraitRect, path: string): Texture {
    // Measured in authored pixels. A rectangle may touch the edge, but one without an area is
    // refused.
    const isInside = x >= 0 && y >= 0 && width > 0 && height > 0 && x + width <= orig.width && y + height <= orig.height
    if (!isInside) throw new Error(`Differential portrait source rectangle is out of bounds: ${path}`)
    // A picture that was shrunk for the device keeps its authored size in `orig`.
    const scaleX = frame.width / orig.width
    const scaleY = frame.height / orig.height
    // If a picture authored 200 wide is held at 100, the scale is 0.5, and a cut at 60 of width 50
    // reads 25 pixels from 30 on. `orig` stays 50, so the layout does not notice the shrinking.
    const crop = new Texture({
      source,
      frame: new Rectangle(frame.x + x * scaleX, frame.y + y * scaleY, width * scaleX, height * scaleY),
      orig: new Rectangle(0, 0, width, height),
    })
    this.crops.push(crop)
    return crop
  }
}

function usable(texture: Texture | undefined, path: string): Texture {
  if (!isUsableTexture(texture)) throw new Error(`Differential portrait texture failed: ${path}`)
  return texture
}
