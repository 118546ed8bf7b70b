import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { type Container, Texture } from 'pixi.js'
import type { LateTextures, TextureWaiter } from './late-textures'
import { LensFilter, type LensFilterOptions, type LensUniforms } from './lens-filter'

interface TexturedLensFilterOptions<Uniforms extends LensUniforms> extends LensFilterOptions<Uniforms> {
  /** The name under which the fragment program reads the texture. It is declared like the uniforms. */
  sampler: string
  textures: LateTextures
  /** Redrawn when a texture arrives. */
  container: Container
}

/**
 * A lens filter that reads a texture which may arrive late, or never. Until it is there `uTextureReady` is 0, and the
 * program must leave the picture as it is. `uTextureAspect` is the texture's width over its height.
 */
export class TexturedLensFilter<Uniforms extends LensUniforms = LensUniforms>
  extends LensFilter<Uniforms & { uTextureReady: number; uTextureAspect: number }>
  implements TextureWaiter
{
  private readonly sampler: string
  private readonly textures: LateTextures
  private readonly container: Container
  private shown?: Texture

  constructor({ sampler, textures, container, ...options }: TexturedLensFilterOptions<Uniforms>) {
    super({
      ...options,
      fragment: `uniform sampler2D ${sampler};\n${options.fragment}`,
      uniforms: { ...options.uniforms, uTextureReady: 0, uTextureAspect: 1 },
      resources: { ...options.resources, [sampler]: Texture.EMPTY.source },
    })
    this.sampler = sampler
    this.textures = textures
    this.container = container
  }

  /** Cheap when the key is the same as before, so `applyParams` may always call it. */
  useTexture(key: string): void {
    this.show(this.textures.request(key, this))
  }

  receiveTexture(texture: Texture): void {
    this.show(texture)
    requestRenderInvalidation(this.container)
  }

  override destroy(): void {
    this.textures.forget(this)
    super.destroy()
  }

  private show(texture: Texture | undefined): void {
    if (texture === this.shown) return
    this.shown = texture
    this.resources[this.sampler] = (texture ?? Texture.EMPTY).source
    Object.assign(this.uniforms, {
      uTextureReady: texture ? 1 : 0,
      uTextureAspect: texture ? texture.width / texture.height : 1,
    })
  }
}
