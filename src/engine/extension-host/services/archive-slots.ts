import { ApplicationEnv } from '@engine/application/host/application-env'
import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID, type ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SDKArchiveSlot } from '../../../sdk/api/archive'
import { createArchivePreviewCache, retainArchivePreviewSlots } from './archive-previews'
import { type ArchiveSlotStore, createArchiveSlotStore } from './archive-slot-store'

export function toSDKArchiveSlot(record: ArchiveRecord): SDKArchiveSlot {
  return {
    id: record.id,
    createdTime: record.createdTime,
    modifiedTime: record.modifiedTime,
    ...(typeof record.playTimeSeconds === 'number' && { playTimeSeconds: record.playTimeSeconds }),
    snapshotDataUri: record.snapshotBase64Image || '',
    currentSpeaker: record.currentSpeaker || '',
    currentDialogueText: record.currentDialogueContent || '',
    isQuickSave: record.isQuickSave,
    userParams: record.userParams,
  }
}

/** A slot store with its preview cache that follows the engine's saves until the engine is destroyed. */
export function createEngineArchiveSlotStore(engine: QEVEngine): ArchiveSlotStore {
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  const previews = createArchivePreviewCache()
  const store = createArchiveSlotStore({
    list: async () => (await archive.getAllArchives()).map(toSDKArchiveSlot),
    async get(id) {
      const record = await archive.getArchive(id)
      return record && toSDKArchiveSlot(record)
    },
    prepare: previews.prepare,
    retain: retainArchivePreviewSlots,
  })

  for (const kind of ['update', 'deleted', 'cleared'] as const) {
    archive.on(kind, { callback: (payload) => store.changed(kind, payload) })
  }
  archive.on('saved', {
    callback(id) {
      // The desktop's listing leaves the quick save out, so it must not come in through a notice either.
      const isListed = id !== ARCHIVE_QUICK_SAVE_ARCHIVE_ID || !ApplicationEnv.isDesktopShell()
      store.changed(isListed ? 'saved' : 'deleted', id)
    },
  })
  engine.onDestroy(() => {
    store.dispose()
    previews.dispose()
  })
  return store
}
