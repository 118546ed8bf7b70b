import { isRecord } from '@engine/base/records'
import { readList } from '@engine/content/read'
import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID, type ArchiveRecord } from '@engine/types/archive'
import type { FileSystemAdapter } from '@engine/types/host'
import { pathJoin } from '../datastore/game-data-location'
import { qevDecrypt, qevEncrypt } from '../datastore/record-encryption'
import { copyCorruptFileAside, writeRecordFile } from '../datastore/record-files'
import {
  ARCHIVE_FILE_SUFFIX,
  type ArchiveStorageStrategy,
  type ArchiveValidator,
  archiveFileName,
} from './archive-storage'
import { log } from './log'

const NUMBERED_FILE_NAME = /^(-?\d+)\.save$/
/** Does not end in ".save", so it is no slot. */
const SWAP_FILE = 'swap.pending'

/** Saves as one encrypted file a slot, for the desktop shell. */
export class FileStorageStrategy implements ArchiveStorageStrategy {
  private readonly swapPath: string

  constructor(
    private readonly fileSystem: FileSystemAdapter,
    private readonly folder: string,
    private readonly validate: ArchiveValidator,
  ) {
    this.swapPath = pathJoin(folder, SWAP_FILE)
  }

  async save(record: ArchiveRecord): Promise<void> {
    const path = this.pathOf(record.isQuickSave ? ARCHIVE_QUICK_SAVE_ARCHIVE_ID : record.id)
    await this.fileSystem.mkdir(this.folder, { recursive: true })
    await writeRecordFile(this.fileSystem, path, qevEncrypt(record))
    log.debug(`[文件存储策略] 已写入存档: ${path}`)
  }

  /** The second save lies in no slot while the first one is written over it, so both are also kept in a file until then. */
  async saveBoth(first: ArchiveRecord, second: ArchiveRecord): Promise<void> {
    await writeRecordFile(this.fileSystem, this.swapPath, qevEncrypt([first, second]))
    await this.save(first)
    await this.save(second)
    await this.fileSystem.deleteFile(this.swapPath)
  }

  /** After a start: finishes a swap that was cut short when the first save was in both slots. */
  async finishSwap(): Promise<void> {
    try {
      const text = await this.fileSystem.readFile(this.swapPath)
      if (!text) return
      const [first, second] = readList(qevDecrypt(text)).filter(isStoredArchive)
      if (first && second) {
        const slots = await Promise.all([this.load(first.id), this.load(second.id)])
        if (slots.every((record) => record?.uuid === first.uuid)) await this.save(second)
      }
      await this.fileSystem.deleteFile(this.swapPath)
    } catch (error) {
      log.warn('⚠️ [文件存储策略] 无法完成中断的存档交换', error)
    }
  }

  async load(id: number): Promise<ArchiveRecord | undefined> {
    const text = await this.readText(this.pathOf(id))
    return text ? decodeArchive(text) : undefined
  }

  async loadForOverwrite(id: number): Promise<ArchiveRecord | undefined> {
    const path = this.pathOf(id)
    const text = await this.readText(path)
    if (!text) return undefined
    try {
      return this.readSlot(id, text)
    } catch (error) {
      const backupPath = await copyCorruptFileAside(this.fileSystem, path, text)
      log.warn(`⚠️ [文件存储策略] 存档文件损坏，已另存为: ${backupPath}`, error)
      return undefined
    }
  }

  async isArchiveExists(id: number): Promise<boolean> {
    return this.fileSystem.exists(this.pathOf(id))
  }

  /** The numbered saves that could be restored, in the folder's order. */
  async *readAll(): AsyncIterable<ArchiveRecord> {
    for (const name of await this.fileSystem.readDir(this.folder)) {
      const record = await this.readListed(name)
      if (record) yield record
    }
  }

  async delete(id: number): Promise<void> {
    const path = this.pathOf(id)
    await this.fileSystem.deleteFile(path)
    log.debug(`[文件存储策略] 已删除存档: ${path}`)
  }

  async clearAll(): Promise<void> {
    for (const name of await this.fileSystem.readDir(this.folder)) {
      if (name.endsWith(ARCHIVE_FILE_SUFFIX)) await this.fileSystem.deleteFile(pathJoin(this.folder, name))
    }
    log.debug(`[文件存储策略] 已清空存档目录: ${this.folder}`)
  }

  private async readListed(name: string): Promise<ArchiveRecord | undefined> {
    const id = Number(NUMBERED_FILE_NAME.exec(name)?.[1])
    if (!Number.isSafeInteger(id) || id === ARCHIVE_QUICK_SAVE_ARCHIVE_ID) return undefined
    try {
      const text = await this.fileSystem.readFile(pathJoin(this.folder, name))
      return text ? this.readSlot(id, text) : undefined
    } catch (error) {
      log.warn(`[文件存储策略] 跳过无法读取的存档: ${name}`, error)
      return undefined
    }
  }

  /** Throws for a file that the listing leaves out: its slot looks empty to the player. */
  private readSlot(id: number, text: string): ArchiveRecord {
    const record = this.validate(qevDecrypt(text))
    const isQuickSave = id === ARCHIVE_QUICK_SAVE_ARCHIVE_ID
    if (record.id !== id || (record.isQuickSave && !isQuickSave)) {
      throw new Error('Archive slot id does not match filename')
    }
    return record
  }

  private async readText(path: string): Promise<string | null> {
    log.debug(`[文件存储策略] 读取存档: ${path}`)
    const text = await this.fileSystem.readFile(path)
    if (text === '') log.warn(`⚠️ [文件存储策略] 存档文件为空: ${path}`)
    return text
  }

  private pathOf(id: number): string {
    return pathJoin(this.folder, archiveFileName(id))
  }
}

function decodeArchive(text: string): ArchiveRecord {
  const stored = qevDecrypt(text)
  if (!isStoredArchive(stored)) throw new TypeError('Invalid archive data')
  return stored
}

/** The fields are left to the restore: a save that cannot be restored can still be moved or overwritten. */
function isStoredArchive(value: unknown): value is ArchiveRecord {
  return isRecord(value)
}
