/*
 * Keeps one map per table for the life of the instance, each row under its own id or under a key
 * from the caller. Rows are cloned on the way in and again on the way out, so nobody can change a
 * stored row by holding on to an object.
 */
import {
  DATA_STORE_SCHEMA,
  type DataStoreKey,
  type DataStoreRows,
  type DataStoreSystemApi,
  type DataStoreTable,
  isDataStoreKey,
} from '@engine/types/datastore'

/** Copies rows in and out, as a database does. Give one to two engines in turn to play a restart. */
export class MemoryDataStore implements DataStoreSystemApi {
  private readonly tables: { [T in DataStoreTable]: Map<DataStoreKey, DataStoreRows[T]> } = {
    QUORSA_ENGINE_ARCHIVE_DATA_TABLE: new Map(),
    QUORSA_ENGINE_READ_CONTENT_TABLE: new Map(),
    QUORSA_ENGINE_GAME_SETTINGS_TABLE: new Map(),
    QUORSA_ENGINE_GALLERY_DATA_TABLE: new Map(),
    shared_profile: new Map(),
  }

  initialize(): void {}

  /**
   * Leaves the rows in place, so that the next engine given this store finds them.
   */
  destroy(): void {}

  async get<T extends DataStoreTable>(table: T, key: DataStoreKey): Promise<DataStoreRows[T] | undefined> {
    return structuredClone(this.tables[table].get(key))
  }

  async getAll<T extends DataStoreTable>(table: T): Promise<DataStoreRows[T][]> {
    return structuredClone([...this.tables[table].values()])
  }

  async getKeys(table: DataStoreTable): Promise<DataStoreKey[]> {
    return [...this.tables[table].keys()]
  }

  async put<T extends DataStoreTable>(table: T, row: DataStoreRows[T], key?: DataStoreKey): Promise<void> {
    // The schema entry of a table decides: either the row carries its key as `id` and `key` is
    // ignored, or the caller has to pass `key`.
    const rowKey = DATA_STORE_SCHEMA[table] ? row.id : key
    if (!isDataStoreKey(rowKey)) throw new Error(`A row of ${table} has no key`)
    this.tables[table].set(rowKey, structuredClone(row))
  }

  async putBoth<T extends DataStoreTable>(table: T, ...rows: DataStoreRows[T][]): Promise<void> {
    // No key is passed on, so this suits tables whose rows carry their id.
    await Promise.all(rows.map((row) => this.put(table, row)))
  }

  async delete(table: DataStoreTable, key: DataStoreKey): Promise<void> {
    this.tables[table].delete(key)
  }

  async clear(table: DataStoreTable): Promise<void> {
    this.tables[table].clear()
  }

  async exists(table: DataStoreTable, key: DataStoreKey): Promise<boolean> {
    return this.tables[table].has(key)
  }
}
