import type { ArchiveRecord, SharedProfileRecord } from './archive'
import type { SubSystem } from './engine'
import type { ContentReadRecord, GalleryRecord } from './play-records'

export const ARCHIVE_DATA_TABLE = 'QUORSA_ENGINE_ARCHIVE_DATA_TABLE'
export const READ_CONTENT_TABLE = 'QUORSA_ENGINE_READ_CONTENT_TABLE'
export const GAME_SETTINGS_TABLE = 'QUORSA_ENGINE_GAME_SETTINGS_TABLE'
export const GALLERY_DATA_TABLE = 'QUORSA_ENGINE_GALLERY_DATA_TABLE'
export const SHARED_PROFILE_TABLE = 'shared_profile'

export interface DataStoreRows {
  [ARCHIVE_DATA_TABLE]: ArchiveRecord
  [READ_CONTENT_TABLE]: ContentReadRecord
  [GAME_SETTINGS_TABLE]: Record<string, unknown>
  [GALLERY_DATA_TABLE]: GalleryRecord
  [SHARED_PROFILE_TABLE]: SharedProfileRecord & { id: DataStoreKey }
}

export type DataStoreTable = keyof DataStoreRows

/** Compared strictly: 1 and "1" are different keys. */
export type DataStoreKey = string | number

export function isDataStoreKey(key: unknown): key is DataStoreKey {
  return typeof key === 'string' || typeof key === 'number'
}

/** Table to the field that holds a row's key; "" means that every write names the key. */
export const DATA_STORE_SCHEMA: Readonly<Record<DataStoreTable, string>> = {
  [ARCHIVE_DATA_TABLE]: 'id',
  [READ_CONTENT_TABLE]: 'id',
  [GAME_SETTINGS_TABLE]: '',
  [GALLERY_DATA_TABLE]: 'id',
  [SHARED_PROFILE_TABLE]: 'id',
}

export interface DataStoreSystemApi extends SubSystem {
  get<T extends DataStoreTable>(table: T, key: DataStoreKey): Promise<DataStoreRows[T] | undefined>
  getAll<T extends DataStoreTable>(table: T): Promise<DataStoreRows[T][]>
  getKeys(table: DataStoreTable): Promise<DataStoreKey[]>
  /** Only the settings table takes a `key`. */
  put<T extends DataStoreTable>(table: T, row: DataStoreRows[T], key?: DataStoreKey): Promise<void>
  /** Stores both rows or none, whenever the page is closed. Not for the settings table. */
  putBoth<T extends DataStoreTable>(table: T, first: DataStoreRows[T], second: DataStoreRows[T]): Promise<void>
  delete(table: DataStoreTable, key: DataStoreKey): Promise<void>
  clear(table: DataStoreTable): Promise<void>
  exists(table: DataStoreTable, key: DataStoreKey): Promise<boolean>
}
