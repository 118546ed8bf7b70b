import { createDeferred } from '@engine/base/deferred'
import { decodeLoadedImage, isImageLoaded } from '@engine/base/images'
import { withinTime } from '@engine/base/signals'
import type { PreparedPortraitImage } from '@engine/portraits/prepared-images'

/** A line waits for its portrait, so a stalled download must not hold it up for long. */
const SPEAKER_PORTRAIT_PREPARE_TIMEOUT_MS = 4000

export interface PendingSpeakerPortraitImage {
  url: string
  /** The decoded image; null after a failure, the timeout or `cancel`. */
  promise: Promise<HTMLImageElement | null>
  cancel(): void
}

export function createPendingSpeakerPortraitImage(url: string): PendingSpeakerPortraitImage | null {
  if (typeof Image === 'undefined') return null
  const image = new Image()
  const { promise, resolve } = createDeferred<HTMLImageElement | null>()
  let isSettled = false

  const settle = (decoded: HTMLImageElement | null) => {
    clearTimeout(timer)
    image.onload = image.onerror = null
    isSettled = true
    resolve(decoded)
  }
  const cancel = () => {
    if (isSettled) return
    settle(null)
    image.removeAttribute('src')
  }
  const decode = async () => settle((await decodeLoadedImage(image)) ? image : null)

  const timer = setTimeout(cancel, SPEAKER_PORTRAIT_PREPARE_TIMEOUT_MS)
  image.onload = decode
  image.onerror = () => settle(null)
  image.src = url
  if (isImageLoaded(image)) queueMicrotask(decode)
  return { url, promise, cancel }
}

/** A preload may take longer than a line can wait. Its load is the loading strategy's to cancel, so it goes on. */
export function awaitPreloadedPortraitImage(
  url: string,
  { promise }: PreparedPortraitImage,
): PendingSpeakerPortraitImage {
  const inTime = withinTime(promise, SPEAKER_PORTRAIT_PREPARE_TIMEOUT_MS)
  return { url, promise: inTime.then((image) => image ?? null), cancel() {} }
}
