import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { withinTime } from '@engine/base/signals'
import { readAsDataUrl } from './image-encoding'

const log = createLogger('[Thumbnail]')

/** The files are on screen and so in the browser's cache; a save does not wait long for one that is not. */
const FETCH_LIMIT_MS = 2000

/**
 * The capture turns each vector drawing into a picture, which may load no files. An overlay mask would lose its image
 * and with it its hole, so the files are written into the cloned drawing.
 */
export async function inlineVectorImages(clonedElement: HTMLElement): Promise<void> {
  const files = new Map<string, Promise<string | undefined>>()
  const inline = async (image: Element) => {
    const href = image.getAttribute('href')
    if (!href || href.startsWith('data:')) return
    const inlined = await getOrCreate(files, href, () => withinTime(fetchAsDataUrl(href), FETCH_LIMIT_MS))
    if (inlined) image.setAttribute('href', inlined)
  }
  await Promise.all([...clonedElement.querySelectorAll('svg image')].map(inline))
}

async function fetchAsDataUrl(href: string): Promise<string | undefined> {
  try {
    const response = await fetch(href)
    return response.ok ? await readAsDataUrl(await response.blob()) : undefined
  } catch (error) {
    log.debug('矢量图层中的图片无法写入缩略图', href, error)
    return undefined
  }
}

/**
 * The capture writes each element's own visibility into the clone. The shared parts of a drawing would then show in
 * its hidden copies too.
 */
export function removeHiddenVectorCopies(clonedElement: HTMLElement): void {
  for (const copy of clonedElement.querySelectorAll<SVGUseElement>('svg use')) {
    if (copy.style.visibility === 'hidden') copy.remove()
  }
}
