import { decodeImage } from '@engine/base/images'
import { log } from './log'

/** By texture address, images that a caller has decoded ahead of time. */
export type Live2DTextureSources = ReadonlyMap<string, Promise<HTMLImageElement | ImageBitmap | undefined>>

export interface ModelImage {
  address: string
  image: HTMLImageElement | ImageBitmap
  /** A caller's image is uploaded as it is. */
  needsPremultiplying: boolean
}

export async function loadModelImage(address: string, sources?: Live2DTextureSources): Promise<ModelImage> {
  const decoded = await sources?.get(address)?.catch((error: unknown) => log.warn('预解码纹理上传失败', error))
  if (decoded) return { address, image: decoded, needsPremultiplying: false }
  const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src: address })
  await decodeImage(image)
  return { address, image, needsPremultiplying: true }
}
