/*
 * Reads a crossfade's duration in milliseconds, treating a missing or non-positive one as no
 * crossfade and cutting a long one, so 15000 gives 10000.
 */
import { positiveOr } from '@engine/base/numbers'
import type { ExpressionCrossfade } from '@engine/types/character'
import { readRecord } from '../read'

const PORTRAIT_CROSSFADE_MAX_DURATION_MS = 10_000

/** Returns undefined when the change is a cut. */
export function normalizePortraitCrossfade(value: unknown): ExpressionCrossfade | undefined {
  const durationMs = positiveOr(readRecord(value).durationMs, 0)
  return durationMs > 0 ? { durationMs: Math.min(durationMs, PORTRAIT_CROSSFADE_MAX_DURATION_MS) } : undefined
}
