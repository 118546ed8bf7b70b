import { decodeImage, isImageLoaded } from '@engine/base/images'
import { preloadVisualUIImages, visualUIImagesReady } from './images'
import { mountedImageElements } from './mounted-assets'
import { withAssetTimeout } from './timeout'

/** Its value is "late" while the page already shows without the image. */
const IMAGE_LOADING_ATTRIBUTE = 'data-visual-ui-image-loading'

interface Decode {
  url: string
  ready: boolean
  done: Promise<void>
}

/** An image in the cache is not yet an element that can be painted: each element decodes for itself. */
const decodes = new WeakMap<HTMLImageElement, Decode>()

function mountedVisualUIImageReady(image: HTMLImageElement): boolean {
  const decode = decodes.get(image)
  return (decode?.ready === true && decode.url === image.src) || isImageLoaded(image)
}

export function mountedVisualUIImagesReady(root: Element): boolean {
  return mountedImageElements(root).every(mountedVisualUIImageReady)
}

/** Rejects with the first failure. */
export async function decodeMountedVisualUIImages(root: Element): Promise<void> {
  await Promise.all(mountedImageElements(root).map(decodeMountedImage))
}

/** Each image loses its mark by itself, so one that fails keeps no other hidden. */
export function markImageWhileLoading(image: HTMLImageElement): void {
  const updateMark = () =>
    image.toggleAttribute(
      IMAGE_LOADING_ATTRIBUTE,
      !visualUIImagesReady([image.src]) || !mountedVisualUIImageReady(image),
    )
  if (!updateMark()) return
  // The attempt that covers the whole screen reports the failure.
  preloadVisualUIImages([image.src])
    .then(() => decodeMountedImage(image))
    .then(updateMark, () => {
      // The element may have its image all the same, or get it yet.
      const show = () => image.removeAttribute(IMAGE_LOADING_ATTRIBUTE)
      if (isImageLoaded(image)) return show()
      image.setAttribute(IMAGE_LOADING_ATTRIBUTE, '')
      image.addEventListener('load', show, { once: true })
    })
}

/** For a page that shows now without the images that are still on their way. */
export function markLateImages(root: Element): void {
  for (const image of mountedImageElements(root)) {
    if (!image.complete && image.hasAttribute(IMAGE_LOADING_ATTRIBUTE)) {
      image.setAttribute(IMAGE_LOADING_ATTRIBUTE, 'late')
    }
  }
}

function decodeMountedImage(image: HTMLImageElement): Promise<void> {
  const url = image.src
  const known = decodes.get(image)
  if (known?.url === url) return known.done
  const done = withAssetTimeout(decodeImage(image), `Visual UI mounted image timed out: ${url}`).then(
    () => {
      decode.ready = true
    },
    (error: unknown) => {
      if (decodes.get(image) === decode) decodes.delete(image)
      throw error
    },
  )
  const decode: Decode = { url, ready: false, done }
  decodes.set(image, decode)
  return done
}
