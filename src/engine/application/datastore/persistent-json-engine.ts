import { createLogger } from '@engine/base/log'
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { type DataStoreKey, isDataStoreKey } from '@engine/types/datastore'
import type { FileSystemAdapter } from '@engine/types/host'
import { DatabaseFile } from './database-file'
import type { DataStoreSchema, QEVDataStoreEngine } from './datastore-engine'

const log = createLogger('[PersistentJSON]')

/** The tables in memory, with a file behind them that every change rewrites. Reads never fail. */
export class PersistentJSONEngine implements QEVDataStoreEngine {
  private readonly file: DatabaseFile

  constructor(
    dbName: string,
    private readonly schema: DataStoreSchema,
    rootPath: string,
    fileSystem: FileSystemAdapter,
  ) {
    this.file = new DatabaseFile(fileSystem, rootPath, dbName, Object.keys(schema))
  }

  initialize(): Promise<void> {
    return this.file.open()
  }

  /** Leaves out what is no row: every caller would stumble over it, and only a damaged file has it. */
  async getAll(table: string): Promise<unknown[]> {
    try {
      return this.table(table).rows.filter(isRecord)
    } catch (error) {
      log.error(`获取表 ${table} 所有数据失败:`, error)
      return []
    }
  }

  async getKeys(table: string): Promise<DataStoreKey[]> {
    const { keyPath } = this.table(table)
    return (await this.getAll(table)).map((row) => storedKey(row, keyPath)).filter(isDataStoreKey)
  }

  async get(table: string, key: DataStoreKey): Promise<unknown> {
    try {
      const { rows, keyPath } = this.table(table)
      return rows.find((row) => storedKey(row, keyPath) === key)
    } catch (error) {
      log.error(`获取表 ${table} 数据失败:`, error)
      return undefined
    }
  }

  put(table: string, row: unknown, explicitKey?: DataStoreKey): Promise<void> {
    return this.change('写入', table, (rows, keyPath) => {
      if (!isRecord(row)) throw new Error(`表 ${table} 只能写入对象`)
      const key = resolveWriteKey(table, keyPath, row, explicitKey)
      const { _id, ...fields } = row
      const copy = keyPath ? fields : { ...fields, _id: key }
      const first = rows.findIndex((other) => storedKey(other, keyPath) === key)
      const others = rows.filter((other) => storedKey(other, keyPath) !== key)
      others.splice(first < 0 ? others.length : first, 0, copy)
      return others
    })
  }

  /** Changes made at once share one write of the file. */
  async putBoth(table: string, ...rows: unknown[]): Promise<void> {
    await Promise.all(rows.map((row) => this.put(table, row)))
  }

  delete(table: string, key: DataStoreKey): Promise<void> {
    return this.change('删除', table, (rows, keyPath) => rows.filter((row) => storedKey(row, keyPath) !== key))
  }

  clear(table: string): Promise<void> {
    return this.change('清空', table, () => [])
  }

  /** When only the write fails the change stays, and reaches the file with the next one. */
  private async change(verb: string, table: string, edit: (rows: unknown[], keyPath: string) => unknown[]) {
    try {
      const { rows, keyPath } = this.table(table)
      this.file.stores[table] = edit(rows, keyPath)
      await this.file.save()
    } catch (error) {
      log.error(`${verb}表 ${table} 数据失败:`, error)
      throw error
    }
  }

  private table(name: string): { rows: unknown[]; keyPath: string } {
    const keyPath = ownValue(this.schema, name)
    if (keyPath === undefined) throw new Error(`表 ${name} 未注册`)
    const rows = this.file.stores[name]
    if (!Array.isArray(rows)) throw new Error(`表 ${name} 不存在或数据格式无效`)
    return { rows, keyPath }
  }
}

function getInlineKey(row: unknown, keyPath: string): unknown {
  return keyPath.split('.').reduce((value, field) => (isRecord(value) ? value[field] : undefined), row)
}

function storedKey(row: unknown, keyPath: string): unknown {
  return (keyPath ? getInlineKey(row, keyPath) : undefined) ?? getInlineKey(row, '_id')
}

function resolveWriteKey(table: string, keyPath: string, row: UnknownRecord, explicitKey?: DataStoreKey): unknown {
  if (!keyPath) {
    if (explicitKey === undefined) throw new Error(`表 ${table} 缺少显式主键`)
    return explicitKey
  }
  const inlineKey = getInlineKey(row, keyPath)
  if (inlineKey === undefined || inlineKey === null) throw new Error(`表 ${table} 缺少内联主键字段 ${keyPath}`)
  if (explicitKey !== undefined && explicitKey !== inlineKey) {
    throw new Error(`表 ${table} 的显式 key 与内联主键字段 ${keyPath} 不一致`)
  }
  return inlineKey
}
