import { keysOf } from '@engine/base/records'
import type { LayerBase } from '@engine/types/stage'

const BASE_FIELDS = { x: 'baseX', y: 'baseY', scaleX: 'baseScaleX', scaleY: 'baseScaleY' } as const

type PlaceField = keyof typeof BASE_FIELDS
type PlaceValues = Partial<Record<PlaceField, number>>

export function isBaseField(field: string): field is PlaceField {
  return field in BASE_FIELDS
}

/**
 * Carries an animation over when a camera binds its character on the way. From then on it writes the character's base,
 * which holds neither the pan that the character stands under nor the scale of its style.
 */
export class BaseShift {
  private shown?: Record<PlaceField, number>
  /** The base's values as they were when the character got it. */
  private joined?: LayerBase

  /** Takes what the sprite shows while it has no base. */
  note({ x, y, scaleX, scaleY }: Readonly<Record<PlaceField, number>>): void {
    this.shown = { x, y, scaleX, scaleY }
    this.joined = undefined
  }

  /** What the base becomes with values that were meant for the sprite, given the base as it stands. */
  toBase(values: PlaceValues, base: LayerBase | undefined): Partial<LayerBase> {
    this.joined ??= base && { ...base }
    const patch: Partial<LayerBase> = {}
    for (const field of keysOf(BASE_FIELDS)) {
      const value = values[field]
      if (value !== undefined) patch[BASE_FIELDS[field]] = this.shift(field, value)
    }
    return patch
  }

  private shift(field: PlaceField, value: number): number {
    const { shown, joined } = this
    if (!shown || !joined) return value
    const start = joined[BASE_FIELDS[field]]
    if (field === 'x' || field === 'y') return value + start - shown[field]
    return shown[field] === 0 ? value : (value * start) / shown[field]
  }
}
