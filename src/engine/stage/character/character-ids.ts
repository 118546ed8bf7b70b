import { isRecord } from '@engine/base/records'
import { distinctBy } from '@engine/content/members'
import { readTrimmed } from '@engine/content/read'
import {
  type CharacterDestroyData,
  type CharacterDestroyTarget,
  QEV_DEFAULT_CHARACTER_ID,
} from '@engine/types/character'

/** As the id of a removal. */
export const ALL_CHARACTERS = 'all'

export interface RemovalTarget extends CharacterDestroyTarget {
  id: string
}

export function resolveCharacterId(id: string | undefined): string {
  return readTrimmed(id, QEV_DEFAULT_CHARACTER_ID)
}

export function distinctCharacterIds(ids: readonly string[]): string[] {
  return [...new Set(ids.filter(Boolean))]
}

/** The usable entries of a removal's `targets`, each completed from the request. */
export function resolveRemovalTargets({ targets = [], animated, exitMotion }: CharacterDestroyData): RemovalTarget[] {
  const named = targets
    .filter((target) => isRecord(target))
    .map((target: CharacterDestroyTarget) => ({
      id: readTrimmed(target.id),
      animated: target.animated ?? animated,
      exitMotion: target.exitMotion ?? exitMotion,
    }))
    .filter(({ id }) => id)
  return distinctBy(named, ({ id }) => id)
}
