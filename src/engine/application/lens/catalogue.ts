import type { LensEffectEntry } from '@engine/types/lens'
import { vignetteEffect } from './effects/vignette'
import { type AssetReader, createLutEffect } from './lut/lut-effect'

/**
 * The lens effects of one engine, in the order in which their filters are chained. This module and all it imports
 * are fetched when a game first uses a lens, so nothing else may import them.
 */
export function createLensCatalogue(readAsset: AssetReader): LensEffectEntry[] {
  return [vignetteEffect, createLutEffect(readAsset)]
}
