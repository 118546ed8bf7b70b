import { ApplicationEnv } from '@engine/application/host/application-env'
import { isFiniteNumber, isNonNegative } from '@engine/base/numbers'
import { readText } from '@engine/content/read'
import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID, type ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SDKArchiveSlot } from '../../../sdk/api/archive'
import { createArchivePreviewCache, retainArchivePreviewSlots } from './archive-previews'
import { type ArchiveSlotStore, createArchiveSlotStore } from './archive-slot-store'

const IMAGE_DATA = /^data:image\/[\w.+-]+;base64,/
const NOT_BASE64 = /[^A-Za-z0-9+/=]/

/**
 * What save screens show of a stored save. Players pass saves around, so any field may hold anything. A damaged save
 * is shown with what can be read of it, for the player to delete.
 */
export function toSDKArchiveSlot(record: ArchiveRecord): SDKArchiveSlot {
  const createdTime = readTime(record.createdTime)
  return {
    id: record.id,
    createdTime,
    modifiedTime: readTime(record.modifiedTime, createdTime),
    ...(isNonNegative(record.playTimeSeconds) && { playTimeSeconds: record.playTimeSeconds }),
    snapshotDataUri: readThumbnail(record.snapshotBase64Image),
    currentSpeaker: readText(record.currentSpeaker),
    currentDialogueText: readText(record.currentDialogueContent),
    isQuickSave: record.id === ARCHIVE_QUICK_SAVE_ARCHIVE_ID,
    userParams: record.userParams,
  }
}

function readTime(value: unknown, fallback = 0): number {
  return isFiniteNumber(value) && !Number.isNaN(new Date(value).getTime()) ? value : fallback
}

/** Any other address would have the save screen fetch it, and so tell its server about the player. */
function readThumbnail(value: unknown): string {
  const address = readText(value)
  const [header] = IMAGE_DATA.exec(address) ?? []
  return header && !NOT_BASE64.test(address.slice(header.length)) ? address : ''
}

/** A slot store with its preview cache that follows the engine's saves until the engine is destroyed. */
export function createEngineArchiveSlotStore(engine: QEVEngine): ArchiveSlotStore {
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  const previews = createArchivePreviewCache()
  const store = createArchiveSlotStore({
    list: () => archive.summarizeArchives(toSDKArchiveSlot),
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
