import { deepEqual, isPlainRecord, isRecord } from '@engine/base/records'
import { readList } from '@engine/content/read'
import { PLAY_DAYS_VARIABLE, PLAY_TIME_VARIABLE, type VariableRecord } from '@engine/types/variables'

/** They count in every open page, so of two counts the larger one holds the other. */
export const PLAY_TIME_VARIABLES: ReadonlySet<string> = new Set([PLAY_TIME_VARIABLE, PLAY_DAYS_VARIABLE])

/** By these a record in a list is known again after it has changed: an unlock, any other record, an album's scene. */
const ID_FIELDS = ['entryId', 'id', 'sceneId']

interface Versions<Value> {
  before: Value
  /** What this page has made of `before`. */
  own: Value
  /** What other pages have made of it. */
  stored: Value
}

/** Keeps the changes of both sides. Where both changed the same single value, this page's own holds. */
export function mergeVariables({ before, own, stored }: Versions<VariableRecord>): VariableRecord {
  const versions = { before: membersOf(before), own: membersOf(own), stored: membersOf(stored) }
  return Object.fromEntries(
    mergeMembers(versions, (values, name) => {
      if (Array.isArray(values.own) && Array.isArray(values.stored ?? [])) return mergeLists(values)
      if (PLAY_TIME_VARIABLES.has(name)) return Math.max(Number(values.own), Number(values.stored) || 0)
      return mergeBelow(values)
    }),
  )
}

type Members = ReadonlyMap<string, unknown>

function mergeMembers(
  { before, own, stored }: Versions<Members>,
  mergeConflict: (values: Versions<unknown>, name: string) => unknown,
): Members {
  const merged = new Map(stored)
  for (const name of new Set([...before.keys(), ...own.keys()])) {
    const values = { before: before.get(name), own: own.get(name), stored: stored.get(name) }
    if (deepEqual(values.own, values.before)) continue
    const isConflict = values.own !== undefined && !deepEqual(values.stored, values.before)
    const value = isConflict ? mergeConflict(values, name) : values.own
    if (value === undefined) merged.delete(name)
    else merged.set(name, value)
  }
  return merged
}

function mergeLists({ before, own, stored }: Versions<unknown>): unknown[] {
  const versions = { before: elementsOf(before), own: elementsOf(own), stored: elementsOf(stored) }
  return [...mergeMembers(versions, mergeBelow).values()]
}

/** Inside a variable, a list of records without ids is one value, such as the layers of a picture. */
function mergeBelow(values: Versions<unknown>): unknown {
  const { before, own, stored } = values
  if (Array.isArray(own) && Array.isArray(stored)) {
    return [...own, ...stored].every((element) => !isRecord(element) || idOf(element)) ? mergeLists(values) : own
  }
  if (!isPlainRecord(own) || !isPlainRecord(stored)) return own
  const versions = { before: membersOf(before), own: membersOf(own), stored: membersOf(stored) }
  return Object.fromEntries(mergeMembers(versions, mergeBelow))
}

function membersOf(record: unknown): Members {
  return new Map(isPlainRecord(record) ? Object.entries(record) : [])
}

/** Under keys that also tell equal elements apart. */
function elementsOf(list: unknown): Members {
  const counts = new Map<string, number>()
  return new Map(
    readList(list).map((element) => {
      const name = idOf(element) ?? JSON.stringify(element)
      const count = counts.get(name) ?? 0
      counts.set(name, count + 1)
      return [`${count} ${name}`, element]
    }),
  )
}

function idOf(element: unknown): string | undefined {
  if (!isRecord(element)) return undefined
  const field = ID_FIELDS.find((name) => typeof element[name] === 'string' && element[name] !== '')
  return field && `${field} ${element[field]}`
}
