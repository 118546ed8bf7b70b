import { keysOf } from '@engine/base/records'
import type { LayerBase } from '@engine/types/stage'

const BASE_FIELDS = { x: 'baseX', y: 'baseY', scaleX: 'baseScaleX', scaleY: 'baseScaleY' } as const

type PlaceField = keyof typeof BASE_FIELDS
const PLACE_FIELDS = keysOf(BASE_FIELDS)
type PlaceValues = Partial<Record<PlaceField, number>>

export function isBaseField(field: string): field is PlaceField {
  return field in BASE_FIELDS
}

/**
 * Carries an animation over when a camera binds its character on the way. From then on it writes the character's base,
 * which holds neither the pan that the character stands under nor the scale of its style.
 */
export class BaseShift {
  private readonly shown = { x: 0, y: 0, scaleX: 0, scaleY: 0 }
  private hasShown = false
  /** The base's values as they were when the character got it. */
  private joined: LayerBase | undefined
  /** Reused, because animations write on every frame. The stage director copies it. */
  private readonly patch: Partial<LayerBase> = {}

  /** Takes what the sprite shows while it has no base. */
  note({ x, y, scaleX, scaleY }: Readonly<Record<PlaceField, number>>): void {
    const { shown } = this
    shown.x = x
    shown.y = y
    shown.scaleX = scaleX
    shown.scaleY = scaleY
    this.hasShown = true
    this.joined = undefined
  }

  /** True from the moment at which the character has a base until `join`. */
  get awaitsBase(): boolean {
    return this.hasShown && this.joined === undefined
  }

  join(base: LayerBase | undefined): void {
    this.joined = base
  }

  /** What the base becomes with values that were meant for the sprite. */
  toBase(values: PlaceValues): Partial<LayerBase> {
    for (const field of PLACE_FIELDS) {
      const value = values[field]
      this.patch[BASE_FIELDS[field]] = value === undefined ? undefined : this.shift(field, value)
    }
    return this.patch
  }

  private shift(field: PlaceField, value: number): number {
    const { shown, joined } = this
    if (!joined) return value
    const start = joined[BASE_FIELDS[field]]
    if (field === 'x' || field === 'y') return value + start - shown[field]
    return shown[field] === 0 ? value : (value * start) / shown[field]
  }
}
