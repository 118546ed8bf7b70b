import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { normalizePortraitCrossfade } from '@engine/content/portrait/crossfade'
import type { CharacterSizeSpec, ExpressionCrossfade } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase } from '@engine/types/stage'
import type { CharacterStage } from './character-stage'

/** With `kept`, the sprite takes that base's scale instead of the size rule. */
export function applyCharacterSize(
  { metrics }: CharacterStage,
  sprite: StageSprite,
  { heightRatio, size, displayType }: CharacterSizeSpec,
  kept?: CharacterBase,
): void {
  if (kept) sprite.scale = { x: kept.baseScaleX, y: kept.baseScaleY }
  else if (typeof heightRatio === 'number') sprite.setHeightRatio(heightRatio, metrics.screenHeight)
  else if (size) sprite.setSize(size)
  else sprite.setDisplayType(displayType || 'by_height', metrics.screenWidth, metrics.screenHeight)
}

export function applyCharacterPosition({ metrics }: CharacterStage, sprite: StageSprite, position: string): void {
  sprite.setPosition(position, metrics.screenWidth, metrics.screenHeight)
}

/** Runs `change` while the sprite's old appearance is kept as a fading copy, where a crossfade is called for. */
export function withExpressionCrossfade<Result>(
  stage: CharacterStage,
  sprite: StageSprite,
  setting: ExpressionCrossfade | undefined,
  change: () => Result,
): Result {
  const crossfade = resolveExpressionCrossfade(stage, setting)
  if (!crossfade || !sprite.beginExpressionCrossfade(crossfade.durationMs)) return change()
  try {
    const result = change()
    sprite.commitExpressionCrossfade()
    return result
  } finally {
    sprite.cancelExpressionCrossfade()
  }
}

function resolveExpressionCrossfade(stage: CharacterStage, setting: ExpressionCrossfade | undefined) {
  const crossfade = normalizePortraitCrossfade(setting)
  return crossfade && !prefersReducedMotion() && !stage.isInSeek() && !stage.isInSkipMode() ? crossfade : undefined
}
