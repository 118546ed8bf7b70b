import { clamp01, isFiniteNumber } from '@engine/base/numbers'
import type { CharacterPosePatch } from '@engine/types/character'
import { readRecord } from '../read'

/** The valid fields of a pose; nothing when there are none. */
export function normalizeCharacterPosePatch(value: unknown): CharacterPosePatch | undefined {
  const { x, y, depth, layer, scale, rotation, alpha, flipX } = readRecord(value)
  const patch: CharacterPosePatch = {}
  if (isFiniteNumber(x)) patch.x = x
  if (isFiniteNumber(y)) patch.y = y
  if (isFiniteNumber(depth) && depth > 0) patch.depth = depth
  if (isFiniteNumber(layer)) patch.layer = Math.round(layer)
  if (isFiniteNumber(scale) && scale > 0) patch.scale = scale
  if (isFiniteNumber(rotation)) patch.rotation = rotation
  if (isFiniteNumber(alpha)) patch.alpha = clamp01(alpha)
  if (typeof flipX === 'boolean') patch.flipX = flipX
  return Object.keys(patch).length > 0 ? patch : undefined
}
