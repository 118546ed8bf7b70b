/*
 * Runs the saving, loading, moving and deleting of slots against a storage that `initialize` picks
 * for the host; until that has finished, whatever needs the storage throws. An operation that
 * changes slots reserves a turn, waits for the earlier ones, works on the storage and gives the
 * turn back even when it fails. A load holds its turn only while it reads and validates the
 * record, then hands the record to the engine's reload. `destroyed` is checked again after awaited
 * steps, so work that outlives the system rejects, or ends as superseded in the case of a load.
 */
import { QEVEventEmitter, type Subscription } from '@engine/base/event-emitter'
import { withinTime } from '@engine/base/signals'
import { uuid } from '@engine/base/uuid'
import {
  ARCHIVE_QUICK_SAVE_ARCHIVE_ID,
  type ArchiveEvents,
  type ArchiveLoadOutcome,
  type ArchiveOrder,
  type ArchiveRecord,
  type ArchiveSnapshotOptions,
  type ArchiveSystemApi,
  type ThumbnailMaker,
} from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVEngineSystem } from '../engine-system'
import { countArchiveLoad } from '../variable/system-variables'
import { type ArchiveBackends, openDatabaseBackends } from './archive-backends'
import { moveArchive } from './archive-move'
import { quickSaveThenNewest } from './archive-order'
import { applyArchiveState, collectArchiveState } from './archive-state'
import { type ArchiveStorageStrategy, type ArchiveValidator, archiveFileName } from './archive-storage'
import { ArchiveTurns, type Turn } from './archive-turns'
import { log } from './log'
import { SharedProfile } from './shared-profile'

const ARCHIVE_FORMAT_VERSION = 1
/** A save waits for its picture, and every later load for the save. */
const THUMBNAIL_PATIENCE_MS = 8000

interface ArchiveServices {
  thumbnails: ThumbnailMaker
  snapshotArchiveForRestore: ArchiveValidator
  /** The desktop shell keeps saves in files, every other host in the data store. */
  isDesktopShell: boolean
}

/** Saves the running game into slots and loads it again; also owns the profile that all saves share. */
export class QEVArchiveSystem extends QEVEngineSystem implements ArchiveSystemApi {
  private readonly emitter = new QEVEventEmitter<ArchiveEvents>()
  private readonly turns = new ArchiveTurns()
  private storageStrategy: ArchiveStorageStrategy | undefined
  /** Absent for a game without a usable id, whose shared variables travel in the slots. */
  private sharedProfile: SharedProfile | undefined
  /**
   * Stamped on records for slots without a readable predecessor; an overwritten save passes its
   * own version on.
   */
  private version = ARCHIVE_FORMAT_VERSION
  private destroyed = false

  constructor(
    application: QEVEngine,
    private readonly services: ArchiveServices,
  ) {
    super(application)
  }

  override async initialize(version = ARCHIVE_FORMAT_VERSION): Promise<void> {
    log.debug('🚀 [存档系统] 开始初始化...', { version })
    this.version = version
    const { slots, profile } = await this.openBackends()
    // `destroy` may have run while the backends were opening. Going on would create a shared
    // profile that `destroy` has already missed.
    if (this.destroyed) return

    const variables = this.application.getSubSystem(QEVEngineSubSystem.VariableSystem)
    variables.setSharedPersistenceFallbackToSlot(!profile)
    this.storageStrategy = slots
    this.sharedProfile =
      profile && new SharedProfile(profile, variables, (error) => this.emitter.emit('shared:write-failed', error))
    log.debug('✅ [存档系统] 初始化完成')
  }

  override destroy(): void {
    // A write already under way is not stopped by this: its save rejects afterwards, although the
    // record may have reached the storage.
    this.destroyed = true
    this.clearGameSnapshot()
    this.emitter.clear()
    this.sharedProfile?.destroy()
  }

