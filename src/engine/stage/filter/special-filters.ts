// Fetched on first use, with the library's filters that it wraps. Import it only with `import()`.

import { retainTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { clamp01 } from '@engine/base/numbers'
import { readNumeric } from '@engine/content/read'
import { QEVSpriteFilterType } from '@engine/types/kinds'
import type { SpriteFilter, SpriteFilterOptions, StageSprite } from '@engine/types/sprite'
import { Texture, TextureSource } from 'pixi.js'
import {
  AdvancedBloomFilter,
  BloomFilter,
  GlitchFilter,
  GodrayFilter,
  MotionBlurFilter,
  OldFilmFilter,
  OutlineFilter,
  RGBSplitFilter,
  SimpleLightmapFilter,
} from './filter-library'
import { isNumberList, QEVSpriteFilter } from './sprite-filter'

/**
 * Divides the delta of an update: a delta of 50 moves the rays' time on by 0.5.
 */
const GODRAY_FRAMES_PER_TIME_UNIT = 100

/**
 * Quality and kernel size go only to the library's constructor, and the authored blur is passed on
 * under the name strength.
 */
class BloomSpriteFilter extends QEVSpriteFilter<BloomFilter> {
  constructor(options: SpriteFilterOptions) {
    const filter = new BloomFilter({
      quality: readNumeric(options.quality) ?? BloomFilter.DEFAULT_OPTIONS.quality,
      kernelSize: readNumeric(options.kernelSize) ?? BloomFilter.DEFAULT_OPTIONS.kernelSize,
    })
    super(QEVSpriteFilterType.Bloom, filter, options, ['strength', 'resolution'])
  }

  protected override write(data: SpriteFilterOptions): void {
    const { blur } = data
    // A single number is passed through, [4, 8] becomes x 4 and y 8, and [4] uses 4 for both axes.
    // Strength comes after the spread, so a strength in the data itself is overridden by what blur
    // gives.
    super.write({ ...data, strength: isNumberList(blur) ? { x: blur[0], y: blur[1] ?? blur[0] } : blur })
  }

  protected override lerp(key: string, from: number, to: number, progress: number): number {
    // The kernel size is fixed when the filter is built. Equal ends may pass, so an animation from
    // 5 to 5 can still change the blur, while 5 to 7 throws.
    if (key === 'kernelSize' && from !== to) throw new Error('kernelSize is not supported in linearInterpolate.')
    return super.lerp(key, from, to, progress)
  }
}

class AdvancedBloomSpriteFilter extends QEVSpriteFilter<AdvancedBloomFilter> {
  constructor(options: SpriteFilterOptions) {
    const fields = ['threshold', 'bloomScale', 'brightness', 'blur', 'quality', 'kernels', 'pixelSize'] as const
    super(QEVSpriteFilterType.AdvancedBloom, new AdvancedBloomFilter(), options, fields)
  }

  /** The pooled texture that it last drew with would keep the filter alive, and an animation makes one every frame. */
  override cleanup(): void {
    // An empty source takes the place of the pooled texture, which ends the filter's tie to it.
    this.filter.resources.uMapTexture = new TextureSource()
  }
}

class OldFilmSpriteFilter extends QEVSpriteFilter<OldFilmFilter> {
  constructor(options: SpriteFilterOptions) {
    super(QEVSpriteFilterType.OldFilm, new OldFilmFilter(), options, [
      'sepia',
      'noise',
      'noiseSize',
      'scratch',
      'scratchDensity',
      'scratchWidth',
      'vignetting',
      'vignettingAlpha',
      'vignettingBlur',
      'seed',
    ])
  }
}

/**
 * The sample size is set only at construction and is not among the fields handed to the base
 * class.
 */
class GlitchSpriteFilter extends QEVSpriteFilter<GlitchFilter> {
  constructor(options: SpriteFilterOptions) {
    const filter = new GlitchFilter({ sampleSize: readNumeric(options.sampleSize) ?? GlitchFilter.defaults.sampleSize })
    const fields = ['average', 'minSize', 'slices', 'offset', 'direction', 'fillMode', 'seed'] as const
    super(QEVSpriteFilterType.Glitch, filter, options, [...fields, 'red', 'green', 'blue'])
    // Has to follow super, since the slices are generated from the options that are in place by
    // then.
    filter.refresh()
  }

  /** An animation makes a new filter every frame, and nothing else would free their slice maps. */
  override cleanup(): void {
    this.filter.texture.source.unload()
  }

  protected override lerp(key: string, from: number, to: number, progress: number): number {
    // The number of slices determines how the map is divided, so two different counts have no
    // usable steps between them. Equal counts pass, which lets the other options animate.
    if (key === 'slices' && from !== to) throw new Error('Interpolating slices will cause unexpected rendering result.')
    return super.lerp(key, from, to, progress)
  }
}

export class GodraySpriteFilter extends QEVSpriteFilter<GodrayFilter> {
  constructor(options: SpriteFilterOptions) {
    const fields = ['angle', 'gain', 'lacunarity', 'parallel', 'time', 'center', 'alpha'] as const
    super(QEVSpriteFilterType.Godray, new GodrayFilter(), options, fields)
  }

  /**
   * The picture changes with time even when no option does. A masked filter passes this flag on
   * from its inner filter.
   */
  override get continuous(): boolean {
    return true
  }

  override onUpdate(_sprite: StageSprite, delta: number): void {
    // Adds to the current value, so an authored time serves as the starting point.
    this.filter.time += delta / GODRAY_FRAMES_PER_TIME_UNIT
  }
}

/**
 * The channel offsets can be pairs, which are interpolated per component, as from [-10, 0] to [30,
 * 4].
 */
class RGBSpliterSpriteFilter extends QEVSpriteFilter<RGBSplitFilter> {
  constructor(options: SpriteFilterOptions) {
    super(QEVSpriteFilterType.RGBSpliter, new RGBSplitFilter(), options, ['red', 'green', 'blue'])
  }
}

class SimpleLightmapSpriteFilter extends QEVSpriteFilter<SimpleLightmapFilter> {
  /** The map stays in use after the sprite has moved on to another picture. */
  private readonly releaseLightMap: () => void

  /**
   * The map is the texture that the sprite has when the filter is built; a later change of the
   * sprite's picture does not replace it.
   */
  constructor(lightMap: Texture, options: SpriteFilterOptions) {
    super(QEVSpriteFilterType.SimpleLightmap, new SimpleLightmapFilter({ lightMap }), options, ['color', 'alpha'])
    // Takes a hold on the map that cleanup must give back. Without that call the texture would
    // stay retained after the filter is gone.
    this.releaseLightMap = retainTextureResidency(lightMap)
  }

  override cleanup(): void {
    // While bound, the map keeps the filter alive and cannot be destroyed without a warning.
    this.filter.lightMap = new Texture()
    // Comes after the unbinding above, because giving up the hold may let the texture be
    // destroyed, and by then the filter must no longer refer to it.
    this.releaseLightMap()
  }
}

export class OutlineSpriteFilter extends QEVSpriteFilter<OutlineFilter> {
  constructor(options: SpriteFilterOptions) {
    // Quality is compiled into the program. In whole samples, an animation of it does not compile one per frame.
    const { MAX_SAMPLES, DEFAULT_OPTIONS } = OutlineFilter
    // A missing quality takes the library's default, or 0 if there is none. Clamping keeps the
    // sample count between zero and MAX_SAMPLES.
    const quality = clamp01(readNumeric(options.quality) ?? DEFAULT_OPTIONS.quality ?? 0)
    // If MAX_SAMPLES is 100, a quality of 0.333 becomes 33 samples and is passed as 0.33. Nearby
    // qualities thus share one compiled program.
    const filter = new OutlineFilter({ quality: Math.round(quality * MAX_SAMPLES) / MAX_SAMPLES })
    super(QEVSpriteFilterType.Outline, filter, options, ['thickness', 'color', 'alpha', 'knockout'])
  }
}

/**
 * Unlike in the bloom filter, the kernel size is an ordinary field here, and this class puts no
 * guard of its own on animating it.
 */
class MotionBlurSpriteFilter extends QEVSpriteFilter<MotionBlurFilter> {
  constructor(options: SpriteFilterOptions) {
    super(QEVSpriteFilterType.MotionBlur, new MotionBlurFilter(), options, ['velocity', 'kernelSize', 'offset'])
  }
}

/**
 * Chooses the class for a type that the filter system does not build itself. Only the lightmap
 * needs the sprite; the others are made from their options alone.
 */
export function buildSpecialFilter(
  type: QEVSpriteFilterType,
  sprite: StageSprite,
  options: SpriteFilterOptions,
): SpriteFilter | undefined {
  switch (type) {
    case QEVSpriteFilterType.Bloom:
      return new BloomSpriteFilter(options)
    case QEVSpriteFilterType.AdvancedBloom:
      return new AdvancedBloomSpriteFilter(options)
    case QEVSpriteFilterType.OldFilm:
      return new OldFilmSpriteFilter(options)
    case QEVSpriteFilterType.Glitch:
      return new GlitchSpriteFilter(options)
    case QEVSpriteFilterType.Godray:
      return new GodraySpriteFilter(options)
    case QEVSpriteFilterType.RGBSpliter:
      return new RGBSpliterSpriteFilter(options)
    case QEVSpriteFilterType.SimpleLightmap:
      // During a seek the sprite hides the texture that is to be the map.
      sprite.forceLoadTexture()
      // The texture must be read after the forced load; read earlier during a seek, it would not
      // be the real picture. The filter then retains it by itself.
      return new SimpleLightmapSpriteFilter(sprite.texture, options)
    case QEVSpriteFilterType.Outline:
      return new OutlineSpriteFilter(options)
    case QEVSpriteFilterType.MotionBlur:
      return new MotionBlurSpriteFilter(options)
    default:
      // For a type without a class here the caller attaches nothing, though addFilter has by then
      // removed an older filter of that type.
      return undefined
  }
}
