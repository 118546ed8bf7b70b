import { getOrCreate } from '@engine/base/maps'
import { deepFreeze, isRecord, ownValue } from '@engine/base/records'
import type { DatabaseDocument } from '../../../sdk/api/database'
import { isDatabaseDocument } from './documents'

/**
 * What the game has changed in one collection; this is the stored format. An overlay and its documents are never
 * changed in place, so they are shared without copying, and only what leaves for an extension is copied.
 */
export interface DatabaseOverlayState {
  /** By id, each inserted or changed document in full. */
  readonly upserts: Readonly<Record<string, unknown>>
  readonly deleted: readonly string[]
}

export const EMPTY_OVERLAY: DatabaseOverlayState = deepFreeze({ upserts: {}, deleted: [] })

/** Look-up tables over lists that never change. Each is freed with its list. */
const idSets = new WeakMap<readonly unknown[], ReadonlySet<unknown>>()
const sourceIndexes = new WeakMap<readonly DatabaseDocument[], ReadonlyMap<string, DatabaseDocument>>()

export function isOverlayState(value: unknown): value is DatabaseOverlayState {
  if (!isRecord(value) || !isRecord(value.upserts) || !Array.isArray(value.deleted)) return false
  // Only a list of texts ever gets a set, so one that has it need not be checked again.
  return idSets.has(value.deleted) || value.deleted.every((id) => typeof id === 'string')
}

/** The authored documents in their order, changed or left out as the overlay says, and then the inserted ones. */
export function mergeDocuments(source: readonly DatabaseDocument[], overlay: DatabaseOverlayState): DatabaseDocument[] {
  const authoredIds = indexOf(source)
  const deleted = deletedIds(overlay)
  const authored = source.map((document) => upsertOf(overlay, document.id) ?? document)
  const inserted = Object.keys(overlay.upserts).flatMap((id) =>
    authoredIds.has(id) ? [] : (upsertOf(overlay, id) ?? []),
  )
  return authored.concat(inserted).filter(({ id }) => !deleted.has(id))
}

/** One document of the merged collection, in a time that does not grow with its size. */
export function findMergedDocument(
  source: readonly DatabaseDocument[],
  overlay: DatabaseOverlayState,
  id: string,
): DatabaseDocument | undefined {
  return deletedIds(overlay).has(id) ? undefined : (upsertOf(overlay, id) ?? indexOf(source).get(id))
}

export function withDocument(overlay: DatabaseOverlayState, document: DatabaseDocument): DatabaseOverlayState {
  const { id } = document
  return {
    upserts: { ...overlay.upserts, [id]: document },
    deleted: deletedIds(overlay).has(id) ? overlay.deleted.filter((other) => other !== id) : overlay.deleted,
  }
}

export function withoutDocument(overlay: DatabaseOverlayState, id: string): DatabaseOverlayState {
  const { [id]: _removed, ...upserts } = overlay.upserts
  return { upserts, deleted: [...new Set(overlay.deleted).add(id)] }
}

/** An entry that a damaged save has spoiled counts as absent. */
function upsertOf({ upserts }: DatabaseOverlayState, id: string): DatabaseDocument | undefined {
  const document = ownValue(upserts, id)
  return isDatabaseDocument(document) && document.id === id ? document : undefined
}

function deletedIds({ deleted }: DatabaseOverlayState): ReadonlySet<unknown> {
  return getOrCreate(idSets, deleted, () => new Set(deleted))
}

function indexOf(source: readonly DatabaseDocument[]): ReadonlyMap<string, DatabaseDocument> {
  // Reversed, so that of two documents with one id the first is found.
  return getOrCreate(sourceIndexes, source, () => new Map([...source].reverse().map((entry) => [entry.id, entry])))
}