  async save(
    slotId: number,
    userData?: unknown,
    quick = false,
    thumbnailOptions?: ArchiveSnapshotOptions,
  ): Promise<ArchiveRecord> {
    this.assertActive()
    // Either sign is enough, and the flag beats the number: a call with slot 5 and `quick` set
    // writes the quick save and leaves slot 5 alone.
    const isQuickSave = quick || slotId === ARCHIVE_QUICK_SAVE_ARCHIVE_ID
    const id = isQuickSave ? ARCHIVE_QUICK_SAVE_ARCHIVE_ID : slotId
    const fileName = archiveFileName(id)
    log.debug('💾 [存档系统] 开始保存存档...', { id, isQuickSave, hasUserData: userData !== undefined })

    // Reserved before the first await, so that saves to one slot queue in the order of their
    // calls.
    const turn = this.turns.reserveSlot(id)
    try {
      // `turn.ready` covers this load too, but it is awaited alongside the collecting below.
      // Without this separate wait the state would be collected while the earlier load was still
      // reading.
      if (turn.pendingLoad) await this.whileActive(turn.pendingLoad)
      const now = Date.now()
      // The copy keeps later edits by the caller out of the record while the save waits. Data that
      // cannot be cloned rejects the save. Without user data no key is added, so the spread of the
      // previous record can carry its `userParams` over.
      const userParams = userData === undefined ? {} : { userParams: structuredClone(userData) }
      // State and picture are taken while earlier turns finish, so waiting in the queue does not
      // delay the capture. The slot itself is not touched until all three are done.
      const [state, snapshotBase64Image] = await this.whileActive(
        Promise.all([collectArchiveState(this.application), this.makeThumbnail(thumbnailOptions), turn.ready]),
      )
      const previous = await this.whileActive(this.storage.loadForOverwrite(id))
      // Later spreads win, so the previous record fills only what the rest leaves open. A slot
      // first saved at 1000 and again at 5000 gets `modifiedTime` 5000 and keeps `createdTime`
      // 1000, provided the state brings none. The uuid is new for each write, and `finishSwap`
      // relies on it to tell which save lies in a slot.
      const record: ArchiveRecord = {
        ...(previous ?? { version: this.version, createdTime: now }),
        ...state,
        ...userParams,
        id,
        uuid: uuid(),
        isQuickSave,
        snapshotBase64Image,
        modifiedTime: now,
      }
      log.debug('💿 [存档系统] 准备写入存档数据...', { cursorIndex: record.cursorIndex })
      await this.whileActive(this.storage.save(record))
      // Not awaited: the save resolves without waiting for this flush.
      void this.application.getSubSystem(QEVEngineSubSystem.ContentReadSystem).flushReadContent()
      log.debug('✅ [存档系统] 存档保存成功！', { isQuickSave, fileName, ...summarize(record) })
      this.emitter.emit('update', now)
      this.emitter.emit('saved', id)
      return record
    } finally {
      // A turn that was never released would block later operations on this slot, and every later
      // load, clear and move.
      turn.release()
    }
  }

  quickSave(userData?: unknown, thumbnailOptions?: ArchiveSnapshotOptions): Promise<ArchiveRecord> {
    log.debug('⚡ [存档系统] 执行快速存档...')
    return this.save(ARCHIVE_QUICK_SAVE_ARCHIVE_ID, userData, true, thumbnailOptions)
  }

  /**
   * Builds the record in memory only: it takes no turn, needs no storage backend and makes no
   * picture, so nothing is written to a slot.
   */
  async captureArchiveData(): Promise<ArchiveRecord> {
    this.assertActive()
    const state = await this.whileActive(collectArchiveState(this.application))
    const now = Date.now()
    const times = { createdTime: now, modifiedTime: now }
    return {
      ...state,
      ...times,
      id: 0,
      uuid: uuid(),
      version: this.version,
      snapshotBase64Image: '',
      isQuickSave: false,
    }
  }

  async loadWithOutcome(id: number): Promise<ArchiveLoadOutcome> {
    log.debug('📂 [存档系统] 开始加载存档...', { id })
    // Taken before the wait, so that any later load or reload makes this one give up.
    const request = this.application.beginReloadRequest()
    // No turn has been reserved yet, so leaving here holds nobody up.
    if (request === null) return superseded('引擎已销毁，取消读档')

    const turn = this.turns.reserveLoad()
    let archive: ArchiveRecord | undefined
    try {
      await turn.ready
      // `whileActive` would reject here; a load reports the end of the system as an outcome
      // instead.
      if (this.destroyed) return superseded('引擎已销毁，取消读档')
      archive = await this.loadRestorable(id)
    } finally {
      // Released before the reload, so changes queued behind this load wait for its reading, not
      // for the whole restore.
      turn.release()
    }
    if (!archive) {
      log.warn(`⚠️ [存档系统] 未找到存档数据，存档ID: ${id}`)
      return { status: 'missing' }
    }

    log.debug('✅ [存档系统] 存档加载成功', summarize(archive))
    const isRestored = await this.application.reloadFromArchive(archive, request)
    if (!isRestored) return superseded('读档恢复被更新请求接管或引擎已销毁')
    this.emitter.emit('loaded', id)
    return { status: 'restored', archive }
  }

