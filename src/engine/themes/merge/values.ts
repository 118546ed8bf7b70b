// Merges run over keys and ids that authors wrote, so they see own members only.
import { isRecord, ownValue, PROTOTYPE_KEYS, type UnknownRecord } from '@engine/base/records'

export type Identified = UnknownRecord & { id: string }

function isIdentified(value: unknown): value is Identified {
  return isRecord(value) && typeof value.id === 'string'
}

/** A list of elements. An empty list could hold anything, so it is none. */
export function isElementList(value: unknown): value is Identified[] {
  return Array.isArray(value) && value.length > 0 && value.every(isIdentified)
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : []
}

export function elementsOf(value: unknown): Identified[] {
  return listOf(value).filter(isIdentified)
}

export function memberOf(value: unknown, key: string): unknown {
  return isRecord(value) ? ownValue(value, key) : undefined
}

/** The keys under which any of the values holds something, in the order in which they first appear. */
export function presentKeys(...values: readonly unknown[]): string[] {
  const keys = new Set<string>()
  for (const value of values) {
    if (!isRecord(value)) continue
    for (const key of Object.keys(value)) if (value[key] !== undefined && !PROTOTYPE_KEYS.has(key)) keys.add(key)
  }
  return [...keys]
}

export function byId<Item extends { readonly id: string }>(items: readonly Item[]): Map<string, Item> {
  return new Map(items.map((item) => [item.id, item]))
}

export function idsOf(items: readonly { readonly id: string }[]): string[] {
  return items.map(({ id }) => id)
}
