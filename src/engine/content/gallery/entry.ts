/**
 * One unlock record of a gallery. Records come from saves, databases and extensions, so no member has a known type
 * until it is read.
 */
export interface GalleryEntry {
  readonly [field: string]: unknown
  /** Identity: lists are merged, ordered and selected by it. */
  readonly entryId?: unknown
  readonly title?: unknown
  readonly description?: unknown
  readonly thumbnailImage?: unknown
  /** Layer records, bottom to top. Each one with an `assetPath` is a picture, unless it holds particles. */
  readonly layers?: unknown
  /** The single picture of an entry without layers. */
  readonly coverImage?: unknown
  /** Scene snapshots, or the JSON text of a list of them. */
  readonly scenes?: unknown
  /** True on the slot of a configured entry that the player has not unlocked. */
  readonly __visualUILocked?: unknown
}

/** The prefix of an image album's `entryId`. The album's own id follows or, without one, the path of its picture. */
export const CG_ALBUM_PREFIX = 'cg-album:'

export const LOCKED_ENTRY_TITLE = '???'
