import type { GalleryEntry } from '@engine/content/gallery/entry'
import { arrangeGallerySlots } from '@engine/content/gallery/order'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useMemo } from 'react'
import { cgStringList, mergeCGAlbums } from '../cg-album/records'
import { filteredGalleryItems } from '../gallery/use-gallery-items'
import { fillWithLockedCells } from '../gallery-grid/cells'
import { OTHER_CHARACTERS } from './character-options'
import type { CGGallery } from './read-cg-gallery'

/** A CG entry, or a cell that only fills the grid. */
export interface CGCell extends GalleryEntry {
  /** True on a cell that keeps an empty place. */
  readonly visualUIPlaceholder?: unknown
}

/** The unlocked albums in their configured slots. The same list until one of them or the order changes. */
export function useCGEntries(gallery: CGGallery, services: VisualUIRuntimeServices): readonly GalleryEntry[] {
  const { sharedSource, slotSource } = gallery
  const shared = services.useDataList(sharedSource)
  const slot = services.useDataList(slotSource)
  const order = services.useGalleryOrder?.(sharedSource, slotSource, 'cg')
  const { resolveAssetUrl } = services
  return useMemo(() => {
    const albums = mergeCGAlbums([...shared, ...slot].map(({ fetchable }) => fetchable))
    return arrangeGallerySlots(albums, order, resolveAssetUrl)
  }, [shared, slot, order, resolveAssetUrl])
}

/** What the grid shows of the entries. `character` is the key of a character tab. */
export function cgGalleryCells(
  el: VisualUIElement,
  gallery: Pick<CGGallery, 'minimumItems' | 'totalItems'>,
  entries: readonly GalleryEntry[],
  character: string,
): readonly CGCell[] {
  const cells: CGCell[] = filteredGalleryItems(el, entries).filter((entry) => hasCharacter(entry, character))
  const placeholders = Math.max(0, gallery.minimumItems - cells.length)
  for (let place = 0; place < placeholders; place++) {
    cells.push({ entryId: `empty-${place}`, visualUIPlaceholder: true })
  }
  return fillWithLockedCells(cells, gallery.totalItems, '__visual-ui-locked-')
}

function hasCharacter(entry: GalleryEntry, character: string): boolean {
  if (!character) return true
  const names = cgStringList(entry.characters)
  return names.includes(character) || (character === OTHER_CHARACTERS && names.length === 0)
}
