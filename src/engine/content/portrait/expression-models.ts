/*
 * Picks the Spine or Live2D model out of an expression's presentation and passes it to the
 * matching normaliser. A missing expression or a presentation of another type gives undefined.
 */
import type { CharacterExpression } from '@engine/types/character-record'
import type { Live2DPortraitConfig, SpinePortraitConfig } from '@engine/types/portrait'
import { normalizeLive2DPortrait } from './live2d'
import { normalizeSpinePortrait } from './spine'

export function resolveExpressionSpinePortrait(
  expression: CharacterExpression | undefined,
): SpinePortraitConfig | undefined {
  const presentation = expression?.presentation
  return presentation?.type === 'spine' ? normalizeSpinePortrait(presentation) : undefined
}

/** The project's Core script, when it names one, replaces the expression's own. */
export function resolveExpressionLive2DPortrait(
  expression: CharacterExpression | undefined,
  coreAssetPath?: string,
): Live2DPortraitConfig | undefined {
  const presentation = expression?.presentation
  if (presentation?.type !== 'live2d') return undefined
  // An empty coreAssetPath counts as none. The spread makes a new object, so the authored
  // presentation is not changed.
  return normalizeLive2DPortrait(coreAssetPath ? { ...presentation, coreAssetPath } : presentation)
}
