/** A line waits for its portrait, so a stalled download must not hold it up for long. */
export const SPEAKER_PORTRAIT_PREPARE_TIMEOUT_MS = 4000

export interface PendingSpeakerPortraitImage {
  url: string
  /** The decoded image; null after a failure, the timeout or `cancel`. */
  promise: Promise<HTMLImageElement | null>
  cancel(): void
}

export function createPendingSpeakerPortraitImage(url: string): PendingSpeakerPortraitImage | null {
  if (typeof Image === 'undefined') return null
  const image = new Image()
  let resolve: ((decoded: HTMLImageElement | null) => void) | null = null
  const promise = new Promise<HTMLImageElement | null>((settle) => {
    resolve = settle
  })

  const settle = (decoded: HTMLImageElement | null) => {
    clearTimeout(timer)
    image.onload = image.onerror = null
    resolve?.(decoded)
    resolve = null
  }
  const cancel = () => {
    if (!resolve) return
    settle(null)
    image.removeAttribute('src')
  }
  const decode = async () => settle((await decodeLoadedImage(image)) ? image : null)

  const timer = setTimeout(cancel, SPEAKER_PORTRAIT_PREPARE_TIMEOUT_MS)
  image.onload = decode
  image.onerror = () => settle(null)
  image.src = url
  if (isLoaded(image)) queueMicrotask(decode)
  return { url, promise, cancel }
}

/** Whether the image can be drawn. */
export async function decodeLoadedImage(image: HTMLImageElement): Promise<boolean> {
  try {
    await image.decode()
    return true
  } catch {
    // Browsers refuse to decode some large pictures ahead of time that they draw without trouble.
    return isLoaded(image)
  }
}

function isLoaded(image: HTMLImageElement): boolean {
  return image.complete && image.naturalWidth > 0
}
