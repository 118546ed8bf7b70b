import type { CharacterTarget } from '@engine/types/character-record'
import { distinctBy } from '../members'
import { readId, readList, readRecord, readTrimmed } from '../read'

/** The characters that a block names, each once. An entry with an id stands in for one that has only its name. */
export function normalizeTargets(value: unknown): CharacterTarget[] {
  const targets = readList(value)
    .map(readRecord)
    .map((entry) => ({ id: readId(entry.id).trim(), name: readTrimmed(entry.name) }))
  const namesWithId = new Set(targets.filter(({ id }) => id).map(({ name }) => name))
  return distinctBy(
    targets.filter(({ id, name }) => id || (name && !namesWithId.has(name))),
    ({ id, name }) => (id ? `id:${id}` : `name:${name}`),
  )
}
