import { createLogger } from '@engine/base/log'
import { uuid } from '@engine/base/uuid'
import { type DataStoreSystemApi, READ_CONTENT_TABLE } from '@engine/types/datastore'
import { QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import type { ContentReadRecord, ContentReadSystemApi } from '@engine/types/play-records'
import { QEVEngineSystem } from '../engine-system'

const log = createLogger('[ContentReadSystem]')
/** A colour directive has to open the line, ahead of any prefix. */
const colouredLog = createLogger('%c[ContentReadSystem]')

/**
 * A database in a file is encrypted whole at every write, which takes long enough to stall a line as it types. A window
 * that is closed from outside may lose the marks of this long.
 */
const FILE_WRITE_DELAY_MS = 10_000

/** Remembers across launches what has been read. Memory answers at once; the table follows in the background. */
export class QEVContentReadSystem extends QEVEngineSystem implements ContentReadSystemApi {
  private records = new Map<string, ContentReadRecord>()
  private currentSystemId = uuid()
  private readonly unwritten = new Map<string, ContentReadRecord>()
  /** Settles with the last write that has begun. */
  private written: Promise<unknown> = Promise.resolve()
  private writeTimer: ReturnType<typeof setTimeout> | undefined
  private readonly flushNow = () => void this.flushReadContent()

  override async initialize(): Promise<void> {
    log.debug('开始初始化...')
    log.debug('开始加载已读内容记录...')
    try {
      const rows = await this.datastore.getAll(READ_CONTENT_TABLE)
      this.records = new Map(rows.map((row) => [row.id, row]))
    } catch (error) {
      log.error('加载已读内容记录失败:', error)
      throw error
    }
    colouredLog.debug(`📦 Loaded ${this.records.size} read content records.`, 'color: lightgreen')
    log.debug('初始化完成')
  }

  override destroy(): void {
    this.flushNow()
    this.records.clear()
  }

  startNewReadSession(): void {
    this.currentSystemId = uuid()
  }

  setContentRead(contentId: string): void {
    if (!contentId) {
      log.warn('Set read content uuid is empty.')
      return
    }
    const record = { id: contentId, onSystemId: this.currentSystemId }
    this.records.set(contentId, record)
    this.unwritten.set(contentId, record)
    if (this.application.getAdapter(QEVEngineAdapters.FileSystem)) {
      this.writeTimer ??= setTimeout(this.flushNow, FILE_WRITE_DELAY_MS)
      globalThis.window?.addEventListener('beforeunload', this.flushNow)
    } else {
      this.flushNow()
    }
  }

  async flushReadContent(): Promise<void> {
    clearTimeout(this.writeTimer)
    this.writeTimer = undefined
    globalThis.window?.removeEventListener('beforeunload', this.flushNow)
    // Rows that are put in one turn share one write of the file.
    const writes = Array.from(this.unwritten.values(), (record) => this.datastore.put(READ_CONTENT_TABLE, record))
    this.unwritten.clear()
    const writing = Promise.all(writes).catch((error) => log.error('保存已读内容记录失败:', error))
    // Whoever waits also means the marks that an earlier call is still writing.
    this.written = Promise.all([this.written, writing])
    await this.written
  }

  setContentUnread(contentId: string): void {
    if (!contentId) {
      log.warn('Set unread content uuid is empty.')
      return
    }
    this.records.delete(contentId)
    this.unwritten.delete(contentId)
    this.datastore.delete(READ_CONTENT_TABLE, contentId).catch((error) => log.error('删除已读内容记录失败:', error))
  }

  isContentRead(contentId: string): boolean {
    return contentId !== '' && this.records.has(contentId)
  }

  isContentReadBefore(contentId: string): boolean {
    return this.isContentRead(contentId) && this.records.get(contentId)?.onSystemId !== this.currentSystemId
  }

  clearAllReadContent(): void {
    this.records.clear()
    this.unwritten.clear()
    this.datastore.clear(READ_CONTENT_TABLE).catch((error) => log.error('清空已读内容记录失败:', error))
  }

  private get datastore(): DataStoreSystemApi {
    return this.application.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  }
}
