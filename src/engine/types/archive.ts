import type { EventSource } from '../base/event-emitter'
import type { SubSystem } from './engine'
import type { ScriptingArchiveData } from './scripting'
import type { VariableRecord } from './variables'

export const ARCHIVE_QUICK_SAVE_ARCHIVE_ID = -1

/** One save. The field names, misspellings included, are the stored format. */
export interface ArchiveRecord {
  /** The slot; -1 for the quick save, 0 for a record that is not stored. */
  id: number
  /** Drawn anew by every save into the slot. */
  uuid: string
  cursorIndex: number
  version: number
  choiceDatas: Record<string, number>
  ifStatmentDatas: Record<string, boolean>
  inputBoxDatas: Record<string, string>
  /** An image data URL, or "" when the save has no thumbnail. */
  snapshotBase64Image: string
  createdTime: number
  modifiedTime: number
  playTimeSeconds: number
  isQuickSave: boolean
  currentSpeaker: string
  currentDialogueContent: string
  variableSystemDatas: VariableRecord
  /** The caller's own data, such as a title for the save. */
  userParams?: unknown
  internalSystemDatas: { scriptingSystem?: ScriptingArchiveData }
}

export interface SharedProfileRecord {
  version: number
  variables: VariableRecord
  modifiedTime: number
}

export type ArchiveLoadOutcome =
  { status: 'restored'; archive: ArchiveRecord } | { status: 'missing' } | { status: 'superseded' }

/** These only affect a thumbnail that is drawn from the page because the host could not capture it. */
export interface ArchiveSnapshotOptions {
  useOptimizedCompression?: boolean
  quality?: number
  maxWidth?: number
  maxHeight?: number
}

/** Holds a capture taken before a save screen opened, so that thumbnails show the game and not that screen. */
interface GameSnapshotCache {
  /** Settles as soon as the page may change. The picture may still be in the making then, and saves wait for it. */
  cacheGameSnapshot(): Promise<void>
  /** True only when this call made the capture; that caller is the one to clear it. */
  ensureGameSnapshot(): Promise<boolean>
  /** Whether a capture is held or in the making. */
  hasGameSnapshot(): boolean
  clearGameSnapshot(): void
}

export interface ThumbnailMaker extends GameSnapshotCache {
  prepareSnapshotForSave(options?: ArchiveSnapshotOptions): Promise<string>
}

export interface ArchiveEvents {
  /** The time of any save, deletion, move or clear. */
  update: number
  /** These three carry the slot id. */
  saved: number
  loaded: number
  deleted: number
  /** The time of the clear. */
  cleared: number
  'shared:write-failed': unknown
}

/** By these the saves are sorted. */
export type ArchiveOrder = Pick<ArchiveRecord, 'id' | 'createdTime'>

export interface ArchiveSystemApi extends SubSystem, GameSnapshotCache, EventSource<ArchiveEvents> {
  save(id: number, userData?: unknown, isQuickSave?: boolean, options?: ArchiveSnapshotOptions): Promise<ArchiveRecord>
  quickSave(userData?: unknown, options?: ArchiveSnapshotOptions): Promise<ArchiveRecord>
  /** The current state as a record with id 0, not stored. */
  captureArchiveData(): Promise<ArchiveRecord>
  loadWithOutcome(id: number): Promise<ArchiveLoadOutcome>
  load(id: number): Promise<ArchiveRecord | undefined>
  quickLoadOutcome(): Promise<ArchiveLoadOutcome>
  quickLoad(): Promise<ArchiveRecord | undefined>
  /** Applies a stored save to an engine that has not started running. Up to `beforeApplying` nothing has changed. */
  restoreArchiveData(id: number, beforeApplying?: () => void): Promise<ArchiveRecord | null>

  getArchive(id: number): Promise<ArchiveRecord | undefined>
  hasArchive(id: number): Promise<boolean>
  /** Sorted by default: the quick save, then the newest first. */
  getAllArchives(sorted?: boolean): Promise<ArchiveRecord[]>
  /** Reads the same saves one after another, and keeps only the summary of each. */
  summarizeArchives<Summary extends ArchiveOrder>(
    summarize: (archive: ArchiveRecord) => Summary,
    sorted?: boolean,
  ): Promise<Summary[]>
  deleteArchiveData(id: number): Promise<void>
  /** Swaps the two saves when the target slot is taken. */
  moveArchiveData(fromId: number, toId: number): Promise<boolean>
  clearAllArchiveData(): Promise<void>
  registerVersionMigration(fromVersion: number, toVersion: number, migration: unknown): void
  getVersion(): number

  /** Never rejects. Nothing is written to the profile until this has been called. */
  loadSharedProfile(): Promise<void>
  /** False when the profile could not be written. */
  flushSharedProfile(): Promise<boolean>
  resetShared(): Promise<void>
}
