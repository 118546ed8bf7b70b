// The two filters that a sprite's own style is drawn with. The others are in `special-filters.ts`.
import { readNumeric } from '@engine/content/read'
import { QEVSpriteFilterType } from '@engine/types/kinds'
import type { SpriteFilterOptions } from '@engine/types/sprite'
import { AdjustmentFilter, KawaseBlurFilter } from './filter-library'
import { isNumberList, QEVSpriteFilter } from './sprite-filter'

/** The program divides by gamma. */
const SMALLEST_GAMMA = 0.0001

export class AdjustmentSpriteFilter extends QEVSpriteFilter<AdjustmentFilter> {
  constructor(options: SpriteFilterOptions) {
    const fields = ['gamma', 'saturation', 'contrast', 'brightness', 'red', 'green', 'blue', 'alpha'] as const
    super(QEVSpriteFilterType.Adjustment, new AdjustmentFilter(), options, fields)
  }

  override setFilterData(data: SpriteFilterOptions): void {
    super.setFilterData(data)
    Object.assign(this.options, data)
  }

  protected override write(data: SpriteFilterOptions): void {
    super.write(data)
    this.filter.gamma = Math.max(SMALLEST_GAMMA, this.filter.gamma)
  }
}

export class KawaseBlurSpriteFilter extends QEVSpriteFilter<KawaseBlurFilter> {
  constructor(options: SpriteFilterOptions) {
    super(QEVSpriteFilterType.KawaseBlur, new KawaseBlurFilter({ clamp: options.clamp === true }), options, ['quality'])
  }

  override setFilterData(data: SpriteFilterOptions): void {
    super.setFilterData(data)
    Object.assign(this.options, data)
  }

  /** Quality goes first: setting it regenerates the kernels. */
  protected override write(data: SpriteFilterOptions): void {
    super.write(data)
    const strength = readNumeric(data.blur)
    if (isNumberList(data.blur)) {
      this.filter.kernels = [...data.blur]
      // The library makes room around the picture only for kernels of its own making.
      this.filter.padding = Math.ceil(data.blur.reduce((reach, kernel) => reach + kernel + 0.5, 0))
    } else if (strength !== undefined) this.filter.strength = strength
    if (typeof data.padding === 'number') this.filter.padding = data.padding
  }
}
