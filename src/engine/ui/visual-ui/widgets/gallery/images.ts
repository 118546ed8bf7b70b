import { whenIdle } from '@engine/base/idle'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import type { GalleryPictureSource } from '@engine/content/gallery/image-paths'
import { GalleryImagePipeline, type GalleryImagePriority } from './image-pipeline'
import {
  type GalleryImageServices,
  galleryItemImageUrls,
  galleryItemLightweightThumbnailUrls,
  galleryItemSupportsAutomaticBitmap,
} from './image-urls'

/** Full-size pictures that one idle schedule fetches. */
const IDLE_PRELOAD_LIMIT = 3
const THUMBNAIL_BATCH_CONCURRENCY = 3

/** Addresses are the page's, so all galleries share one pipeline. A gallery opened again finds its pictures decoded. */
export const pageGalleryImages = new GalleryImagePipeline()

/** Loads a full-size picture. Resolves with whether that worked, and never rejects. */
export function preloadGalleryImage(url: string, priority: GalleryImagePriority = 'high'): Promise<boolean> {
  return pageGalleryImages.loadDetail(url, priority)
}

/** Loads the full-size pictures of an entry that the player is about to open. */
export function warmGalleryDetail(item: GalleryPictureSource, services: GalleryImageServices): void {
  for (const url of galleryItemImageUrls(item, services, 'detail')) void preloadGalleryImage(url)
}

/** Loads the small pictures of the entries, a few at a time, once the page has been drawn. Returns the cancel action. */
export function scheduleGalleryThumbnailPreload(
  items: readonly GalleryEntry[],
  services: GalleryImageServices,
): () => void {
  const timer = setTimeout(() => void preloadGalleryItemThumbnails(items, services))
  return () => clearTimeout(timer)
}

async function preloadGalleryItemThumbnails(
  items: readonly GalleryEntry[],
  services: GalleryImageServices,
): Promise<void> {
  const urls = new Set(items.flatMap((item) => galleryItemLightweightThumbnailUrls(item, services))).values()
  const worker = async () => {
    // The workers share the iterator, so each address is taken once.
    for (const url of urls) await pageGalleryImages.loadThumbnail(url)
  }
  await Promise.all(Array.from({ length: THUMBNAIL_BATCH_CONCURRENCY }, worker))
}

/**
 * Loads the first full-size pictures while the page is idle: those of entries with small copies, or of all entries when
 * `force` is set. Returns the cancel action.
 */
export function scheduleGalleryIdlePreload(
  items: readonly GalleryEntry[],
  services: GalleryImageServices,
  force = false,
): () => void {
  const prepared = force ? items : items.filter((item) => galleryItemSupportsAutomaticBitmap(item, services))
  const addresses = new Set(prepared.flatMap((item) => galleryItemImageUrls(item, services, 'detail')))
  const urls = [...addresses].slice(0, IDLE_PRELOAD_LIMIT)
  if (urls.length === 0) return () => {}

  let isCancelled = false
  const cancelStart = whenIdle(async () => {
    for (const url of urls) {
      if (isCancelled) return
      await preloadGalleryImage(url, 'low')
    }
  })
  return () => {
    isCancelled = true
    cancelStart()
  }
}
