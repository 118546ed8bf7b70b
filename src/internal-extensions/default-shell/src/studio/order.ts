import { sortGalleryEntries } from '@qev-studio/sdk'
import type { GalleryComponent } from '@qev-studio/studio-ui'
import { isRecord } from '../gallery-screen/unlock-lists'

export type GalleryKind = GalleryComponent['kind']
export const GALLERY_KINDS: readonly GalleryKind[] = ['cg', 'music', 'fragment']

/** The settings that hold the order of each kind's own entries. */
export const KIND_ORDER_KEYS: Readonly<Record<GalleryKind, string>> = {
  cg: 'gallery-screen.cgOrder',
  music: 'gallery-screen.musicOrder',
  fragment: 'gallery-screen.fragmentOrder',
}
/** Holds the orders of galleries that read other sources, each item with its `scope`. */
export const SOURCE_ORDERS_KEY = 'gallery-screen.sourceOrders'
export const GALLERY_ORDER_SETTING_KEYS = [...Object.values(KIND_ORDER_KEYS), SOURCE_ORDERS_KEY]

/** Where in the project an entry is unlocked, or the data source that lists it. */
export interface EntrySource {
  chapter: string
  fragment: string
  block: string
  /** Whether playing the block unlocks the entry without a call of a gallery method. */
  automatic: boolean
  dataSource?: string
}

export interface GalleryOrderEntry {
  kind: GalleryKind
  entryId: string
  title: string
  album: boolean
  /** The path after which the entry is named. */
  asset?: string
  /** The pictures of the cover, bottom first. */
  previewLayers: readonly string[]
  sources: readonly EntrySource[]
}

export interface OrderItem {
  entryId: string
  asset?: string
}

export const isOrderItem = (item: unknown): item is OrderItem => isRecord(item) && typeof item.entryId === 'string'

export function toOrderItem({ entryId, asset }: OrderItem): OrderItem {
  return asset ? { entryId, asset } : { entryId }
}

/** The kind's entries in the saved order. A saved entry that nothing unlocks keeps its place. */
export function mergeSavedOrder(
  entries: readonly GalleryOrderEntry[],
  kind: GalleryKind,
  saved: readonly OrderItem[] = [],
): GalleryOrderEntry[] {
  const ofKind = entries.filter((entry) => entry.kind === kind)
  const known = new Set(ofKind.map(({ entryId }) => entryId))
  const missing = new Map(saved.filter(({ entryId }) => !known.has(entryId)).map((item) => [item.entryId, item]))
  const placeholders = Array.from(missing.values(), (item) => ({
    ...toOrderItem(item),
    kind,
    title: item.entryId,
    album: false,
    previewLayers: [],
    sources: [],
  }))
  return sortGalleryEntries([...ofKind, ...placeholders], saved)
}

export function moveOrderEntry(entries: readonly GalleryOrderEntry[], entryId: string, index: number): OrderItem[] {
  const others = entries.filter((entry) => entry.entryId !== entryId)
  const moved = entries.filter((entry) => entry.entryId === entryId)
  return [...others.slice(0, index), ...moved, ...others.slice(index)].map(toOrderItem)
}
