import { decodeImage } from '@engine/base/images'
import { getOrCreate } from '@engine/base/maps'
import type { SDKArchiveSlot } from '../../../sdk/api/archive'

/** The save slots on the first page of a save screen. */
const ARCHIVE_PREVIEW_LIMIT = 6

interface ArchivePreviewCache {
  /** Resolves when the thumbnails of the first page are decoded or have failed. */
  prepare(slots: readonly SDKArchiveSlot[]): Promise<void>
  dispose(): void
}

interface Preview {
  /** Held so that the browser keeps the decoded pixels. */
  image: HTMLImageElement
  ready: Promise<void>
}

export function retainArchivePreviewSlots(slots: readonly SDKArchiveSlot[]): SDKArchiveSlot[] {
  return slots.filter(({ id, isQuickSave }) => !isQuickSave && id >= 1 && id <= ARCHIVE_PREVIEW_LIMIT)
}

export function createArchivePreviewCache(): ArchivePreviewCache {
  const previews = new Map<string, Preview>()
  let isDisposed = false
  return {
    async prepare(slots) {
      if (isDisposed || typeof Image === 'undefined') return
      const wanted = retainArchivePreviewSlots(slots).flatMap((slot) => slot.snapshotDataUri || [])
      for (const uri of previews.keys()) {
        if (!wanted.includes(uri)) previews.delete(uri)
      }
      await Promise.all(wanted.map((uri) => getOrCreate(previews, uri, () => decodePreview(uri)).ready))
    },
    dispose() {
      isDisposed = true
      previews.clear()
    },
  }
}

function decodePreview(uri: string): Preview {
  const image = new Image()
  image.decoding = 'async'
  image.src = uri
  return { image, ready: decodeImage(image).catch(() => {}) }
}
