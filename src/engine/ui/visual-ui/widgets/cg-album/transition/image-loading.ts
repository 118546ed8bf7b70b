import { unlessFailing } from '@engine/base/errors'
import { decodeImage, isImageLoaded } from '@engine/base/images'
import { onAbort, untilAborted, withinTime } from '@engine/base/signals'
import type { ReadableImages } from './frame-capture'

/** Long enough for a slow connection, and still bearable for someone who waits for the next picture. */
const PATIENCE_MS = 5000

/** Fails when one of them cannot be drawn. */
export async function waitForImages(images: readonly HTMLImageElement[]): Promise<void> {
  await Promise.all(images.filter((image) => !isImageLoaded(image)).map(decodeImage))
}

function isForeign(address: string): boolean {
  const url = unlessFailing(() => new URL(address, document.baseURI))
  return url !== undefined && /^https?:$/.test(url.protocol) && url.origin !== location.origin
}

/** Resolves with undefined for a picture that does not load in time. The transition then dissolves at random. */
export async function loadCGAlbumRuleImage(
  address: string,
  signal: AbortSignal,
): Promise<HTMLImageElement | undefined> {
  const image = new Image()
  // Only where it is needed: a page that was opened from a file can load none of its images in this mode.
  if (isForeign(address)) image.crossOrigin = 'anonymous'
  image.src = address
  const loading = decodeImage(image).catch(() => {})
  await withinTime(untilAborted(loading, signal), PATIENCE_MS)
  return isImageLoaded(image) && !signal.aborted ? image : undefined
}

/** Fetches images again in a form whose pixels the page may read, and frees that form after its use. */
export async function withReadableImages<Result>(
  images: readonly HTMLImageElement[],
  signal: AbortSignal,
  use: (readable: ReadableImages) => Result,
): Promise<Result> {
  const readable = new Map<HTMLImageElement, ImageBitmap>()
  const request = new AbortController()
  const timer = setTimeout(() => request.abort(), PATIENCE_MS)
  const stopListening = onAbort(signal, () => request.abort())
  try {
    for (const image of images) {
      const response = await fetch(image.currentSrc || image.src, { mode: 'cors', signal: request.signal })
      if (!response.ok) throw new Error('CG image unavailable')
      readable.set(image, await createImageBitmap(await response.blob()))
    }
    return use(readable)
  } finally {
    clearTimeout(timer)
    stopListening()
    for (const bitmap of readable.values()) bitmap.close()
  }
}
