/** The stored records of one kind of gallery. They come from a save, so any element may be anything. */
export interface UnlockLists {
  /** Seen from every save. */
  readonly shared: readonly unknown[]
  /** Kept with the running save. */
  readonly slot: readonly unknown[]
}

export type UnlockScope = keyof UnlockLists

export interface UnlockTarget {
  /** The list that takes new records. */
  scope: UnlockScope
  /**
   * While a save loads: the lists from before. Their records keep what they say, since the replay repeats calls that
   * later ones have corrected.
   */
  beforeReplay: UnlockLists | undefined
}

export type StoredRecord = Readonly<Record<string, unknown>>

export function isRecord(value: unknown): value is StoredRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

export const hasEntryId =
  (entryId: string) =>
  (entry: unknown): entry is StoredRecord =>
    isRecord(entry) && entry.entryId === entryId

export function isInEither(lists: UnlockLists | undefined, isMeant: (entry: unknown) => boolean): boolean {
  return lists !== undefined && (lists.shared.some(isMeant) || lists.slot.some(isMeant))
}

export const isThis =
  (wanted: StoredRecord | undefined) =>
  (entry: unknown): entry is StoredRecord =>
    entry === wanted

/** A save refuses absent members, and objects that occur twice. A copy by way of JSON has neither. */
export function plainCopy(record: StoredRecord): StoredRecord {
  return JSON.parse(JSON.stringify(record))
}

// The functions below return the list that they were given when nothing differs, so that nothing is written.

export function replaceEntries(
  list: readonly unknown[],
  isMeant: (entry: unknown) => entry is StoredRecord,
  change: (entry: StoredRecord) => StoredRecord,
): readonly unknown[] {
  const changed = list.map((entry) => {
    if (!isMeant(entry)) return entry
    const replacement = change(entry)
    return JSON.stringify(replacement) === JSON.stringify(entry) ? entry : plainCopy(replacement)
  })
  return changed.some((entry, index) => entry !== list[index]) ? changed : list
}

export function keepEntries(list: readonly unknown[], isKept: (entry: unknown) => boolean): readonly unknown[] {
  return list.every(isKept) ? list : list.filter(isKept)
}

/** What is not in `left` goes. But a record that was there before the replay only goes back to what it was then. */
export function takeBack(
  list: readonly unknown[],
  left: readonly unknown[],
  before: readonly unknown[],
): readonly unknown[] {
  if (left === list) return list
  const taken = list.flatMap((entry) => {
    if (left.includes(entry)) return [entry]
    const isSameEntry = hasEntryId(isRecord(entry) ? String(entry.entryId) : '')
    return before.filter((earlier) => earlier === entry || isSameEntry(earlier))
  })
  return taken.every((entry, index) => entry === list[index]) && taken.length === list.length ? list : taken
}

export function inBothLists(lists: UnlockLists, change: (list: readonly unknown[]) => readonly unknown[]): UnlockLists {
  return { shared: change(lists.shared), slot: change(lists.slot) }
}

/** Adds a new record, and drops whatever in its list is not valid. */
export function appendEntry(
  lists: UnlockLists,
  scope: UnlockScope,
  record: StoredRecord,
  isValid: (entry: unknown) => boolean,
): UnlockLists {
  return { ...lists, [scope]: [...lists[scope].filter(isValid), plainCopy(record)] }
}
