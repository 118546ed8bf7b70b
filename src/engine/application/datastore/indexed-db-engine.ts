import { createLogger } from '@engine/base/log'
import type { DataStoreKey } from '@engine/types/datastore'
import { Dexie } from 'dexie'
import type { DataStoreSchema, QEVDataStoreEngine } from './datastore-engine'

const log = createLogger('[IndexedDBEngine]')

/** The tables in the browser's database. The library multiplies versions by ten, so nothing else may open it. */
export class IndexedDBEngine implements QEVDataStoreEngine {
  private readonly database: Dexie

  constructor(name: string, version: number, schema: DataStoreSchema) {
    log.debug('开始初始化数据库...', { name, version })
    this.database = new Dexie(name)
    this.database.version(version).stores(schema)
    log.debug('数据库表结构已定义:', Object.keys(schema))
  }

  async initialize(): Promise<void> {
    await this.database.open()
    log.debug(`数据库连接已建立，版本 ${this.database.verno}`)
  }

  async getAll(table: string): Promise<unknown[]> {
    return this.database.table(table).toArray()
  }

  async get(table: string, key: DataStoreKey): Promise<unknown> {
    return this.database.table(table).get(key)
  }

  async put(table: string, row: unknown, key?: DataStoreKey): Promise<void> {
    await this.database.table(table).put(row, key)
  }

  async delete(table: string, key: DataStoreKey): Promise<void> {
    await this.database.table(table).delete(key)
  }

  async clear(table: string): Promise<void> {
    await this.database.table(table).clear()
  }
}
