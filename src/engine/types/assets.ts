import type { Texture } from 'pixi.js'
import type { SubSystem } from './engine'

export type TextureUsage = 'display' | 'preload'

export interface TextureOptions {
  /** Shrinks a picture larger than the device's texture limit, keeping its layout size. Default true. */
  maxTextureSizeCompatibility?: boolean
  /** Decides the order in which oversized pictures are decoded. Default "display". */
  usage?: TextureUsage
  /** The file's colours are already multiplied by alpha. Default false. */
  premultipliedAlpha?: boolean
}

/** A texture that stays resident until it is released. */
export interface TextureAcquisition {
  readonly texture: Texture
  /** Later calls do nothing. */
  release(): void
}

/** Every `uri` is an asset path as authored, or an absolute address. */
export interface AssetsServerSystemApi extends SubSystem {
  getURL(uri: string): string
  getGalleryThumbnailURL(uri: string): string | undefined
  /** Whether the text is the address of a file that is not on the game's own servers. */
  isForeignAddress(text: string): boolean
  toPlainText(uri: string): Promise<string>
  toArrayBuffer(uri: string): Promise<ArrayBuffer>
  toJSON(uri: string): Promise<unknown>
  toBase64(uri: string): Promise<string>
  toDataURL(uri: string): Promise<string>

  /** Resolves to the empty texture when the load failed, and rejects only for a blank path. */
  toTexture(uri: string, options?: TextureOptions): Promise<Texture>
  acquireTexture(uri: string, options?: TextureOptions): Promise<TextureAcquisition>
  /** All or nothing: when one cannot be loaded, those already obtained are released. */
  acquireTextures(uris: readonly string[], options?: TextureOptions): Promise<TextureAcquisition[]>
  /** Names the pictures that will soon be needed, which stay resident although nobody holds them. */
  updateTexturePreloadWindow(uris: readonly string[]): void
  getTextureCacheKey(uri: string, options?: TextureOptions): string

  /** Fetches what will be needed later, when its turn has come. */
  fetchAhead<Result>(fetch: () => Promise<Result>): Promise<Result>
  /** Lets a fetch that the current line waits for go before those ahead. Pictures for display do so by themselves. */
  giveWayTo(urgentFetch: Promise<unknown>): void

  /** Runs the disposer when the sub-system is destroyed, at once if it already is. Returns its remover. */
  registerDestroyDisposer(disposer: () => void): () => void
}
