import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { readStrictNumber } from '@engine/content/read'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'

/**
 * How long another character's face may stay while the next one loads. Two frames, which nobody sees, so that the
 * frame is not empty between two faces that are at hand.
 */
export const OTHERS_FACE_MS = 32

/** A line that names no transition cuts. */
export function dialoguePortraitCrossfadeMs({ transitionMs }: DialogueSpeakerPortrait): number {
  return prefersReducedMotion() ? 0 : readStrictNumber(transitionMs, 0, 0)
}
