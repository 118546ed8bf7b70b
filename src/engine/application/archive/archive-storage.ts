import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID, type ArchiveRecord } from '@engine/types/archive'
import { ARCHIVE_DATA_TABLE, type DataStoreSystemApi } from '@engine/types/datastore'

export const ARCHIVE_FILE_SUFFIX = '.save'

/** Slot ids come from extensions and from the page address, so nothing but an integer may become part of a path. */
export function archiveFileName(id: number): string {
  if (!Number.isSafeInteger(id)) throw new TypeError(`Invalid archive slot id: ${String(id)}`)
  return `${id === ARCHIVE_QUICK_SAVE_ARCHIVE_ID ? 'quick' : id}${ARCHIVE_FILE_SUFFIX}`
}

/** Returns a checked copy of a stored record, or throws a TypeError that says what is wrong with it. */
export type ArchiveValidator = (stored: unknown) => ArchiveRecord

export interface ArchiveStorageStrategy {
  save(record: ArchiveRecord): Promise<void>
  /** For saves that change places: whenever the game is closed, its next start finds both. */
  saveBoth(first: ArchiveRecord, second: ArchiveRecord): Promise<void>
  /** The record as stored; it is validated only when it is restored. */
  load(id: number): Promise<ArchiveRecord | undefined>
  /** Like `load`, for a slot about to be overwritten: a record that is not listed is kept elsewhere and counts as none. */
  loadForOverwrite(id: number): Promise<ArchiveRecord | undefined>
  isArchiveExists(id: number): Promise<boolean>
  /** Reads one save at a time: a full page of them, each with its picture, may be too much for a phone's memory. */
  readAll(): AsyncIterable<ArchiveRecord>
  delete(id: number): Promise<void>
  clearAll(): Promise<void>
}

/** Saves as rows of the data store, for browsers. */
export class DBStorageStrategy implements ArchiveStorageStrategy {
  constructor(private readonly datastore: DataStoreSystemApi) {}

  save(record: ArchiveRecord): Promise<void> {
    return this.datastore.put(ARCHIVE_DATA_TABLE, record)
  }

  saveBoth(first: ArchiveRecord, second: ArchiveRecord): Promise<void> {
    return this.datastore.putBoth(ARCHIVE_DATA_TABLE, first, second)
  }

  load(id: number): Promise<ArchiveRecord | undefined> {
    return this.datastore.get(ARCHIVE_DATA_TABLE, id)
  }

  loadForOverwrite(id: number): Promise<ArchiveRecord | undefined> {
    return this.load(id)
  }

  isArchiveExists(id: number): Promise<boolean> {
    return this.datastore.exists(ARCHIVE_DATA_TABLE, id)
  }

  async *readAll(): AsyncIterable<ArchiveRecord> {
    for (const key of await this.datastore.getKeys(ARCHIVE_DATA_TABLE)) {
      const record = await this.datastore.get(ARCHIVE_DATA_TABLE, key)
      if (record) yield record
    }
  }

  delete(id: number): Promise<void> {
    return this.datastore.delete(ARCHIVE_DATA_TABLE, id)
  }

  clearAll(): Promise<void> {
    return this.datastore.clear(ARCHIVE_DATA_TABLE)
  }
}
