/*
 * Reduces an unknown value to a pose patch that holds only the fields it validly sets.
 */
import { clamp01 } from '@engine/base/numbers'
import type { CharacterPosePatch } from '@engine/types/character'
import { readNumeric, readRecord } from '../read'

/**
 * The destructuring below goes by position, so the order here must match it.
 */
const NUMERIC_FIELDS = ['x', 'y', 'depth', 'layer', 'scale', 'rotation', 'alpha']

/** The valid fields of a pose, whose numbers may be written as text; undefined when there are none. */
export function normalizeCharacterPosePatch(value: unknown): CharacterPosePatch | undefined {
  const record = readRecord(value)
  const [x, y, depth, layer, scale, rotation, alpha] = NUMERIC_FIELDS.map((field) => readNumeric(record[field]))
  const patch: CharacterPosePatch = {}
  if (x !== undefined) patch.x = x
  if (y !== undefined) patch.y = y
  // Zero and negative values are dropped, not raised to a minimum; `scale` is treated alike.
  if (depth !== undefined && depth > 0) patch.depth = depth
  if (layer !== undefined) patch.layer = Math.round(layer)
  if (scale !== undefined && scale > 0) patch.scale = scale
  if (rotation !== undefined) patch.rotation = rotation
  if (alpha !== undefined) patch.alpha = clamp01(alpha)
  if (typeof record.flipX === 'boolean') patch.flipX = record.flipX
  // Keys are counted, not values, so a patch of just `x: 0` or `flipX: false` is kept.
  return Object.keys(patch).length > 0 ? patch : undefined
}
