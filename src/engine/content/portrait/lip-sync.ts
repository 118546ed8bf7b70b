import type { LipSyncShape } from '@engine/types/portrait'
import type { LipSyncMouth } from '@engine/types/portrait-display'

/** A drawn mouth is either open or shut; below this openness, shut is the nearer of the two. */
const LEAST_VISIBLE_OPENNESS = 0.15

/** What stands in for a shape nobody drew: the vowel that looks most alike, then the plain open mouth. */
const FALLBACK_SHAPES: Record<LipSyncShape, readonly LipSyncShape[]> = {
  closed: [],
  open: ['a', 'o', 'e', 'i', 'u'],
  a: ['open'],
  i: ['e', 'open'],
  u: ['o', 'open'],
  e: ['i', 'open'],
  o: ['u', 'open'],
}

/** The one shape that a mouth made of separate pictures shows for a sample. */
export function discreteLipSyncShape({ openness, shape }: LipSyncMouth): LipSyncShape {
  return openness >= LEAST_VISIBLE_OPENNESS ? shape : 'closed'
}

export function resolveLipSyncShapeAsset<Asset>(
  shape: LipSyncShape,
  lookup: (shape: LipSyncShape) => Asset | undefined,
): Asset | undefined {
  for (const candidate of [shape, ...FALLBACK_SHAPES[shape]]) {
    const asset = lookup(candidate)
    if (asset !== undefined) return asset
  }
  return undefined
}
