import { QEVEventEmitter, type Subscription } from '@engine/base/event-emitter'
import { createLogger } from '@engine/base/log'
import { type DataStoreSystemApi, GALLERY_DATA_TABLE } from '@engine/types/datastore'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { GalleryEvents, GalleryRecord, GallerySystemApi } from '@engine/types/play-records'
import { QEVEngineSystem } from '../engine-system'

const log = createLogger('[QEVGallerySystem]')
/** A colour directive has to open the line, ahead of any prefix. */
const colouredLog = createLogger('%c[GallerySystem]')

const logFailedWrite = (error: unknown) => log.error('Failed to store the gallery data:', error)

/**
 * A durable list of gallery records. Memory answers at once; the table follows in the background.
 *
 * @public For hosts. The gallery screens show what the default shell's `gallery-screen.ts` keeps in variables.
 */
export class QEVGallerySystem extends QEVEngineSystem implements GallerySystemApi {
  private readonly emitter = new QEVEventEmitter<GalleryEvents>()
  private readonly records: GalleryRecord[] = []

  /** A gallery that cannot be read is no reason not to play. */
  override async initialize(): Promise<void> {
    try {
      const stored = await this.datastore.getAll(GALLERY_DATA_TABLE)
      // A record added while the table was being read is the newer one.
      this.records.unshift(...stored.filter(({ id }) => !this.hasGalleryData(id)))
      colouredLog.debug(`📦 Loaded ${stored.length} gallery records.`, 'color: lightgreen')
    } catch (error) {
      log.error('Failed to load the gallery data:', error)
    }
  }

  hasGalleryData(id: string): boolean {
    return this.getGalleryData(id) !== undefined
  }

  getGalleryData(id: string): GalleryRecord | undefined {
    return this.records.find((record) => record.id === id)
  }

  getAllGalleryDatas(): GalleryRecord[] {
    return this.records
  }

  addToGallery(records: readonly GalleryRecord[]): void {
    const heldIds = new Set(this.records.map(({ id }) => id))
    const added: GalleryRecord[] = []
    for (const record of records) {
      if (heldIds.has(record.id)) log.warn(`The gallery data with id ${record.id} already exists.`)
      else added.push(record)
    }
    this.records.push(...added)
    for (const record of added) this.datastore.put(GALLERY_DATA_TABLE, record).catch(logFailedWrite)
    this.emitter.emit('GalleryDataChanged', this.records)
    this.emitter.emit('GalleryDataAdded', added)
  }

  removeFromGallery(id: string): void {
    const record = this.getGalleryData(id)
    if (!record) {
      log.warn(`The gallery data with id ${id} does not exist.`)
      return
    }
    this.records.splice(this.records.indexOf(record), 1)
    this.datastore.delete(GALLERY_DATA_TABLE, id).catch(logFailedWrite)
    this.emitter.emit('GalleryDataChanged', this.records)
    this.emitter.emit('GalleryDataRemoved', record)
  }

  clearHistoryData(): void {
    this.records.length = 0
    this.datastore.clear(GALLERY_DATA_TABLE).catch(logFailedWrite)
    this.emitter.emit('GalleryDataChanged', this.records)
    this.emitter.emit('GalleryDataCleared', undefined)
  }

  on<Name extends keyof GalleryEvents>(event: Name, subscription: Subscription<GalleryEvents[Name]>): this {
    this.emitter.on(event, subscription)
    return this
  }

  off<Name extends keyof GalleryEvents>(
    event: Name,
    key?: unknown,
    callback?: (payload: GalleryEvents[Name]) => void,
  ): this {
    this.emitter.off(event, key, callback)
    return this
  }

  private get datastore(): DataStoreSystemApi {
    return this.application.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  }
}
