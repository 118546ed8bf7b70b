// The ids under which blocks address particle effects, floating texts and masks. The converters and the timing of
// performance segments must agree on them. A block that hides and names no id gives "", which means all of them.
import type { ChapterBlock } from '@engine/types/chapter'
import { readId, readTrimmed } from '../read'
import { DEFAULT_STAGE_MASK_ID, normalizeStageMaskAction } from '../stage/stage-mask'

export function performanceParticleEffectId({ id, props }: ChapterBlock): string {
  const effectId = readId(props?.effectId)
  return props?.mode === 'hide' ? effectId : effectId || id || 'particle'
}

/** A text that is shown without an id can only be hidden together with all others. */
export function performanceFloatingTextId({ props }: ChapterBlock): string {
  return readId(props?.floatingTextId).trim()
}

export function isStageMaskRemoval({ type, props }: ChapterBlock): boolean {
  return type === 'hideStageMask' || normalizeStageMaskAction(props?.action, props?.disabled === true) === 'remove'
}

export function performanceStageMaskId(block: ChapterBlock): string {
  return readTrimmed(block.props?.maskId, isStageMaskRemoval(block) ? '' : DEFAULT_STAGE_MASK_ID)
}
