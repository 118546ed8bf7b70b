import type { EventSource, Subscription } from '../base/event-emitter'
import type { SubSystem } from './engine'
import type { SeekNotificationParticipant } from './seek'

export interface HistoryEntry {
  /** Content id of the line, the same that the read-content records use. */
  uuid?: string
  /** Plain text: markup is erased when the entry is added. */
  text: string
  characterId?: string
  name?: string
  voiceURI?: string
  isReadBefore?: boolean
  isChoice?: boolean
}

/** Where entries are still to come, while later ones are there already. Only the history looks inside. */
export interface HistoryPlace {
  readonly index: number
  /** How many entries have come. They stand in front of the index. */
  readonly count: number
}

export interface HistorySystemApi extends SubSystem, SeekNotificationParticipant {
  addHistoryData(entry: Partial<HistoryEntry>): void
  /** At the end, or where the place is that was kept for them. */
  addHistoryDataBatch(entries: readonly Partial<HistoryEntry>[], place?: HistoryPlace): void
  /** The present end of the list, which stays in front of all that is added without a place. */
  keepHistoryPlace(): HistoryPlace
  releaseHistoryPlace(place: HistoryPlace): void
  /** Releases the place and removes what has been entered there. */
  withdrawHistoryPlace(place: HistoryPlace): void
  /** The live list. */
  getHistoryData(): HistoryEntry[]
  /** Removes the last `count` entries. */
  truncateHistoryData(count: number): void
  /** Empties the list and keeps the decision records. */
  clearHistoryData(): void

  recordBranchChoice(branchId: string, index: number): void
  recordIfStatmentResult(conditionId: string, result: boolean): void
  /**
   * Records the result of a condition that is asked anew at every pass. None reuses it, and it does not replace what
   * another condition of the id has to keep.
   */
  recordPassingIfResult(conditionId: string, result: boolean): void
  recordInputBoxData(inputId: string, text: string): void
  setHistoryChoiceDatas(choices?: Record<string, number> | null): void
  setHistoryIfStatmentDatas(results?: Record<string, boolean> | null): void
  setHistoryInputBoxDatas(inputs?: Record<string, string> | null): void
  /** The live record. */
  getHistoryChoiceDatas(): Record<string, number>
  /** The live record. */
  getHistoryIfStatmentDatas(): Record<string, boolean>
  /** A copy. */
  getHistoryInputBoxDatas(): Record<string, string>
  /** -1 for a choice that was never made. */
  getHisotryChoiceData(branchId: string): number
  getHistoryIfStatmentResult(conditionId: string): boolean | undefined
  getHistoryInputBoxData(inputId: string): string | undefined

  /** Subscribes to "history-data-changed", the only event. */
  on(subscription: Subscription<HistoryEntry[]>): this
  off(key?: unknown, callback?: (entries: HistoryEntry[]) => void): this
}

export interface ContentReadRecord {
  id: string
  /** The read session in which the content was marked. */
  onSystemId: string
}

export interface ContentReadSystemApi extends SubSystem {
  /** From now on everything read so far counts as read before. */
  startNewReadSession(): void
  setContentRead(contentId: string): void
  setContentUnread(contentId: string): void
  isContentRead(contentId: string): boolean
  /** Read in another read session: an earlier launch, or before a save was loaded. */
  isContentReadBefore(contentId: string): boolean
  clearAllReadContent(): void
  /** Writes the marks that are still being gathered. Never rejects. */
  flushReadContent(): Promise<void>
}

export interface GalleryRecord {
  id: string
  [field: string]: unknown
}

export interface GalleryEvents {
  GalleryDataChanged: GalleryRecord[]
  GalleryDataAdded: GalleryRecord[]
  GalleryDataRemoved: GalleryRecord
  GalleryDataCleared: undefined
}

export interface GallerySystemApi extends SubSystem, EventSource<GalleryEvents> {
  hasGalleryData(id: string): boolean
  getGalleryData(id: string): GalleryRecord | undefined
  /** The live list. */
  getAllGalleryDatas(): GalleryRecord[]
  addToGallery(records: readonly GalleryRecord[]): void
  removeFromGallery(id: string): void
  /** Empties the gallery. */
  clearHistoryData(): void
}
