import { unlessFailing } from '@engine/base/errors'
import { isRecord } from '@engine/base/records'
import type { GalleryOrderItem } from '@engine/types/visual-ui-runtime'
import { distinctBy, isFilledText } from '../members'
import { readId, readList } from '../read'
import { CG_ALBUM_PREFIX, type GalleryEntry, LOCKED_ENTRY_TITLE } from './entry'

/** The form in which an entry names an asset at run time. It may throw, or return undefined. */
type GalleryAssetResolver = (asset: string) => string | undefined

/** Any record that a gallery can order. */
type Identified = Pick<GalleryEntry, 'entryId'>

/** One record per entry, the first one found. A record without an id is compared whole. */
export function mergeGalleryEntries(...lists: readonly (readonly GalleryEntry[])[]): GalleryEntry[] {
  return distinctBy(lists.flat(), (entry) => (isFilledText(entry.entryId) ? entry.entryId : JSON.stringify(entry)))
}

/** The configured slots, locked where the player lacks the entry, and after them every entry without a slot. */
export function arrangeGallerySlots(
  entries: readonly GalleryEntry[],
  order?: unknown,
  resolveAsset?: GalleryAssetResolver,
): GalleryEntry[] {
  const entriesById = new Map(entries.map((entry) => [readId(entry.entryId), entry]))
  const placed = new Set<GalleryEntry>()
  const slots: GalleryEntry[] = []
  let entriesByAsset: Map<string, GalleryEntry> | undefined
  const entryOfAsset = (item: GalleryOrderItem) => {
    const key = assetKeyOf(item, resolveAsset)
    if (key === undefined || !resolveAsset) return undefined
    entriesByAsset ??= new Map(entries.map((entry) => [assetKeyOfEntry(entry, resolveAsset), entry]))
    return entriesById.get(key) ?? entriesByAsset.get(key)
  }
  for (const item of readGalleryOrder(order)) {
    if (!item.entryId) continue
    const entry = entriesById.get(item.entryId) ?? entryOfAsset(item)
    if (entry && placed.has(entry)) continue
    if (entry) placed.add(entry)
    slots.push(entry ?? { entryId: item.entryId, title: LOCKED_ENTRY_TITLE, __visualUILocked: true })
  }
  return [...slots, ...entries.filter((entry) => !placed.has(entry))]
}

/** The entries in configured order, without locked slots. Those that the order does not name stay last. */
export function sortGalleryEntries<Entry extends Identified>(
  entries: readonly Entry[],
  order?: unknown,
  resolveAsset?: GalleryAssetResolver,
): Entry[] {
  const items = readGalleryOrder(order)
  const positions = new Map(items.map(({ entryId }, position) => [entryId, position]))
  const assetPositions = new Map<string, number>()
  if (resolveAsset) {
    for (const [position, item] of items.entries()) {
      const key = assetKeyOf(item, (asset) => resolveOrKeep(asset, resolveAsset))
      if (key !== undefined && !assetPositions.has(key)) assetPositions.set(key, position)
    }
  }

  function positionOf(entry: Entry): number {
    const id = readId(entry.entryId)
    const position = positions.get(id)
    if (position !== undefined) return position
    if (!resolveAsset || assetPositions.size === 0) return Number.MAX_SAFE_INTEGER
    return assetPositions.get(assetKeyOfEntry(entry, resolveAsset)) ?? Number.MAX_SAFE_INTEGER
  }

  return entries
    .map((entry) => ({ entry, position: positionOf(entry) }))
    .sort((a, b) => a.position - b.position)
    .map(({ entry }) => entry)
}

/** The first item of each id. Anything else in the setting is left out. */
function readGalleryOrder(order: unknown): GalleryOrderItem[] {
  return distinctBy(readList(order).filter(isGalleryOrderItem), ({ entryId }) => entryId)
}

export function isGalleryOrderItem(item: unknown): item is GalleryOrderItem {
  return isRecord(item) && typeof item.entryId === 'string'
}

/** The id that an entry has when it is named after the item's asset. */
function assetKeyOf(item: GalleryOrderItem, resolveAsset?: GalleryAssetResolver): string | undefined {
  const { asset } = item
  if (!resolveAsset || !isFilledText(asset)) return undefined
  const resolved = unlessFailing(() => resolveAsset(asset))
  return resolved ? splitAlbumPrefix(item.entryId)[0] + resolved : undefined
}

/** The same key for an entry that is named after its asset, be that by path or by address. */
function assetKeyOfEntry({ entryId }: Identified, resolveAsset: GalleryAssetResolver): string {
  const [prefix, asset] = splitAlbumPrefix(readId(entryId))
  return prefix + resolveOrKeep(asset, resolveAsset)
}

function splitAlbumPrefix(entryId: string): [prefix: string, rest: string] {
  return entryId.startsWith(CG_ALBUM_PREFIX) ? [CG_ALBUM_PREFIX, entryId.slice(CG_ALBUM_PREFIX.length)] : ['', entryId]
}

function resolveOrKeep(asset: string, resolveAsset: GalleryAssetResolver): string {
  return unlessFailing(() => resolveAsset(asset)) || asset
}
