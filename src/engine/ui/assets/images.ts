import { ImageCache } from './image-cache'

/** Addresses are the page's, so all its engines and screens share one cache. */
const pageImages = new ImageCache()

/** The form in which one image compares equal, whether a document, a style sheet or an element names it. */
export function visualUIImageUrl(url: string): string {
  const trimmed = url.trim()
  try {
    return trimmed && new URL(trimmed, document.baseURI).href
  } catch {
    return trimmed
  }
}

export function visualUIImagesReady(urls: readonly string[]): boolean {
  return urls.every((url) => pageImages.isReady(visualUIImageUrl(url)))
}

/** Rejects with the first failure. */
export async function preloadVisualUIImages(urls: readonly string[]): Promise<void> {
  await Promise.all(urls.map((url) => pageImages.loadImage(visualUIImageUrl(url))))
}

/** Keeps the images in the cache until the returned function is called. */
export function retainVisualUIImages(urls: readonly string[]): () => void {
  return pageImages.retain(urls.map(visualUIImageUrl))
}
