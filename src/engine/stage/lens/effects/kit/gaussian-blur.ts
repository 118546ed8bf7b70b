import { BlurFilter } from 'pixi.js'
import '@engine/application/render/renderer-defaults'

const GAUSSIAN_QUALITY = 4

/** The renderer's blur without padding, which would fade the frame's edges and move every other lens's frame. */
export class GaussianBlurFilter extends BlurFilter {
  constructor() {
    super({ strength: 0, quality: GAUSSIAN_QUALITY })
    this.repeatEdgePixels = true
  }

  override destroy(): void {
    this.blurXFilter.destroy()
    this.blurYFilter.destroy()
    super.destroy()
  }
}
