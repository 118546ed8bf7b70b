import type { Size } from '@engine/base/coordinates'
import { isLocalUrl } from '@engine/base/local-url'
import { readImageBlob } from '../asset-files'
import { getAssetExtension } from '../asset-paths'
import { log } from '../log'
import { isTextureLoadCancellation, TextureLoadCancellation } from './cancellation'
import { readEncodedImageMetadata } from './image-metadata'
import {
  createBitmapTexture,
  type ImageTexture,
  type LoadedTexture,
  loadExclusiveTexture,
  loadSharedTexture,
  withLayoutSize,
} from './loaded-texture'
import type { TextureRequest, TextureVariant } from './texture-request'
import { fitTextureWithinLimit, textureExceedsLimit } from './texture-size'

const REDUCIBLE_EXTENSIONS = ['.png', '.jpg', '.jpeg', '.webp']
const ANIMATABLE_EXTENSIONS = ['.png', '.webp', '.gif']

interface TextureLoadControl {
  /** Aborts once nobody wants the texture. */
  signal: AbortSignal
  /** Runs the decode of an oversized picture when its turn has come. */
  gated<Result>(task: () => Promise<Result>): Promise<Result>
}

const sizeText = ({ width, height }: Size) => `${width}x${height}`

/**
 * The way of one request to a texture within the device's limit. Bitmaps come first, as they are decoded off the
 * page's thread and straight to their size; each failure falls back once to an image element. A variant that is missing
 * falls back to its original.
 * Whatever `run` returns is the caller's to dispose, also after an abort.
 */
export class TextureLoad {
  constructor(
    private readonly request: TextureRequest,
    private readonly control: TextureLoadControl,
  ) {}

  run(): Promise<LoadedTexture> {
    const { variant } = this.request
    return variant ? this.loadVariant(variant) : this.loadOriginal()
  }

  private loadOriginal(): Promise<LoadedTexture> {
    const { url, limit } = this.request
    if (isLocalUrl(url)) return this.loadLocal()
    if (limit && REDUCIBLE_EXTENSIONS.includes(getAssetExtension(url))) return this.loadRemote()
    return this.loadShared(url)
  }

  private async loadVariant({ url, originalSize, physicalSize }: TextureVariant): Promise<LoadedTexture> {
    let bytes: Blob | undefined
    try {
      const variantBytes = await this.step(readImageBlob(url))
      bytes = variantBytes
      const bitmap = await this.control.gated(async () => {
        const decoded = await this.decode(variantBytes, this.fitted(physicalSize))
        return this.fitted(decoded) ? this.shrink(decoded) : decoded
      })
      return this.commitReduced(bitmap, originalSize, url)
    } catch (error) {
      this.fallBack('Android 衍生纹理位图解码失败', error)
    }
    try {
      return await this.adapt(await (bytes ? this.loadExclusive(bytes) : this.loadShared(url)), url, originalSize)
    } catch (error) {
      this.fallBack('Android 衍生纹理无法加载', error, '原图')
    }
    return this.loadOriginal()
  }

  private async loadRemote(): Promise<LoadedTexture> {
    const { url } = this.request
    let bytes: Blob | undefined
    let failure = '读取图片字节失败'
    try {
      bytes = await this.step(readImageBlob(url))
      failure = '读取图片头失败'
      const header = await this.step(readEncodedImageMetadata(bytes))
      if (!header || header.animated) return this.loadShared(url)
      failure = '位图解码失败'
      return await this.decodeWithinLimit(bytes, header)
    } catch (error) {
      this.fallBack(failure, error)
    }
    return this.adapt(await this.loadRemoteImage(bytes), url)
  }

  private async loadRemoteImage(bytes: Blob | undefined): Promise<ImageTexture> {
    try {
      if (bytes) return await this.loadExclusive(bytes)
    } catch (error) {
      this.fallBack('无法创建独占纹理', error, '共享的地址纹理')
    }
    return this.loadShared(this.request.url)
  }

