/*
 * Lays a soft glow over the picture. `apply` draws the highlights into a small pooled texture,
 * blurs them into a second one, and then screens that over the unchanged input. The camera's
 * intensity acts on the last step alone. The pooled textures are borrowed for one `apply`, while
 * the two helper filters live as long as the bloom filter and are destroyed with it.
 */
import { StageFilter } from '@engine/application/render/stage-filter'
import type { LensEffectEntry } from '@engine/types/lens'
import { type FilterSystem, type RenderSurface, Texture, TexturePool } from 'pixi.js'
import { LensFilter } from '../lens-filter'
import { aboveZero, ranged } from './kit/camera-values'
import { GaussianBlurFilter } from './kit/gaussian-blur'
import { SHADER_FUNCTIONS } from './kit/shader-functions'

/** A glow has no detail, so its many passes can work on a sixteenth of the pixels. */
const GLOW_RESOLUTION = 0.25
/** As a share of the frame's height. */
const GLOW_REACH = 0.022

/**
 * A luma up to 0.35 gives no glow, 0.625 gives half and 0.9 gives all. Luma is taken from the
 * straight colour, so that a translucent pixel does not count as dark.
 */
const HIGHLIGHTS_FRAGMENT = `${SHADER_FUNCTIONS}
void main() {
  vec4 source = texture(uTexture, vTextureCoord);
  finalColor = source * smoothstep(0.35, 0.9, luma(straightColor(source)));
}
`

/**
 * The mix towards white is a screen: a source of 0.5 under a glow of 0.4 becomes 0.7.
 */
const BLOOM_FRAGMENT = `
uniform sampler2D uGlow;

void main() {
  vec4 source = texture(uTexture, vTextureCoord);
  vec3 glow = min(texture(uGlow, min(vTextureCoord, uGlowLimit)).rgb * uIntensity, 1.0);
  // The glow around a character brings its own alpha, and so is screened over the scene on the canvas below.
  float glowAlpha = max(glow.r, max(glow.g, glow.b));
  finalColor = mix(source, vec4(1.0), vec4(glow, glowAlpha));
}
`

class BloomFilter extends LensFilter<{ uIntensity: number; uGlowLimit: Float32Array }> {
  private readonly highlights = new StageFilter({ name: 'bloom-highlights', fragment: HIGHLIGHTS_FRAGMENT })
  private readonly blur = new GaussianBlurFilter()

  constructor() {
    super({
      name: 'bloom',
      fragment: BLOOM_FRAGMENT,
      uniforms: { uIntensity: 0, uGlowLimit: new Float32Array(2) },
      resources: { uGlow: Texture.EMPTY.source },
    })
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    const highlights = TexturePool.getAlignedTexture(input, GLOW_RESOLUTION)
    const glow = TexturePool.getAlignedTexture(input, GLOW_RESOLUTION)
    this.highlights.apply(system, input, highlights, true)
    this.blur.strength = input.frame.height * GLOW_REACH
    this.blur.apply(system, highlights, glow, true)

    // The last glow pixel inside the frame; beyond it the pooled texture is empty.
    this.uniforms.uGlowLimit[0] = (input.frame.width - 1 / GLOW_RESOLUTION) / input.source.width
    // One glow pixel spans 1 / 0.25 = 4 units, so a frame 1080 high in a source 2048 high gives
    // 1076 / 2048, about 0.525.
    this.uniforms.uGlowLimit[1] = (input.frame.height - 1 / GLOW_RESOLUTION) / input.source.height
    this.resources.uGlow = glow.source
    super.apply(system, input, output, clear)
    // The filter lets go of the glow before the pool gets it back, since the pool may hand that
    // texture out again as a target to draw on.
    this.resources.uGlow = Texture.EMPTY.source
    TexturePool.returnTexture(highlights)
    TexturePool.returnTexture(glow)
  }

  override destroy(): void {
    this.highlights.destroy()
    this.blur.destroy()
    super.destroy()
  }
}

const readIntensity = ranged('bloomIntensity', 0, 2)

/** Makes the bright parts glow. */
export const bloomEffect: LensEffectEntry<BloomFilter> = {
  id: 'bloom',
  isActive: aboveZero('bloomIntensity'),
  createFilter: () => new BloomFilter(),
  applyParams({ uniforms }, camera) {
    uniforms.uIntensity = readIntensity(camera)
  },
}
