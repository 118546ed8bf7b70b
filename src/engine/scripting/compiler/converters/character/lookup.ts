import { expressionNamed } from '@engine/content/character/expression-sequence'
import { readCharacters } from '@engine/content/character/record'
import { normalizeTargets } from '@engine/content/character/targets'
import { readJsonText } from '@engine/content/optional-fields'
import { readText } from '@engine/content/read'
import type { BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterExpression, CharacterRecord, CharacterTarget } from '@engine/types/character-record'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'

export function getCharacters(context: ChapterCompileContext | undefined): readonly CharacterRecord[] {
  return readCharacters(context?.dataSource?.getCharacters?.())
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
  return name ? expressionNamed(character, name) : character?.expressions[0]
}

/** The block's list of characters or, when that is empty, its one character. */
export function parseRemoveCharacterTargets(props: BlockProps): CharacterTarget[] {
  const listed = normalizeTargets(readJsonText(props.characterTargetsJson))
  return listed.length > 0 ? listed : normalizeTargets([readCharacterTarget(props)])
}
