import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { clamp } from '@engine/base/numbers'
import type { QEVEngine } from '@engine/types/engine'
import type { GameCursorSize } from '@engine/types/engine-config'
import type { Hotspot } from './css-value'

const log = createLogger('[GameCursor]')

const NOT_A_PROJECT_PATH = /^(?:(?:data|blob|https?|file|local):|\/)/i
const IMAGE_DATA_URL = /^data:image\//i

type CursorAssets = Pick<QEVEngine, 'resolveCursorAssetUrl' | 'loadCursorAssetDataUrl'>

export interface PreparedCursorImage {
  imageElement: HTMLImageElement
  sourceSize: GameCursorSize
  outputSize: GameCursorSize
  /** The image at its output size, as the native cursor needs it. Absent when the page cannot make that. */
  cursorUrl: string | undefined
}

function isProjectGameCursorAssetPath(path: string): boolean {
  return path !== '' && !NOT_A_PROJECT_PATH.test(path)
}

/** An authored hotspot lies in the source image. Browsers refuse a cursor whose hotspot lies outside its picture. */
export function scaleGameCursorHotspot({ x, y }: Hotspot, { sourceSize, outputSize }: PreparedCursorImage): Hotspot {
  const scale = (offset: number, source: number, output: number) =>
    clamp(Math.round(source > 0 ? (offset * output) / source : offset), 0, output - 1)
  return { x: scale(x, sourceSize.width, outputSize.width), y: scale(y, sourceSize.height, outputSize.height) }
}

export interface CursorImageRequest {
  path: string
  /** There, an address from the root of the page stays as it is. */
  isInCss: boolean
  outputSize: GameCursorSize
}

/** Never rejects: an image that cannot be loaded is logged, and gives nothing. */
export async function prepareGameCursorImage(
  { path, isInCss, outputSize }: CursorImageRequest,
  assets: CursorAssets,
): Promise<PreparedCursorImage | undefined> {
  try {
    const imageElement = await loadImage(await addressToLoad(path, isInCss, assets))
    const sourceSize = { width: imageElement.naturalWidth, height: imageElement.naturalHeight }
    const isScaled = sourceSize.width !== outputSize.width || sourceSize.height !== outputSize.height
    const isUsableAsItIs = !isScaled && IMAGE_DATA_URL.test(imageElement.src)
    const cursorUrl = isUsableAsItIs ? imageElement.src : redraw(imageElement, outputSize)
    return { imageElement, sourceSize, outputSize, cursorUrl }
  } catch (error) {
    log.warn(`${errorMessage(error)}: ${path}`)
    return undefined
  }
}

/** A data address is preferred, because an image from a host's own scheme would taint the canvas. */
async function addressToLoad(path: string, isInCss: boolean, assets: CursorAssets): Promise<string> {
  const isProjectPath = isProjectGameCursorAssetPath(path)
  if (isInCss && !isProjectPath) return path
  const dataUrl = isProjectPath && (await assets.loadCursorAssetDataUrl(path).catch(() => ''))
  return dataUrl || assets.resolveCursorAssetUrl(path) || path
}

function loadImage(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('光标图片加载失败'))
    image.src = url
  })
}

function redraw(image: HTMLImageElement, { width, height }: GameCursorSize): string | undefined {
  try {
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const context = canvas.getContext('2d')
    if (!context) throw new Error('canvas-2d-context-unavailable')
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0, width, height)
    const dataUrl = canvas.toDataURL('image/png')
    if (!IMAGE_DATA_URL.test(dataUrl)) throw new Error('canvas-data-url-unavailable')
    return dataUrl
  } catch (error) {
    log.warn('光标图片无法用作系统光标:', error)
    return undefined
  }
}
