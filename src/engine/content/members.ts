import { readRecord } from './read'

/** Leaves out the members that are `undefined`. Shallow, so that shared parts stay shared. */
export function presentMembers<Value extends object>(record: Value): Value
export function presentMembers(record: object): object {
  // A plain loop, as a replay comes here many times a line. Assigning an authored "__proto__" would set the prototype.
  const present: Record<string, unknown> = {}
  for (const key of Object.keys(record)) {
    const member: unknown = Reflect.get(record, key)
    if (member !== undefined && key !== '__proto__') present[key] = member
  }
  return present
}

/** Reads every entry of an authored map, leaving out those for which `read` returns undefined. */
export function readEntries<Value>(
  map: unknown,
  read: (value: unknown, key: string) => Value | undefined,
  limit = Infinity,
): Record<string, Value> {
  const entries: [string, Value][] = []
  for (const [key, raw] of Object.entries(readRecord(map))) {
    if (entries.length >= limit) break
    const value = read(raw, key)
    if (value !== undefined) entries.push([key, value])
  }
  return Object.fromEntries(entries)
}

export function mapValues<From, To>(
  map: Readonly<Record<string, From>>,
  convert: (value: From, key: string) => To,
): Record<string, To> {
  return Object.fromEntries(Object.entries(map).map(([key, value]) => [key, convert(value, key)]))
}

/** For lists and maps that are stored only when they hold something. */
export function unlessEmpty<Value extends object>(value: Value): Value | undefined {
  return Object.keys(value).length > 0 ? value : undefined
}

export function isFilledText(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}

/** Appends "-copy" to every id that an earlier item has already. */
export function withDistinctIds<Item extends { id: string }>(items: readonly Item[]): Item[] {
  const taken = new Set<string>()
  return items.map((item) => {
    let { id } = item
    while (taken.has(id)) id += '-copy'
    taken.add(id)
    return id === item.id ? item : { ...item, id }
  })
}

/** The first item of each key, in order. */
export function distinctBy<Item>(items: readonly Item[], keyOf: (item: Item) => unknown): Item[] {
  const seen = new Set<unknown>()
  return items.filter((item) => !seen.has(keyOf(item)) && seen.add(keyOf(item)))
}
