import { quickSaveThenNewest } from '@engine/application/archive/archive-order'
import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'
import type { SDKArchiveSlot } from '../../../sdk/api/archive'

const log = createLogger('[archive-slots]')

type Slots = readonly SDKArchiveSlot[]

export type ArchiveNoticeKind = 'update' | 'saved' | 'loaded' | 'deleted' | 'cleared'

interface ArchiveSlotSource {
  list(): Promise<Slots>
  get(id: number): Promise<SDKArchiveSlot | undefined>
  /** Awaited before a list is published. */
  prepare?(slots: Slots): Promise<void>
  /** The part of the list that is kept while nobody is subscribed. */
  retain?(slots: Slots): Slots
}

/** What has happened to the saves since they were last read. */
interface Backlog {
  wantsFullReload: boolean
  wasUpdated: boolean
  wasCleared: boolean
  slotNotices: Map<number, 'saved' | 'deleted'>
}

/** The sorted list of saves. It follows changes slot by slot, because listing reads every save with its thumbnail. */
export class ArchiveSlotStore {
  private slots: Slots = []
  private readonly listeners = new Listeners('[archive-slots] listener error:')
  private backlog: Backlog | undefined
  private phase: 'inert' | 'idle' | 'refreshing' | 'disposed' = 'inert'
  private wasWarmed = false
  /** Whether the running refresh has listed all saves, rather than started from the published list. */
  private refreshIsComplete = false
  private lastRefreshFailed = false

  constructor(private readonly source: ArchiveSlotSource) {}

  readonly getSnapshot = (): Slots => this.slots

  readonly warm = (): void => {
    if (this.wasWarmed || this.isDisposed()) return
    this.wasWarmed = true
    this.reloadFully()
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    if (this.isDisposed()) return () => {}
    // Without listeners the published list is only the retained part, and so is a refresh that started from it.
    if (this.listeners.isEmpty && !this.refreshIsComplete) this.reloadFully()
    const stopListening = this.listeners.add(listener)
    return () => {
      stopListening()
      if (this.listeners.isEmpty) this.slots = this.retained(this.slots)
    }
  }

  /** `slotId` counts for "saved" and "deleted" only. */
  changed(kind: ArchiveNoticeKind, slotId?: number): void {
    if (kind === 'loaded' || this.phase === 'inert' || this.isDisposed()) return
    const backlog = this.scheduleRefresh()
    if (kind === 'cleared') {
      backlog.wasCleared = true
      backlog.slotNotices.clear()
    } else if (kind === 'update' || slotId === undefined) {
      backlog.wasUpdated = true
    } else {
      backlog.slotNotices.set(slotId, kind)
    }
  }

  dispose(): void {
    this.phase = 'disposed'
    this.slots = []
    this.backlog = undefined
  }

  private isDisposed(): boolean {
    return this.phase === 'disposed'
  }

  private reloadFully(): void {
    this.scheduleRefresh().wantsFullReload = true
  }

  /** Returns the backlog that the scheduled or running refresh will work off. */
  private scheduleRefresh(): Backlog {
    if (this.phase !== 'refreshing') {
      this.phase = 'refreshing'
      queueMicrotask(() => void this.refresh())
    }
    this.backlog ??= { wantsFullReload: false, wasUpdated: false, wasCleared: false, slotNotices: new Map() }
    return this.backlog
  }

  private async refresh(): Promise<void> {
    while (this.backlog) {
      try {
        await this.workOffBacklog()
      } catch (error) {
        this.lastRefreshFailed = true
        this.refreshIsComplete = false
        if (!this.isDisposed()) log.warn('Failed to refresh slots', error)
      }
    }
    if (!this.isDisposed()) this.phase = 'idle'
  }

  private async workOffBacklog(): Promise<void> {
    let slots = this.slots
    while (this.backlog) {
      const backlog = this.backlog
      this.backlog = undefined
      slots = await this.read(slots, backlog)
      if (!this.backlog && !this.isDisposed()) await this.source.prepare?.(slots)
    }
    if (this.isDisposed()) return
    this.lastRefreshFailed = false
    this.refreshIsComplete = false
    const sorted = [...slots].sort(quickSaveThenNewest)
    this.slots = this.listeners.isEmpty ? this.retained(sorted) : sorted
    this.listeners.notify()
  }

  private async read(known: Slots, { wantsFullReload, wasUpdated, wasCleared, slotNotices }: Backlog): Promise<Slots> {
    const isUnexplained = wasUpdated && !wasCleared && slotNotices.size === 0
    if (wantsFullReload || isUnexplained || this.lastRefreshFailed) {
      this.refreshIsComplete = true
      return this.source.list()
    }
    const slots = new Map(wasCleared ? [] : known.map((slot) => [slot.id, slot]))
    for (const [id, kind] of slotNotices) {
      const slot = kind === 'saved' && !this.isDisposed() ? await this.source.get(id) : undefined
      if (slot) slots.set(id, slot)
      else slots.delete(id)
    }
    return [...slots.values()]
  }

  private retained(slots: Slots): Slots {
    return this.source.retain?.(slots) ?? slots
  }
}

export function createArchiveSlotStore(source: ArchiveSlotSource): ArchiveSlotStore {
  return new ArchiveSlotStore(source)
}
