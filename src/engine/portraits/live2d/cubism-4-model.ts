import type { PortraitRect } from '@engine/types/portrait'
import { type Container, ImageSource, Rectangle, Texture } from 'pixi.js'
import { CubismRig } from './cubism-library'
import type { Live2DModelSettings } from './in-memory-model'
import type { ModelDisplay } from './model-display'
import type { ModelImage } from './model-images'
import { releaseAfterLoadFailure, runAllReleaseSteps } from './release-steps'

/** The model of a Core before R5: the library draws it straight into the renderer that it stands in. */
export class Cubism4ModelDisplay implements ModelDisplay {
  readonly object: Container
  /** The model's canvas. The library's own bounds follow the meshes, so a character's size would follow its pose. */
  readonly bounds: PortraitRect
  /** Made here and not by Pixi's `Assets`, whose cache would keep them after the model is gone. */
  private readonly textures: Texture[]

  static async create(settings: Live2DModelSettings): Promise<Cubism4ModelDisplay> {
    const rig = await CubismRig.load(settings)
    try {
      return new Cubism4ModelDisplay(rig, await rig.loadImages())
    } catch (error) {
      releaseAfterLoadFailure(() => rig.destroy())
      throw error
    }
  }

  private constructor(
    readonly rig: CubismRig,
    images: ModelImage[],
  ) {
    const { width, height } = rig.laidOutCanvas
    this.bounds = { x: 0, y: 0, width, height }
    this.textures = images.map(
      ({ image }) => new Texture({ source: new ImageSource({ resource: image, autoGenerateMipmaps: true }) }),
    )
    this.object = rig.createStageObject(this.textures)
    this.object.boundsArea = new Rectangle(0, 0, width, height)
  }

  update(elapsedMs: number): void {
    this.rig.advance(elapsedMs)
  }

  destroy(): void {
    runAllReleaseSteps(() => this.object.destroy(), ...this.textures.map((texture) => () => texture.destroy(true)))
  }
}
