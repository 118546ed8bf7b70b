import { isRecord } from '@engine/base/records'
import { readText } from '@engine/content/read'
import type { BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterExpression, CharacterRecord, CharacterTarget } from '@engine/types/character-record'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'

/** Portraits are remembered per character record, so a completed record must be the same one at every line. */
const completedLists = new WeakMap<readonly CharacterRecord[], readonly CharacterRecord[]>()

/** The project's characters, each with a list of expressions: one who only speaks may be stored without. */
export function getCharacters(context: ChapterCompileContext | undefined): readonly CharacterRecord[] {
  const stored = context?.dataSource?.getCharacters?.()
  if (!stored) return []
  const characters =
    completedLists.get(stored) ??
    stored
      .filter((character): boolean => isRecord(character))
      .map((character) => (Array.isArray(character.expressions) ? character : { ...character, expressions: [] }))
  completedLists.set(stored, characters)
  return characters
}

export function getCharacterGlobalSettings(context: ChapterCompileContext | undefined): CharacterGlobalSettings {
  return context?.dataSource?.getCharacterGlobalSettings?.() ?? {}
}

export function readCharacterTarget(props: BlockProps): CharacterTarget {
  return { id: readText(props.characterId), name: readText(props.characterName) }
}

/** An id that matches nobody finds nobody: the name beside it may have passed to another character. */
export function findCharacter(
  context: ChapterCompileContext | undefined,
  { id, name }: CharacterTarget,
): CharacterRecord | undefined {
  if (!id && !name) return undefined
  return getCharacters(context).find((character) => (id ? character.id === id : character.name === name))
}

/** The id under which the character stands on stage. */
export function resolveStageId(target: CharacterTarget, character: CharacterRecord | undefined): string {
  return target.id || character?.id || target.name
}

/** An empty name means the first expression. */
export function findExpression(character: CharacterRecord | undefined, name?: string): CharacterExpression | undefined {
  return name ? character?.expressions.find((expression) => expression.name === name) : character?.expressions[0]
}