  /**
   * Folds a missing save and a superseded load into undefined. Callers that must tell them apart
   * need `loadWithOutcome`; a record that fails validation rejects in both.
   */
  async load(id: number): Promise<ArchiveRecord | undefined> {
    return restoredArchive(await this.loadWithOutcome(id))
  }

  quickLoadOutcome(): Promise<ArchiveLoadOutcome> {
    log.debug('⚡ [存档系统] 执行快速读档...')
    return this.loadWithOutcome(ARCHIVE_QUICK_SAVE_ARCHIVE_ID)
  }

  async quickLoad(): Promise<ArchiveRecord | undefined> {
    return restoredArchive(await this.quickLoadOutcome())
  }

  /**
   * Reads the slot again by id and takes no turn. `beforeApplying` runs only once a valid record
   * is in hand, so a missing or invalid save returns or rejects without it having been called.
   */
  async restoreArchiveData(id: number, beforeApplying?: () => void): Promise<ArchiveRecord | null> {
    this.assertActive()
    log.debug('🔧 [存档系统] 开始恢复存档数据...', { id })
    const record = await this.whileActive(this.loadRestorable(id))
    if (!record) {
      log.error(`❌ [存档系统] 无法获取存档数据，存档ID: ${id}`)
      return null
    }
    beforeApplying?.()
    // The callback lets the applying notice a destroy midway, since `whileActive` looks only after
    // the whole step has ended.
    await this.whileActive(applyArchiveState(this.application, record, () => this.destroyed))
    // Comes last, so a restore that failed or was cut off is not counted.
    countArchiveLoad(this.application.getSubSystem(QEVEngineSubSystem.VariableSystem))
    log.debug('✅ [存档系统] 存档数据恢复完成', summarize(record))
    return record
  }

  /**
   * Hands out the record without the restore validation, so it can return a save that a load would
   * reject.
   */
  async getArchive(id: number): Promise<ArchiveRecord | undefined> {
    return this.storage.load(id)
  }

  async hasArchive(id: number): Promise<boolean> {
    return this.storage.isArchiveExists(id)
  }

  getAllArchives(sorted = true): Promise<ArchiveRecord[]> {
    return this.summarizeArchives((archive) => archive, sorted)
  }

  /**
   * Records are read and reduced one by one, so a small summary spares the caller from holding all
   * full records at once. It must keep the fields that the sorting compares; unsorted results
   * follow the storage's own order.
   */
  async summarizeArchives<Summary extends ArchiveOrder>(
    summarize: (archive: ArchiveRecord) => Summary,
    sorted = true,
  ): Promise<Summary[]> {
    const summaries: Summary[] = []
    for await (const archive of this.storage.readAll()) summaries.push(summarize(archive))
    return sorted ? summaries.sort(quickSaveThenNewest) : summaries
  }

  /**
   * Does not ask whether the slot held anything: the events follow as soon as the storage's
   * deletion resolves.
   */
  async deleteArchiveData(id: number): Promise<void> {
    this.assertActive()
    const fileName = archiveFileName(id)
    log.debug('🗑️ [存档系统] 开始删除存档...', { id })
    await this.inTurn(this.turns.reserveSlot(id), () => this.storage.delete(id))
    log.debug('✅ [存档系统] 存档删除成功', { id, fileName })
    this.emitter.emit('update', Date.now())
    this.emitter.emit('deleted', id)
  }

  async moveArchiveData(fromId: number, toId: number): Promise<boolean> {
    this.assertActive()
    // Equal, zero, negative or fractional ids are refused before a turn is taken: 3 to 3 and 0 to
    // 5 both give false.
    if (fromId === toId || ![fromId, toId].every((id) => Number.isSafeInteger(id) && id > 0)) return false
    log.debug('📦 [存档系统] 开始移动存档...', { fromId, toId })
    const move = () => moveArchive(this.storage, fromId, toId, () => this.assertActive())
    // A move touches two slots, so one slot's turn would not be enough.
    const result = await this.inTurn(this.turns.reserveAll(), move)
    if (result === 'missing') return false
    log.debug('✅ [存档系统] 存档移动成功')
    this.emitter.emit('update', Date.now())
    // After a swap the source slot holds the other save; otherwise it is empty. Moving 2 to 5 thus
    // reports 2 as saved if 5 was occupied and as deleted if not, and 5 as saved either way.
    this.emitter.emit(result === 'swapped' ? 'saved' : 'deleted', fromId)
    this.emitter.emit('saved', toId)
    return true
  }

  async clearAllArchiveData(): Promise<void> {
    this.assertActive()
    log.warn('⚠️ [存档系统] 开始清理所有存档数据...')
    await this.inTurn(this.turns.reserveAll(), () => this.storage.clearAll())
    log.debug('✅ [存档系统] 所有存档数据已清理')
    const now = Date.now()
    this.emitter.emit('update', now)
    this.emitter.emit('cleared', now)
  }

