import { releaseCanvas } from '@engine/base/images'
import { createLogger } from '@engine/base/log'

const log = createLogger('[ImageUtils]')

const SNAPSHOT_MIME = 'image/jpeg'
export const ARCHIVE_SNAPSHOT_WIDTH = 720
export const ARCHIVE_SNAPSHOT_QUALITY = 0.72

/** Releases the canvas after its last use, however that ends. */
export async function consumeCanvas<Result>(canvas: HTMLCanvasElement, use: () => Promise<Result>): Promise<Result> {
  try {
    return await use()
  } finally {
    releaseCanvas(canvas)
  }
}

/** A capture as a thumbnail. One that is small enough already is not compressed a second time. */
export async function compressArchiveSnapshot(dataUrl: string): Promise<string> {
  const image = new Image()
  image.src = dataUrl
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  if (width === 0 || height === 0) throw new Error('Invalid archive snapshot dimensions')
  if (dataUrl.startsWith(`data:${SNAPSHOT_MIME};`) && width <= ARCHIVE_SNAPSHOT_WIDTH) return dataUrl
  const scale = Math.min(1, ARCHIVE_SNAPSHOT_WIDTH / width)
  return encodeResized(image, Math.round(width * scale), Math.round(height * scale), ARCHIVE_SNAPSHOT_QUALITY)
}

export async function getBase64UriFromCanvas(
  canvas: HTMLCanvasElement,
  quality = 0.3,
  maxWidth?: number,
  maxHeight?: number,
): Promise<string> {
  const { width, height } = canvas
  const scale = Math.min(maxWidth ? maxWidth / width : 1, maxHeight ? maxHeight / height : 1, 1)
  if (scale === 1) return compressCanvas2Base64(canvas, quality)
  try {
    return await encodeResized(canvas, width * scale, height * scale, quality)
  } catch (error) {
    log.error('Error in optimized compression:', error)
    return compressCanvas2Base64(canvas, quality)
  }
}

/** By way of a blob, which the browser encodes without holding up the page. */
export async function compressCanvas2Base64(canvas: HTMLCanvasElement, quality: number): Promise<string> {
  try {
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, SNAPSHOT_MIME, quality))
    if (blob) {
      const dataUrl = await readAsDataUrl(blob)
      log.debug(() => `Compressed image size: ${Math.round((dataUrl.length * 3) / 4 / 1024)}KB`)
      return dataUrl
    }
    log.warn('Failed to convert canvas to blob. Use original image.')
  } catch (error) {
    log.error('Error compressing canvas:', error)
  }
  return canvas.toDataURL(SNAPSHOT_MIME, quality)
}

function encodeResized(source: CanvasImageSource, width: number, height: number, quality: number): Promise<string> {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, width)
  canvas.height = Math.max(1, height)
  return consumeCanvas(canvas, async () => {
    const context = canvas.getContext('2d')
    if (!context) throw new Error('Archive snapshot canvas unavailable')
    context.drawImage(source, 0, 0, canvas.width, canvas.height)
    return compressCanvas2Base64(canvas, quality)
  })
}

export function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}
