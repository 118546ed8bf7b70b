import { ARCHIVE_DB_VERSION } from '@engine/base/build-settings'
import { createLogger } from '@engine/base/log'
import {
  DATA_STORE_SCHEMA,
  type DataStoreKey,
  type DataStoreRows,
  type DataStoreSystemApi,
  type DataStoreTable,
} from '@engine/types/datastore'
import { QEVEngineAdapters } from '@engine/types/engine'
import { QEVEngineSystem } from '../engine-system'
import type { QEVDataStoreEngine } from './datastore-engine'
import { pathJoin, resolveNamespacedDatabaseName, resolveNamespacedGameDataDir } from './game-data-location'
import { IndexedDBEngine } from './indexed-db-engine'

const log = createLogger('[DB System]')

const QUORSA_COMMON_DB_VERSION = Math.max(2, ARCHIVE_DB_VERSION)

const QUORSA_COMMON_DB_NAME = 'QUORSA_ENGINE_COMMON_DB'

/**
 * Tables of rows found by key: in one encrypted file where the host has files, else in the browser's database.
 * It stays open when the engine is destroyed, because the last writes of the other sub-systems are still under way.
 */
export class QEVDataStoreSystem extends QEVEngineSystem implements DataStoreSystemApi {
  private datastoreEngine: QEVDataStoreEngine | undefined

  override async initialize(): Promise<void> {
    try {
      const { engine, name, label } = await this.chooseEngine()
      await engine.initialize()
      this.datastoreEngine = engine
      log.debug(`数据库初始化完成 name=${name} version=${QUORSA_COMMON_DB_VERSION} engine=${label}`)
    } catch (error) {
      log.error('初始化数据库失败:', error)
      throw error
    }
  }

  get<T extends DataStoreTable>(table: T, key: DataStoreKey): Promise<DataStoreRows[T] | undefined>
  async get(table: DataStoreTable, key: DataStoreKey): Promise<unknown> {
    return this.engine.get(table, key)
  }

  getAll<T extends DataStoreTable>(table: T): Promise<DataStoreRows[T][]>
  async getAll(table: DataStoreTable): Promise<unknown[]> {
    return this.engine.getAll(table)
  }

  async getKeys(table: DataStoreTable): Promise<DataStoreKey[]> {
    return this.engine.getKeys(table)
  }

  async put<T extends DataStoreTable>(table: T, row: DataStoreRows[T], key?: DataStoreKey): Promise<void> {
    await this.engine.put(table, row, key)
  }

  async putBoth<T extends DataStoreTable>(table: T, first: DataStoreRows[T], second: DataStoreRows[T]): Promise<void> {
    await this.engine.putBoth(table, first, second)
  }

  async delete(table: DataStoreTable, key: DataStoreKey): Promise<void> {
    await this.engine.delete(table, key)
  }

  async clear(table: DataStoreTable): Promise<void> {
    await this.engine.clear(table)
  }

  async exists(table: DataStoreTable, key: DataStoreKey): Promise<boolean> {
    return (await this.get(table, key)) !== undefined
  }

  private get engine(): QEVDataStoreEngine {
    if (!this.datastoreEngine) throw new Error('[DB System] 数据库尚未初始化')
    return this.datastoreEngine
  }

  private async chooseEngine(): Promise<{ engine: QEVDataStoreEngine; name: string; label: string }> {
    const fileSystem = this.application.getAdapter(QEVEngineAdapters.FileSystem)
    const { game_data_dir: dataDir, game_data_namespace: namespace } = this.application.getConfig()
    if (fileSystem) {
      const { PersistentJSONEngine } = await import('./persistent-json-engine')
      const folder = pathJoin(resolveNamespacedGameDataDir(dataDir, namespace), 'db')
      const engine = new PersistentJSONEngine(QUORSA_COMMON_DB_NAME, DATA_STORE_SCHEMA, folder, fileSystem)
      return { engine, name: QUORSA_COMMON_DB_NAME, label: 'FileDB(JSON)' }
    }
    const name = resolveNamespacedDatabaseName(QUORSA_COMMON_DB_NAME, namespace)
    return { engine: new IndexedDBEngine(name, QUORSA_COMMON_DB_VERSION, DATA_STORE_SCHEMA), name, label: 'IndexedDB' }
  }
}
