import { decodeImage } from '@engine/base/images'
import { withAssetTimeout } from './timeout'

/** Room for the pictures of several screens: sixteen of 1920x1080, decoded. */
const DEFAULT_BOUNDS = { entries: 256, bytes: 128 * 1024 * 1024 }

type FetchPriority = 'high' | 'low' | 'auto'

interface CachedImage {
  /** Held so that the browser keeps the decoded picture. */
  image: HTMLImageElement
  loaded: Promise<void>
  ready: boolean
  bytes: number
}

/** Loads and decodes each image once, and forgets the least recently asked for when it is full. */
export class ImageCache {
  /** Oldest first. */
  private readonly entries = new Map<string, CachedImage>()
  private readonly holds = new Set<ReadonlySet<string>>()

  constructor(private readonly bounds = DEFAULT_BOUNDS) {}

  isReady(url: string): boolean {
    return this.entries.get(url)?.ready ?? false
  }

  /** Whether the image is loaded, or about to be. */
  has(url: string): boolean {
    return this.entries.has(url)
  }

  /** The decoded picture, while the cache holds it. */
  findImage(url: string): HTMLImageElement | undefined {
    const entry = this.entries.get(url)
    return entry?.ready ? entry.image : undefined
  }

  /** A failure is not remembered: the next request loads again. */
  loadImage(url: string, fetchPriority: FetchPriority = 'auto'): Promise<void> {
    if (!url) return Promise.reject(new Error('Visual UI image resolved to an empty URL'))
    const entry = this.entries.get(url) ?? this.startLoading(url, fetchPriority)
    if (fetchPriority === 'high') entry.image.fetchPriority = 'high'
    this.entries.delete(url)
    this.entries.set(url, entry)
    return entry.loaded
  }

  /** Keeps the images, loaded or still to come, until the returned function is called. */
  retain(urls: readonly string[]): () => void {
    const hold = new Set(urls)
    this.holds.add(hold)
    return () => void this.holds.delete(hold)
  }

  private startLoading(url: string, fetchPriority: FetchPriority): CachedImage {
    const image = new Image()
    image.fetchPriority = fetchPriority
    const loaded = loadAndDecode(image, url).then(
      () => {
        entry.ready = true
        entry.bytes = image.naturalWidth * image.naturalHeight * 4
        this.pruneImages(entry)
      },
      (cause: unknown) => {
        this.entries.delete(url)
        throw new Error(`Visual UI image failed to load: ${url}`, { cause })
      },
    )
    const entry: CachedImage = { image, loaded, ready: false, bytes: 0 }
    return entry
  }

  /** The image that has just arrived stays, however large: someone is about to look for it. */
  private pruneImages(arrived: CachedImage): void {
    const ready = [...this.entries].filter(([, entry]) => entry.ready)
    let count = ready.length
    let bytes = ready.reduce((sum, [, entry]) => sum + entry.bytes, 0)
    for (const [url, entry] of ready) {
      if (count <= this.bounds.entries && bytes <= this.bounds.bytes) return
      if (entry === arrived || [...this.holds].some((hold) => hold.has(url))) continue
      this.entries.delete(url)
      count--
      bytes -= entry.bytes
    }
  }
}

function loadAndDecode(image: HTMLImageElement, url: string): Promise<void> {
  const decoded = new Promise<void>((resolve, reject) => {
    image.decoding = 'async'
    image.onerror = reject
    image.onload = () => decodeImage(image).then(resolve, reject)
    image.src = url
  })
  return withAssetTimeout(decoded, 'Timed out').finally(() => {
    image.onload = null
    image.onerror = null
  })
}
