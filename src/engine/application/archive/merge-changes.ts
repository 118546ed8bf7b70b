import { deepEqual, isPlainRecord, isRecord } from '@engine/base/records'
import { isFilledText } from '@engine/content/members'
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

/** Joins lists of ids, or of records with ids. In any other list the places may matter, so the later one stands whole. */
function mergeLists(values: Versions<unknown>): unknown {
  const [before, own, stored] = [values.before, values.own, values.stored].map(elementsById)
  return before && own && stored ? [...mergeMembers({ before, own, stored }, mergeBelow).values()] : values.own
}

function mergeBelow(values: Versions<unknown>): unknown {
  const { before, own, stored } = values
  if (Array.isArray(own) && Array.isArray(stored)) return mergeLists(values)
  if (!isPlainRecord(own) || !isPlainRecord(stored)) return own
  const versions = { before: membersOf(before), own: membersOf(own), stored: membersOf(stored) }
  return Object.fromEntries(mergeMembers(versions, mergeBelow))
}

function membersOf(record: unknown): Members {
  return new Map(isPlainRecord(record) ? Object.entries(record) : [])
}

/** Returns undefined when an element has no id of its own. */
function elementsById(list: unknown): Members | undefined {
  const elements = new Map<string, unknown>()
  for (const element of readList(list)) {
    const id = idOf(element)
    if (id === undefined || elements.has(id)) return undefined
    elements.set(id, element)
  }
  return elements
}

function idOf(element: unknown): string | undefined {
  if (isFilledText(element)) return element
  if (!isRecord(element)) return undefined
  const field = ID_FIELDS.find((name) => isFilledText(element[name]))
  return field && `${field} ${element[field]}`
}
