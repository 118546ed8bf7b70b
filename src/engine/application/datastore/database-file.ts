import { createLogger } from '@engine/base/log'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { FileSystemAdapter } from '@engine/types/host'
import { pathJoin } from './game-data-location'
import { qevDecrypt, qevEncrypt } from './record-encryption'
import { copyCorruptFileAside, writeRecordFile } from './record-files'

const log = createLogger('[PersistentJSON]')

/** One encrypted file that holds a list of rows for every table. It is read once and from then on only written. */
export class DatabaseFile {
  /** Tables that only the file knows stay in here and are written back as they are. */
  stores: UnknownRecord = {}
  private readonly dbPath: string
  private writeQueue: Promise<unknown> = Promise.resolve()
  private waitingWrite: Promise<void> | undefined

  constructor(
    private readonly fileSystem: FileSystemAdapter,
    private readonly rootPath: string,
    dbName: string,
    private readonly tables: readonly string[],
  ) {
    this.dbPath = pathJoin(rootPath, `${dbName}.json`)
  }

  /** Only a file that is known to be missing or damaged is replaced: a failed read fails the start. */
  async open(): Promise<void> {
    await this.fileSystem.mkdir(this.rootPath, { recursive: true })
    const text = await this.fileSystem.readFile(this.dbPath)
    if (text === null) {
      log.debug(`创建数据库: ${this.diagnosticPath(this.dbPath)}`)
      return this.startEmpty()
    }
    try {
      this.stores = this.withAllTables(qevDecrypt(text))
    } catch (error) {
      await this.recoverCorruptDatabase(text, error)
    }
  }

  /** Settles with the write that carries the present rows. All who come during one write share the next. */
  save(): Promise<void> {
    if (!this.waitingWrite) {
      this.waitingWrite = this.writeQueue.then(() => {
        this.waitingWrite = undefined
        return writeRecordFile(this.fileSystem, this.dbPath, qevEncrypt(this.stores))
      })
      this.writeQueue = Promise.allSettled([this.waitingWrite])
    }
    return this.waitingWrite
  }

  private startEmpty(): Promise<void> {
    this.stores = this.withAllTables({})
    return this.save()
  }

  private withAllTables(stores: unknown): UnknownRecord {
    if (!isRecord(stores)) throw new Error('[PersistentJSON] 数据库根节点不是对象')
    for (const table of this.tables) {
      if (stores[table] === undefined) stores[table] = []
      if (!Array.isArray(stores[table])) throw new Error(`[PersistentJSON] 表 ${table} 的数据不是数组`)
    }
    return stores
  }

  private async recoverCorruptDatabase(text: string, damage: unknown): Promise<void> {
    const source = this.diagnosticPath(this.dbPath)
    try {
      const backup = this.diagnosticPath(await copyCorruptFileAside(this.fileSystem, this.dbPath, text))
      await this.startEmpty()
      log.error(`数据库损坏，已隔离并重建: source=${source} backup=${backup}。请保留备份并反馈日志。`, damage)
    } catch (cause) {
      log.error(`数据库损坏且自动恢复失败: source=${source}。请检查目录写权限并保留原文件。`, cause)
      throw new Error(`[PersistentJSON] 数据库损坏且自动恢复失败: ${source}`, { cause })
    }
  }

  private diagnosticPath(path: string): string {
    return this.fileSystem.resolvePath?.(path) ?? path
  }
}
