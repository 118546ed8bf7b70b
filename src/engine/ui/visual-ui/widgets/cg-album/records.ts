import type { GalleryEntry } from '@engine/content/gallery/entry'
import { type GallerySceneSnapshot, gallerySceneSnapshots } from '@engine/content/gallery/scene-snapshots'
import { distinctBy, isFilledText } from '@engine/content/members'
import { readList, readTrimmed } from '@engine/content/read'

/** The texts of a list, trimmed, without blank and repeated ones. */
export function cgStringList(value: unknown): string[] {
  return [...new Set(readList(value).map((entry) => readTrimmed(entry)))].filter(Boolean)
}

/**
 * One record for each entry id. Playing unlocks an album piece by piece, and the pieces may lie in two lists: those
 * of one kind are joined, and the first record gives all other fields.
 */
export function mergeCGAlbums(entries: readonly GalleryEntry[]): GalleryEntry[] {
  const merged = new Map<string, GalleryEntry>()
  for (const entry of entries) {
    const key = isFilledText(entry.entryId) ? entry.entryId : JSON.stringify(entry)
    const first = merged.get(key)
    merged.set(key, first ? joinAlbums(first, entry) : entry)
  }
  return [...merged.values()]
}

function joinAlbums(first: GalleryEntry, later: GalleryEntry): GalleryEntry {
  const joinedTexts = (field: 'images' | 'characters') =>
    cgStringList([...readList(first[field]), ...readList(later[field])])

  const scenes = [first, later].map((entry) => gallerySceneSnapshots(entry.scenes))
  if (scenes.every((list) => list.length > 0)) {
    return {
      ...first,
      scenes: distinctBy(scenes.flat(), ({ sceneId }) => sceneId),
      characters: joinedTexts('characters'),
    }
  }
  if ([first, later].every(({ images }) => cgStringList(images).length > 0)) {
    return { ...first, images: joinedTexts('images'), characters: joinedTexts('characters') }
  }
  return first
}

/** What an album steps through: scenes that the engine draws, else images. Both lists may be empty. */
export interface CGAlbumPictures {
  scenes: readonly GallerySceneSnapshot[]
  images: readonly string[]
}

/** A new list of scenes makes every scene frame start over, so callers keep the result for as long as the entry. */
export function readCGAlbumPictures(entry: GalleryEntry): CGAlbumPictures {
  const scenes = gallerySceneSnapshots(entry.scenes)
  return { scenes, images: scenes.length > 0 ? [] : cgStringList(entry.images) }
}
