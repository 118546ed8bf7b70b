import type { Size } from '@engine/base/coordinates'
import { getOrCreate } from '@engine/base/maps'
import { ImageSource, Rectangle, Texture, type TextureSource } from 'pixi.js'

/** A texture together with the way to free all that was made for it. */
export interface LoadedTexture {
  texture: Texture
  /** Its pixels belong to the whole page, so dropping it would free nothing. */
  shared: boolean
  dispose(): void
}

export interface ImageTexture extends LoadedTexture {
  image: HTMLImageElement
}

/** One for each address and alpha mode, for as long as the page lives and for all its engines. */
const sharedTextures = new Map<string, Promise<ImageTexture>>()

/** Takes over the bitmap, whose colours are multiplied by alpha. With a layout size it reports that, not its own. */
export function createBitmapTexture(bitmap: ImageBitmap, layout?: Size): LoadedTexture {
  const source = new ImageSource({ resource: bitmap, alphaMode: 'premultiplied-alpha' })
  const texture = layout ? createLayoutPreservingTexture(source, layout) : new Texture({ source })
  return {
    texture,
    shared: false,
    dispose() {
      try {
        destroyWithSource(texture, source)
      } finally {
        bitmap.close()
      }
    },
  }
}

/** The browser's own image loading, which reads more formats than its bitmap decoder. */
export async function loadExclusiveTexture(bytes: Blob, premultipliedAlpha: boolean): Promise<ImageTexture> {
  const url = URL.createObjectURL(bytes)
  try {
    const { image, texture } = await loadImageTexture(url, premultipliedAlpha)
    const { source } = texture
    const dispose = () => {
      URL.revokeObjectURL(url)
      destroyWithSource(texture, source)
    }
    return { image, texture, shared: false, dispose }
  } catch (error) {
    URL.revokeObjectURL(url)
    throw error
  }
}

export async function loadSharedTexture(url: string, premultipliedAlpha: boolean): Promise<ImageTexture> {
  const key = `${premultipliedAlpha}:${url}`
  const loading = getOrCreate(sharedTextures, key, () => loadImageTexture(url, premultipliedAlpha))
  try {
    const loaded = await loading
    if (!loaded.texture.destroyed && !loaded.texture.source.destroyed) return loaded
  } catch (error) {
    if (sharedTextures.get(key) === loading) sharedTextures.delete(key)
    throw error
  }
  // One of its users has destroyed it.
  if (sharedTextures.get(key) === loading) sharedTextures.delete(key)
  return loadSharedTexture(url, premultipliedAlpha)
}

/** Takes over the loaded texture and makes it report another size. */
export function withLayoutSize(loaded: LoadedTexture, layout: Size): LoadedTexture {
  const texture = createLayoutPreservingTexture(loaded.texture.source, layout)
  return {
    texture,
    shared: loaded.shared,
    dispose() {
      texture.destroy()
      loaded.dispose()
    },
  }
}

/** Draws the whole source stretched over the layout size, so that sprites lay it out as the full picture. */
function createLayoutPreservingTexture(source: TextureSource, { width, height }: Size): Texture {
  return new Texture({
    source,
    frame: new Rectangle(0, 0, source.width, source.height),
    orig: new Rectangle(0, 0, width, height),
    trim: new Rectangle(0, 0, width, height),
  })
}

async function loadImageTexture(url: string, premultipliedAlpha: boolean): Promise<ImageTexture> {
  const image = new Image()
  // WebGL refuses a picture of another origin that was fetched without asking.
  image.crossOrigin = 'anonymous'
  // Not `decode()`: it refuses very large pictures and waits while the page is hidden.
  await new Promise((resolve, reject) => {
    image.onload = resolve
    image.onerror = () => reject(new Error('图片无法加载或解码'))
    image.src = url
  })
  const alphaMode = premultipliedAlpha ? 'premultiplied-alpha' : 'premultiply-alpha-on-upload'
  const texture = new Texture({ source: new ImageSource({ resource: image, alphaMode }) })
  return { image, texture, shared: true, dispose() {} }
}

function destroyWithSource(texture: Texture, source: TextureSource): void {
  if (!texture.destroyed) texture.destroy()
  if (!source.destroyed) source.destroy()
}
