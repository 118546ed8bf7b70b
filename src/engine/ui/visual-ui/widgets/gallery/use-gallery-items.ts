/*
 * Builds one list of gallery entries from two data sources, and can narrow such a list by cover
 * path. The hook rebuilds its list when a source, the order or the URL resolver changes identity.
 * The filter is a plain function over an item list.
 */
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { arrangeGallerySlots, mergeGalleryEntries } from '@engine/content/gallery/order'
import { readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { GalleryKind, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useMemo } from 'react'

type ListServices = Pick<VisualUIRuntimeServices, 'useDataList' | 'useGalleryOrder' | 'resolveAssetUrl'>

/** The entries of both sources in their configured slots. The same list until an entry or the order changes. */
export function useMergedGalleryItems(
  services: ListServices,
  sharedSource: string,
  slotSource: string,
  kind?: GalleryKind,
): readonly GalleryEntry[] {
  const shared = services.useDataList(sharedSource)
  const slot = services.useDataList(slotSource)
  // The services must keep or lack this hook for the life of the component, as React tells hooks
  // apart by call order.
  const order = services.useGalleryOrder?.(sharedSource, slotSource, kind)
  const { resolveAssetUrl } = services
  return useMemo(() => {
    const entries = mergeGalleryEntries([...shared, ...slot].map(({ fetchable }) => fetchable))
    return arrangeGallerySlots(entries, order, resolveAssetUrl)
  }, [shared, slot, order, resolveAssetUrl])
}

/** Leaves out the entries that the element's path filter excludes. */
export function filteredGalleryItems(el: VisualUIElement, items: readonly GalleryEntry[]): readonly GalleryEntry[] {
  const path = readText(el.props?.imagePathIncludes)
  if (!path) return items
  const excludes = el.props?.excludeImagePath === true
  // With the path "sea", a cover "img/sea.png" is kept normally and dropped when
  // `excludeImagePath` is true.
  return items.filter((item) => readText(item.coverImage).includes(path) !== excludes)
}