  private async loadLocal(): Promise<LoadedTexture> {
    const { url, limit } = this.request
    const bytes = await this.step(readImageBlob(url))
    const mayBeAnimated = ANIMATABLE_EXTENSIONS.includes(getAssetExtension(url))
    try {
      const header = limit || mayBeAnimated ? await this.step(readEncodedImageMetadata(bytes)) : undefined
      if (header ? header.animated : mayBeAnimated) return this.loadExclusive(bytes)
      return await this.decodeWithinLimit(bytes, header)
    } catch (error) {
      this.fallBack('本地图片位图解码失败', error)
    }
    return this.adapt(await this.loadExclusive(bytes), url)
  }

  private async decodeWithinLimit(bytes: Blob, header: Size | undefined): Promise<LoadedTexture> {
    const target = header && this.fitted(header)
    if (target) return this.commitReduced(await this.control.gated(() => this.decode(bytes, target)), header)

    const bitmap = await this.decode(bytes)
    if (!this.fitted(bitmap)) return createBitmapTexture(bitmap)
    // A closed bitmap forgets its size.
    const layout = { width: bitmap.width, height: bitmap.height }
    try {
      return this.commitReduced(await this.control.gated(() => this.shrink(bitmap)), layout)
    } finally {
      // The gate may have refused the task that would have closed it.
      bitmap.close()
    }
  }

  /** Takes over the loaded texture, and replaces it when it is too large. */
  private async adapt(loaded: ImageTexture, url: string, layout?: Size): Promise<LoadedTexture> {
    const size = { width: loaded.image.naturalWidth, height: loaded.image.naturalHeight }
    const target = this.fitted(size)
    if (!target) return layout ? withLayoutSize(loaded, layout) : loaded
    try {
      return this.commitReduced(await this.control.gated(() => this.decode(loaded.image, target)), layout ?? size, url)
    } finally {
      loaded.dispose()
    }
  }

  private commitReduced(bitmap: ImageBitmap, layout: Size, url = this.request.url): LoadedTexture {
    log.warn('已按设备纹理上限生成兼容纹理', { URL: url, 原始尺寸: sizeText(layout), 物理尺寸: sizeText(bitmap) })
    return createBitmapTexture(bitmap, layout)
  }

  private async decode(source: ImageBitmapSource, target?: Size): Promise<ImageBitmap> {
    const bitmap = await createImageBitmap(source, {
      // Colours that the file holds multiplied by alpha must not be multiplied a second time.
      premultiplyAlpha: this.request.premultipliedAlpha ? 'none' : 'premultiply',
      ...(target && { resizeWidth: target.width, resizeHeight: target.height, resizeQuality: 'high' }),
    })
    if (this.control.signal.aborted) bitmap.close()
    this.throwIfCancelled()
    return bitmap
  }

  /** Closes the bitmap. */
  private async shrink(bitmap: ImageBitmap): Promise<ImageBitmap> {
    try {
      return await this.decode(bitmap, this.fitted(bitmap))
    } finally {
      bitmap.close()
    }
  }

  /** The size to which a picture must shrink, or undefined when it fits as it is. */
  private fitted(size: Size): Size | undefined {
    const { limit } = this.request
    return textureExceedsLimit(size, limit) ? fitTextureWithinLimit(size, limit) : undefined
  }

  private loadShared(url: string): Promise<ImageTexture> {
    return loadSharedTexture(url, this.request.premultipliedAlpha)
  }

  private loadExclusive(bytes: Blob): Promise<ImageTexture> {
    return loadExclusiveTexture(bytes, this.request.premultipliedAlpha)
  }

  /** For waits whose result holds nothing that must be freed. */
  private async step<Result>(work: Promise<Result>): Promise<Result> {
    const result = await work
    this.throwIfCancelled()
    return result
  }

  private fallBack(failure: string, error: unknown, instead = '图片元素加载'): void {
    if (isTextureLoadCancellation(error)) throw error
    this.throwIfCancelled()
    log.warn(`${failure}，改用${instead}`, { url: this.request.url, error })
  }

  private throwIfCancelled(): void {
    if (this.control.signal.aborted) throw new TextureLoadCancellation()
  }
}