  /** Accepted and ignored: there is only one format version. */
  registerVersionMigration(): void {}

  getVersion(): number {
    return this.version
  }

  async loadSharedProfile(): Promise<void> {
    await this.sharedProfile?.load()
  }

  /**
   * Without a profile there is nothing to write, so the answer is true until the system is
   * destroyed.
   */
  async flushSharedProfile(): Promise<boolean> {
    return this.sharedProfile ? this.sharedProfile.flush() : !this.destroyed
  }

  async resetShared(): Promise<void> {
    this.assertActive()
    // Without a profile only the running variables are cleared here; no slot is rewritten.
    if (this.sharedProfile) await this.sharedProfile.reset()
    else this.application.getSubSystem(QEVEngineSubSystem.VariableSystem).clearPersistenceScope('shared')
  }

  cacheGameSnapshot(): Promise<void> {
    return this.services.thumbnails.cacheGameSnapshot()
  }

  ensureGameSnapshot(): Promise<boolean> {
    return this.services.thumbnails.ensureGameSnapshot()
  }

  hasGameSnapshot(): boolean {
    return this.services.thumbnails.hasGameSnapshot()
  }

  clearGameSnapshot(): void {
    this.services.thumbnails.clearGameSnapshot()
  }

  on<Name extends keyof ArchiveEvents>(event: Name, subscription: Subscription<ArchiveEvents[Name]>): this {
    this.emitter.on(event, subscription)
    return this
  }

  off<Name extends keyof ArchiveEvents>(
    event: Name,
    key?: unknown,
    callback?: (payload: ArchiveEvents[Name]) => void,
  ): this {
    this.emitter.off(event, key, callback)
    return this
  }

  /**
   * Only the file storage receives the validator, but `loadRestorable` applies it to loads on
   * either host.
   */
  private async openBackends(): Promise<ArchiveBackends> {
    if (!this.services.isDesktopShell) return openDatabaseBackends(this.application)
    const { openFileBackends } = await import('./file-backends')
    return openFileBackends(this.application, this.services.snapshotArchiveForRestore)
  }

  private get storage(): ArchiveStorageStrategy {
    if (!this.storageStrategy) throw new Error('Archive system is not initialized')
    return this.storageStrategy
  }

  /** Rejects for a save that cannot be restored, before anything is given up for it. */
  private async loadRestorable(id: number): Promise<ArchiveRecord | undefined> {
    const stored = await this.storage.load(id)
    if (!stored) return undefined
    return this.services.snapshotArchiveForRestore(stored)
  }

  /** The player's progress matters more than its picture. */
  private async makeThumbnail(options?: ArchiveSnapshotOptions): Promise<string> {
    try {
      // Running out of time yields undefined, which is turned into an error so that slowness and
      // failure share one fallback.
      const picture = await withinTime(this.services.thumbnails.prepareSnapshotForSave(options), THUMBNAIL_PATIENCE_MS)
      if (picture === undefined) throw new Error('缩略图生成超时')
      return picture
    } catch (error) {
      log.warn('⚠️ [存档系统] 缩略图生成失败，存档将不带缩略图', error)
      return ''
    }
  }

  /**
   * Takes a function, not a promise, because a promise would mean that the change had already
   * started before its turn. The first check keeps a destroyed system from starting it, the second
   * from reporting success.
   */
  private async inTurn<T>(turn: Turn, change: () => Promise<T>): Promise<T> {
    try {
      await this.whileActive(turn.ready)
      return await this.whileActive(change())
    } finally {
      turn.release()
    }
  }

  /**
   * Checks after the step, not before: the step is already running when it is passed in, and its
   * own rejection goes through unchanged.
   */
  private async whileActive<T>(step: Promise<T>): Promise<T> {
    const result = await step
    this.assertActive()
    return result
  }

  private assertActive(): void {
    if (this.destroyed) throw new Error('Archive operation cancelled: system has been destroyed')
  }
}

function superseded(reason: string): ArchiveLoadOutcome {
  log.warn(`⚠️ [存档系统] ${reason}`)
  return { status: 'superseded' }
}

function restoredArchive(outcome: ArchiveLoadOutcome): ArchiveRecord | undefined {
  return outcome.status === 'restored' ? outcome.archive : undefined
}

function summarize({ id, cursorIndex, createdTime, modifiedTime, currentSpeaker }: ArchiveRecord) {
  return { id, cursorIndex, createdTime, modifiedTime, currentSpeaker }
}
