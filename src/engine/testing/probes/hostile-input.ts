import { errorMessage } from '@engine/base/errors'
import { deepEqual, deepFreeze, isPlainRecord } from '@engine/base/records'

const HOSTILE_KEYS = ['__proto__', 'constructor', 'prototype', 'toString', 'valueOf']
const HOSTILE_RECORD = Object.fromEntries(HOSTILE_KEYS.map((key) => [key, { polluted: true }]))
/** All of them can stand in a JSON file. */
const WRONG_VALUES = [
  null,
  true,
  0,
  -1,
  0.4,
  1e308,
  '',
  ' ',
  '7',
  '1e999',
  [],
  [null],
  {},
  HOSTILE_RECORD,
  ...HOSTILE_KEYS,
]

type Reader = (value: unknown) => unknown
type Spoiled = [change: string, value: unknown]

/**
 * Spoils a sound record in one place at a time, with values of the wrong type and with names that every object
 * inherits, and lists what went wrong in reading it. A normaliser must not throw or edit its input, and must give
 * plain, finite data that a second reading leaves as it is.
 */
export function hostileInputFaults(normalize: Reader, record: unknown): string[] {
  return faultsOfSpoiled(record, normalize, (once) => normalize(structuredClone(once)))
}

/** The same for a function that turns a record into something else, which it could not read a second time. */
export function hostileResolvingFaults<Authored>(resolve: (value: Authored) => unknown, record: Authored): string[]
export function hostileResolvingFaults(resolve: Reader, record: unknown): string[] {
  return faultsOfSpoiled(record, resolve)
}

function faultsOfSpoiled(record: unknown, read: Reader, readAgain?: Reader): string[] {
  return spoil(structuredClone(record), 'record').flatMap(([change, value]) => {
    const fault = faultInReading(deepFreeze(value), read, readAgain)
    return fault ? [`${change}: ${fault}`] : []
  })
}

function spoil(value: unknown, path: string): Spoiled[] {
  const replaced = WRONG_VALUES.map((wrong): Spoiled => [`${path} = ${JSON.stringify(wrong)}`, wrong])
  if (!Array.isArray(value) && !isPlainRecord(value)) return replaced

  const withMember = (key: string, member: unknown) =>
    Array.isArray(value) ? Object.assign([...value], { [key]: member }) : { ...value, [key]: member }
  const inside = Object.entries(value).flatMap(([key, member]) =>
    spoil(member, `${path}.${key}`).map(([change, spoiled]): Spoiled => [change, withMember(key, spoiled)]),
  )
  if (Array.isArray(value)) return [...replaced, ...inside]

  // In a map of authored names, only a value like its neighbours' gets as far as being stored.
  const neighbour = Object.values(value)[0] ?? HOSTILE_RECORD
  const added = HOSTILE_KEYS.map((key): Spoiled => [`${path}.${key} added`, withMember(key, neighbour)])
  return [...replaced, ...inside, ...added]
}

function faultInReading(value: unknown, read: Reader, readAgain?: Reader): string | undefined {
  try {
    const once = read(value)
    if ('polluted' in {}) return 'the prototype of all objects was changed'
    if (!isPlainData(once)) return 'the result is not plain, finite data'
    if (once === undefined || !readAgain || deepEqual(readAgain(once), once)) return undefined
    return 'a second reading changes the result'
  } catch (error) {
    return errorMessage(error)
  }
}

function isPlainData(value: unknown): boolean {
  if (Array.isArray(value) || isPlainRecord(value)) return Object.values(value).every(isPlainData)
  if (typeof value === 'number') return Number.isFinite(value)
  return value === null || (typeof value !== 'object' && typeof value !== 'function')
}
