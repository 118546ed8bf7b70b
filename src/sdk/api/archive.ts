import type { ArchiveSlotSummary } from '@engine/types/visual-ui-runtime'

/** One save, as a save screen shows it. */
export type SDKArchiveSlot = ArchiveSlotSummary

export interface ArchiveQuickSaveOptions {
  /** Plain data of your own, such as a title, which comes back as the slot's `userParams`. */
  userParams?: unknown
}

export interface ArchiveSaveOptions extends ArchiveQuickSaveOptions {
  /** Pass false to overwrite a save without asking the player. */
  confirmOverwrite?: boolean
}

/**
 * The player's saves. Slots are numbered from 1, and -1 is the quick save. Changes run in the order of their calls.
 *
 * Where the game stands at no place that a save could name, as in a replay of the gallery or before a load has arrived,
 * `save` and `quickSave` reject and leave the slot as it was. So do `load` and `quickLoad` for a save that cannot be
 * restored, and the game goes on.
 */
export interface ArchiveAPI {
  /** Returns all saves: the quick save first, then the newest first. */
  list(): Promise<SDKArchiveSlot[]>
  /** Saves the game, asking first if the slot is taken. Resolves to false when the player declines. */
  save(slot: number, options?: ArchiveSaveOptions): Promise<boolean>
  /** Loads a save, once the changes asked for earlier are done. If there is none, the player is told. */
  load(slot: number): Promise<void>
  /** Deletes one save. */
  delete(slot: number): Promise<void>
  /** Deletes all saves. */
  clear(): Promise<void>
  /** Moves a save to another slot, or swaps the two when that is taken. Resolves to false when nothing moved. */
  move(from: number, to: number): Promise<boolean>
  /** Saves the game into the quick save, without asking. */
  quickSave(options?: ArchiveQuickSaveOptions): Promise<void>
  /** Loads the quick save. Resolves to false when there is none. */
  quickLoad(): Promise<boolean>
  /** A React hook: the saves in the order of `list`, kept up to date. */
  useSlots(): readonly SDKArchiveSlot[]
  /** Reads the saves and decodes the pictures of slots 1 to 6 ahead of time, so that a save screen opens complete. */
  preloadSlots(): void
  /** Writes the variables that last across saves to storage now. Resolves to false when that failed. */
  flushShared(): Promise<boolean>
  /** Forgets the variables that last across saves. */
  resetShared(): Promise<void>
  /**
   * Takes the picture for the next saves now. Call it before your save screen covers the game. The player's save screen
   * takes a new one as it opens, unless `system.invoke` gives it the payload `{ mode: 'save', reuseSnapshot: true }`.
   */
  cacheGameSnapshot(): Promise<void>
  /** Drops that picture, so that each save takes its own again. */
  clearGameSnapshot(): void
}
