import { createDeferred, type Deferred } from '@engine/base/deferred'
import { ImageCache } from '../../../assets/image-cache'

const MEBIBYTE = 1024 * 1024
const DETAIL_BOUNDS = { entries: 8, bytes: 256 * MEBIBYTE }
const THUMBNAIL_BOUNDS = { entries: 64, bytes: 96 * MEBIBYTE }

/** Full-size pictures that load at one time. */
const DETAIL_CONCURRENCY = 2

export type GalleryImagePriority = 'high' | 'low'

/** "bitmap" once all are decoded. "image" leaves it to plain image elements: there are none, or one has failed. */
export type GalleryPreparedImageMode = 'loading' | 'bitmap' | 'image'

interface WaitingLoad {
  priority: GalleryImagePriority
  readonly loaded: Deferred<boolean>
}

/**
 * Loads and keeps the pictures of galleries. Small ones load at once. Full-size ones queue, so that the picture which
 * the player opens does not share the line with a page of others.
 */
export class GalleryImagePipeline {
  private readonly details = new ImageCache(DETAIL_BOUNDS)
  private readonly thumbnails = new ImageCache(THUMBNAIL_BOUNDS)
  /** A picture stays here until it is asked for again. */
  private readonly failedDetails = new Set<string>()
  /** Oldest first. */
  private readonly waiting = new Map<string, WaitingLoad>()
  private activeLoads = 0

  /** Resolves with whether the picture is decoded. Never rejects. */
  loadDetail(url: string, priority: GalleryImagePriority): Promise<boolean> {
    if (!url) return Promise.resolve(false)
    if (this.details.has(url)) return isFulfilled(this.details.loadImage(url, priority))
    this.failedDetails.delete(url)
    const load = this.waiting.get(url) ?? { priority, loaded: createDeferred<boolean>() }
    if (priority === 'high') load.priority = priority
    this.waiting.set(url, load)
    this.startWaitingLoads()
    return load.loaded.promise
  }

  /** Resolves with whether the picture is decoded. Never rejects. */
  loadThumbnail(url: string): Promise<boolean> {
    return isFulfilled(this.thumbnails.loadImage(url, 'low'))
  }

  preparedMode(urls: readonly string[]): GalleryPreparedImageMode {
    if (urls.length === 0 || urls.some((url) => this.failedDetails.has(url))) return 'image'
    return urls.every((url) => this.details.isReady(url)) ? 'bitmap' : 'loading'
  }

  /** The decoded pictures, in order; undefined while one is missing. */
  preparedImages(urls: readonly string[]): readonly HTMLImageElement[] | undefined {
    const images = urls.flatMap((url) => this.details.findImage(url) ?? [])
    return images.length > 0 && images.length === urls.length ? images : undefined
  }

  /** Keeps full-size pictures, loaded or still to come, until the returned function is called. */
  retainDetails(urls: readonly string[]): () => void {
    return this.details.retain(urls)
  }

  private startWaitingLoads(): void {
    while (this.activeLoads < DETAIL_CONCURRENCY) {
      const loads = [...this.waiting]
      const next = loads.find(([, load]) => load.priority === 'high') ?? loads[0]
      if (!next) return
      this.waiting.delete(next[0])
      void this.runLoad(...next)
    }
  }

  private async runLoad(url: string, { priority, loaded }: WaitingLoad): Promise<void> {
    this.activeLoads++
    const isLoaded = await isFulfilled(this.details.loadImage(url, priority))
    if (!isLoaded) this.failedDetails.add(url)
    loaded.resolve(isLoaded)
    this.activeLoads--
    this.startWaitingLoads()
  }
}

function isFulfilled(load: Promise<unknown>): Promise<boolean> {
  return load.then(
    () => true,
    () => false,
  )
}
