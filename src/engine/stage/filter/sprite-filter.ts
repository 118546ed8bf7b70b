/*
 * Lets an authored set of options drive a renderer's filter. The constructor keeps a copy of the
 * options and writes them to the filter field by field. A tween reads that copy as its start and
 * returns interpolated options without applying them; they take effect through `setFilterData`.
 * The base `setFilterData` leaves the copy as it was, so a subclass whose new values should become
 * the next start has to merge them in itself.
 */
import { lerp, positiveOr } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import type { QEVSpriteFilterType } from '@engine/types/kinds'
import type { SpriteFilter, SpriteFilterOptions, StageSprite } from '@engine/types/sprite'
import type { Filter } from 'pixi.js'

export function usableResolution(resolution: number): number {
  return positiveOr(resolution, 1)
}

/**
 * Looks at the first entry alone, so an empty list does not count, and `interpolate` then returns
 * the target outright.
 */
export function isNumberList(value: unknown): value is number[] {
  return Array.isArray(value) && typeof value[0] === 'number'
}

/** A picture effect on a stage sprite: a renderer filter with the authored options that it was made from. */
export abstract class QEVSpriteFilter<RawFilter extends Filter = Filter> implements SpriteFilter {
  readonly maskConfig = undefined
  /** Where an interpolation starts. */
  protected options: SpriteFilterOptions

  /** `fields` are the options that the renderer's filter takes under the same name. */
  constructor(
    private readonly type: QEVSpriteFilterType,
    protected readonly filter: RawFilter,
    options: SpriteFilterOptions,
    private readonly fields: readonly (keyof RawFilter & string)[],
  ) {
    this.options = { ...options }
    this.write(options)
  }

  get continuous(): boolean {
    return false
  }

  filterType(): QEVSpriteFilterType {
    return this.type
  }

  rawFilter(): RawFilter {
    return this.filter
  }

  setResolution(resolution: number): void {
    this.filter.resolution = usableResolution(resolution)
  }

  getFilterData(): Readonly<SpriteFilterOptions> {
    return this.options
  }

  setFilterData(data: SpriteFilterOptions): void {
    this.write(data)
  }

  onTweenUpdateFilterOptions(progress: number, target: SpriteFilterOptions): SpriteFilterOptions {
    return Object.fromEntries(Object.entries(target).map(([key, to]) => [key, this.interpolate(key, to, progress)]))
  }

  onUpdate(_sprite: StageSprite, _delta: number): void {}

  cleanup(): void {}

  protected lerp(_key: string, from: number, to: number, progress: number): number {
    return lerp(from, to, progress)
  }

  /** Also runs during construction, before a subclass has its own fields. */
  protected write(data: SpriteFilterOptions): void {
    for (const field of this.fields) {
      const value = data[field]
      // An absent or null option leaves the filter's present value, so partial data will do, while
      // 0 and false are written.
      if (value !== undefined && value !== null) Reflect.set(this.filter, field, value)
    }
  }

  /**
   * The result has as many entries as the start: from [0, 10] to [4] at 0.5 gives [2, 10], as an
   * entry without a target stays put.
   */
  private interpolate(key: string, to: unknown, progress: number): unknown {
    const from = ownValue(this.options, key)
    if (typeof from === 'number') {
      if (typeof to === 'number') return this.lerp(key, from, to, progress)
    } else if (isNumberList(from)) {
      if (isNumberList(to)) return from.map((start, index) => this.lerp(key, start, to[index] ?? start, progress))
    } else {
      // Strings, booleans and options without a start take the target at once, whatever the
      // progress.
      return to
    }
    throw new Error(`Target option for key [${key}] does not match the type of current option.`)
  }
}
