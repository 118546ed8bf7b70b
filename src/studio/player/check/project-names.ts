import { readCharacters } from '@engine/content/character/record'
import { readId, recordsOf } from '@engine/content/read'
import type { ProjectMeta } from '@engine/types/project-meta'
import { nearestName } from './nearest-name'

/** What the blocks of a project may name. */
export interface ProjectNames {
  scenes: readonly string[]
  /** The expressions of each character, by its id. */
  characters: ReadonlyMap<string, readonly string[]>
}

export function readProjectNames(meta: ProjectMeta): ProjectNames {
  const characters = readCharacters(meta.characters?.characters)
  return {
    scenes: recordsOf(meta.scenes?.scenes).map(({ id }) => readId(id)),
    characters: new Map(characters.map(({ id, expressions }) => [id, expressions.map(({ name }) => name)])),
  }
}

/** Says that a name leads nowhere, and which one was probably meant. */
export function unknownName(kind: string, name: string, known: readonly string[]): string {
  const nearest = nearestName(name, known)
  return `没有名为 "${name}" 的${kind}${nearest === undefined ? '' : `，是否想写 "${nearest}"？`}`
}
