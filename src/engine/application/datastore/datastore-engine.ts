import type { DataStoreKey } from '@engine/types/datastore'

/** Table to the (dotted) path of the field that holds a row's key; "" means that every write names the key. */
export type DataStoreSchema = Readonly<Record<string, string>>

/** A place where the tables of one game live. */
export interface QEVDataStoreEngine {
  initialize(): Promise<void>
  getAll(table: string): Promise<unknown[]>
  getKeys(table: string): Promise<DataStoreKey[]>
  get(table: string, key: DataStoreKey): Promise<unknown>
  put(table: string, row: unknown, key?: DataStoreKey): Promise<void>
  /** Stores both rows or none. */
  putBoth(table: string, first: unknown, second: unknown): Promise<void>
  delete(table: string, key: DataStoreKey): Promise<void>
  clear(table: string): Promise<void>
}
