import { listenTo } from '@engine/base/event-emitter'
import { SingleFlight } from '@engine/base/single-flight'
import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { INTERNAL_SYSTEM_SLOT, type MessageInvocation } from '@engine/types/system-slots'
import { showToast } from '@engine/ui/components/toast'
import { useSyncExternalStore } from 'react'
import type { ArchiveAPI, ArchiveSaveOptions } from '../../../sdk/api/archive'
import { createEngineArchiveSlotStore, toSDKArchiveSlot } from '../services/archive-slots'
import { archiveQueueOf } from './archive-queue'
import type { ContextEvents } from './events'
import { log } from './log'

export function createArchiveAPI(engine: QEVEngine, events: ContextEvents): ArchiveAPI {
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const slots = createEngineArchiveSlotStore(engine)
  const queue = archiveQueueOf(engine)
  // Every screen and extension saves through here: two that ask for one slot at once ask the player and write once.
  const saves = new SingleFlight<number, boolean>()
  const quickSaves = new SingleFlight<number, void>()
  announceChanges(engine, events)

  async function save(slot: number, { confirmOverwrite, userParams }: ArchiveSaveOptions = {}): Promise<boolean> {
    // While a save is loading, this one is refused anyway.
    const mayAsk = confirmOverwrite !== false && slot > 0 && !scripting.isRestoringSavedExecution()
    const mustAsk = mayAsk && (await archive.hasArchive(slot))
    if (mustAsk && !(await askToOverwrite(engine, slot))) return false
    queue.assertEngineLives()
    await archive.save(slot, userParams)
    return true
  }

  /** A save asked for after a load, a move or a deletion is a new one, although the earlier may still be writing. */
  function forgetSaves(...changedSlots: number[]): void {
    for (const slot of changedSlots) {
      saves.forget(slot)
      quickSaves.forget(slot)
    }
  }

  function forgetAllSaves(): void {
    saves.forgetAll()
    quickSaves.forgetAll()
  }

  return {
    list: () => archive.summarizeArchives(toSDKArchiveSlot),
    save: (slot, options) => saves.run(slot, () => queue.enqueue(() => save(slot, options))),
    async load(slot) {
      forgetAllSaves()
      const loaded = await queue.afterChanges(() => archive.load(slot))
      if (loaded || (await archive.hasArchive(slot))) return
      // Another tab may have deleted a save that the page still shows.
      showToast('此存档已不存在', { type: 'warn' })
      slots.changed('deleted', slot)
    },
    delete(slot) {
      forgetSaves(slot)
      return queue.enqueue(() => archive.deleteArchiveData(slot))
    },
    clear() {
      forgetAllSaves()
      return queue.enqueue(() => archive.clearAllArchiveData())
    },
    async move(from, to) {
      if (from === to || ![from, to].every((slot) => Number.isInteger(slot) && slot > 0)) return false
      forgetSaves(from, to)
      return queue.enqueue(async () => (await archive.hasArchive(from)) && archive.moveArchiveData(from, to))
    },
    quickSave: (options) =>
      quickSaves.run(ARCHIVE_QUICK_SAVE_ARCHIVE_ID, () =>
        queue.enqueue(async () => void (await archive.quickSave(options?.userParams))),
      ),
    async quickLoad() {
      forgetAllSaves()
      const outcome = await queue.afterChanges(() => archive.quickLoadOutcome())
      return outcome.status !== 'missing'
    },
    useSlots: () => useSyncExternalStore(slots.subscribe, slots.getSnapshot),
    preloadSlots: () => slots.warm(),
    flushShared: () => archive.flushSharedProfile(),
    resetShared: () => archive.resetShared(),
    cacheGameSnapshot: () => archive.cacheGameSnapshot(),
    clearGameSnapshot: () => archive.clearGameSnapshot(),
  }
}

/** One save sends several notices; extensions get one event for them. */
function announceChanges(engine: QEVEngine, events: ContextEvents): void {
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  let isScheduled = false
  function schedule(): void {
    if (isScheduled) return
    isScheduled = true
    queueMicrotask(() => {
      isScheduled = false
      events.raise('archive:changed')
    })
  }
  for (const notice of ['update', 'saved', 'loaded', 'deleted', 'cleared'] as const) {
    engine.onDestroy(listenTo(archive, notice, schedule))
  }
}

async function askToOverwrite(engine: QEVEngine, slot: number): Promise<boolean> {
  const number = String(slot).padStart(2, '0')
  let isConfirmed: boolean | undefined
  const question: MessageInvocation = {
    mode: 'confirm',
    copyKey: 'archive.overwrite',
    copyValues: { slot: number },
    title: '确认覆盖存档',
    message: `是否覆盖存档 #${number}？`,
    description: '覆盖后，原有进度将无法恢复。',
    confirmText: '确认',
    cancelText: '取消',
    tone: 'warning',
    dismissible: true,
    onResolve(result) {
      isConfirmed ??= result === true
    },
  }
  try {
    await engine.getInternalSystemSlotHost().invoke(INTERNAL_SYSTEM_SLOT.Message, question, { modal: true })
    return isConfirmed === true
  } catch (error) {
    log.error('标准确认消息框打开失败，已取消存档覆盖', error)
    return false
  }
}
