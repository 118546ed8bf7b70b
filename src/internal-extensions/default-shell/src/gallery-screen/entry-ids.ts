// The ids under which saves and stored orders know an entry.

export const SCENE_ALBUM_PREFIX = 'cg-scene-album:'
export const IMAGE_ALBUM_PREFIX = 'cg-album:'

/** Without a chapter the fragment's own is not known yet. */
export const fragmentEntryId = (chapterId: string | undefined, fragmentId: string) =>
  `${chapterId ?? 'current'}:${fragmentId}`
