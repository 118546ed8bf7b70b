import type { CharacterRecord, PortraitResourceKind } from '@engine/types/character-record'
import { hasDifferentialAssembly } from '../portrait/poses'
import { presentationType } from './profile'

/** What the character is drawn from: its assembly, else its default profile, else its first expression. */
export function getCharacterPortraitResourceType(character: CharacterRecord): PortraitResourceKind {
  if (hasDifferentialAssembly(character)) return 'differential'
  const profile = character.portraitProfiles?.find(({ id }) => id === character.defaultPortraitProfileId)
  return profile?.type ?? presentationType(character.expressions[0]?.presentation) ?? 'image'
}
