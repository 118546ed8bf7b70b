import { resolveCharacterDistances, resolveCharacterLayoutSettings } from '@engine/content/character/layout'
import { readCharacters } from '@engine/content/character/record'
import { readId, recordsOf } from '@engine/content/read'
import type { ProjectMeta } from '@engine/types/project-meta'
import { nearestName } from './nearest-name'

/** What the blocks of a project may name. */
export interface ProjectNames {
  scenes: readonly string[]
  /** By the character's id. */
  characters: ReadonlyMap<string, CharacterNames>
}

export interface CharacterNames {
  expressions: readonly string[]
  distances: readonly string[]
  /** Those of all distances. */
  positions: readonly string[]
}

export function readProjectNames(meta: ProjectMeta): ProjectNames {
  const characters = readCharacters(meta.characters?.characters).map((character): [string, CharacterNames] => {
    const layout = resolveCharacterLayoutSettings(character, meta.characters?.globalSettings)
    const distances = resolveCharacterDistances(layout)
    const positions = distances.flatMap((distance) => recordsOf(distance.positions).map(({ id }) => id))
    const expressions = character.expressions.map(({ name }) => name)
    return [character.id, { expressions, distances: distances.map(({ id }) => id), positions: [...new Set(positions)] }]
  })
  return {
    scenes: recordsOf(meta.scenes?.scenes).map(({ id }) => readId(id)),
    characters: new Map(characters),
  }
}

/** Says that a name leads nowhere, and which one was probably meant. */
export function unknownName(kind: string, name: string, known: readonly string[]): string {
  const nearest = nearestName(name, known)
  return `没有名为 "${name}" 的${kind}${nearest === undefined ? '' : `，是否想写 "${nearest}"？`}`
}
