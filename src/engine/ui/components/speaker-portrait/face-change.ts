import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { readStrictNumber } from '@engine/content/read'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'

/** How long another character's face may stay while the next one loads. It goes at once when that has failed. */
export const OTHERS_FACE_MS = 1000

/** A line that names no transition cuts. */
export function dialoguePortraitCrossfadeMs({ transitionMs }: DialogueSpeakerPortrait): number {
  return prefersReducedMotion() ? 0 : readStrictNumber(transitionMs, 0, 0)
}
