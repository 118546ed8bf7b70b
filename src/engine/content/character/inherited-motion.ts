/*
 * Picks the motion with which a character enters or leaves and normalizes it for that phase.
 */
import { isRecord } from '@engine/base/records'
import type { CharacterRecord } from '@engine/types/character-record'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'
import { normalizePortraitMotion } from '../portrait/motion'
import { readRecord } from '../read'

/** The character's own entry or exit motion, else the project's; undefined when neither has one. */
export function resolveInheritedPortraitMotion(
  globalSettings: CharacterGlobalSettings | undefined,
  character: CharacterRecord | undefined,
  phase: PortraitMotionPhase,
): PortraitMotion | undefined {
  // The order of the list is the precedence. A value that is not a record is passed over, and the
  // winner is taken whole: the project's fields do not fill gaps in the character's motion.
  const authored = [character?.portraitMotion?.[phase], readRecord(globalSettings?.portraitMotion)[phase]].find(
    isRecord,
  )
  return authored && normalizePortraitMotion(authored, phase)
}
