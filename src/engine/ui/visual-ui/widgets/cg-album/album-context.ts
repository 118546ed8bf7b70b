import type { GalleryEntry } from '@engine/content/gallery/entry'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { createContext } from 'react'

/** What a CG gallery shows in the albums of its templates. */
export interface CGAlbumInGallery {
  item: GalleryEntry
  /** Rises without end. Albums take it modulo the number of their pictures. */
  step: number
  durationMs: number
  /** In a card: the album is a still picture of the entry's cover. */
  thumbnail?: boolean
  /** The gallery's own, because it may keep its pictures from having small copies. */
  services: VisualUIRuntimeServices
}

/** Without a value the album stands free, and steps by itself. */
export const VisualUICGAlbumContext = createContext<CGAlbumInGallery | undefined>(undefined)
