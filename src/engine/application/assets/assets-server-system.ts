/*
 * Answers requests for assets by path. A path is first turned into an address, which then serves
 * as the place to read from or as part of the key of a texture. Content requests share one reading
 * routine that logs a failure and passes it on, whereas a texture that fails to load is replaced
 * by an empty one. Loads for display hold back what is fetched ahead. Once destroyed is set, loads
 * still on their way may end, but they no longer add to the known addresses or hand out their
 * textures.
 */
import { bytesToBase64 } from '@engine/base/base64'
import { attempt } from '@engine/base/errors'
import { withinTime } from '@engine/base/signals'
import { textureMemoryBudget } from '@engine/content/display/texture-memory'
import type { AssetsServerSystemApi, TextureAcquisition, TextureOptions } from '@engine/types/assets'
import { Texture } from 'pixi.js'
import { QEVEngineSystem } from '../engine-system'
import { AssetAddresses } from './asset-addresses'
import { openAsset } from './asset-files'
import { getAssetMimeType } from './asset-paths'
import { FetchTurns } from './fetch-turns'
import { failureLog, LOG_PREFIX, log, successLog } from './log'
import { isTextureLoadCancellation } from './textures/cancellation'
import { TextureCache } from './textures/texture-cache'
import { type TextureRequest, textureKey } from './textures/texture-request'
import { resolveAndroidTextureVariant } from './textures/texture-variants'

/** Long enough for a large picture on a slow line. One that never answers must hold up neither others nor the story. */
export const PICTURE_PRELOAD_TIMEOUT_MS = 60_000

/** Turns an asset path into its address, its content or its texture. */
export class QEVAssetsServerSystem extends QEVEngineSystem implements AssetsServerSystemApi {
  /**
   * Takes a function rather than the configuration itself, so that servers changed while the game
   * runs are seen at the next lookup.
   */
  private readonly addresses = new AssetAddresses(() => this.application.getConfig())
  private readonly textures = new TextureCache(() => textureMemoryBudget(this.application.getConfig()))
  private readonly turns = new FetchTurns()
  private readonly destroyDisposers = new Set<() => void>()
  /**
   * Stays true once set. Code that resumes after an await has to look at it again, since the
   * system may have been destroyed meanwhile.
   */
  private destroyed = false

  override initialize(): void {
    const { assets_server, patch_assets_server } = this.application.getConfig()
    log.debug(`资源服务器: ${assets_server}，补丁服务器: ${patch_assets_server || '未配置'}`)
  }

  override destroy(): void {
    // Set before the disposers run, so that one registered by another disposer runs at once
    // instead of landing in a set nobody goes through again.
    this.destroyed = true
    const addressCount = this.addresses.knownCount
    const textureCount = this.textures.size

    // Those who built on our textures let go of them before they are destroyed.
    const disposers = [...this.destroyDisposers]
    // Emptied before the first disposer runs, so a second destroy finds none to repeat. The copy
    // above keeps the loop independent of the set.
    this.destroyDisposers.clear()
    for (const dispose of disposers) attempt(dispose, (error) => log.warn('外部纹理缓存清理失败（继续销毁）', error))
    this.textures.destroy()
    this.addresses.clear()

    if (addressCount + textureCount === 0) return
    successLog.debug(`销毁完成，清理了 ${addressCount} 个URL缓存、${textureCount} 个纹理加载项`)
  }

  /**
   * The returned function withdraws the disposer. Calling it twice, or after destroy, does
   * nothing.
   */
  registerDestroyDisposer(disposer: () => void): () => void {
    if (this.destroyed) disposer()
    else this.destroyDisposers.add(disposer)
    return () => void this.destroyDisposers.delete(disposer)
  }

  getURL(uri: string): string {
    return this.addresses.getURL(uri)
  }

  getGalleryThumbnailURL(uri: string): string | undefined {
    return this.addresses.getGalleryThumbnailURL(uri)
  }

  isForeignAddress(text: string): boolean {
    return this.addresses.isForeign(text)
  }

  toPlainText(uri: string): Promise<string> {
    return this.read(uri, '文本加载失败', (file) => file.text())
  }

  toArrayBuffer(uri: string): Promise<ArrayBuffer> {
    return this.read(uri, '二进制加载失败', (file) => file.arrayBuffer())
  }

  toJSON(uri: string): Promise<unknown> {
    return this.read(uri, 'JSON加载失败', (file) => file.json())
  }

  toBase64(uri: string): Promise<string> {
    return this.read(uri, 'Base64转换失败', async (file) => bytesToBase64(new Uint8Array(await file.arrayBuffer())))
  }

  async toDataURL(uri: string): Promise<string> {
    // The type comes from the path as given, because the address may be a hashed name with another
    // extension. A failure is logged by toBase64, so there is no handling here.
    return `data:${getAssetMimeType(uri)};base64,${await this.toBase64(uri)}`
  }

  /**
   * A blank uri rejects, being a mistake of the caller. A load that fails, is cancelled or takes
   * too long as a preload resolves to Texture.EMPTY, so callers need no fallback of their own.
   */
  async toTexture(uri: string, options: TextureOptions = {}): Promise<Texture> {
    assertNotBlank(uri, 'toTexture')
    if (this.destroyed) return Texture.EMPTY
    const request = this.describeTexture(uri, options)
    const { usage = 'display' } = options
    try {
      // One that is on its way already has its turn. Holding the others back for it would leave the next lines without.
      const setsOutNow = !this.textures.has(request.key)
      // Whether the texture was already on its way had to be asked before this call, which may
      // start the load itself.
      const loading = this.textures.load(request, usage)
      if (usage === 'display' && setsOutNow) this.turns.giveWayTo(loading)
      // Only a preload has a time limit, because it occupies one of the few turns for fetching
      // ahead. A display waits for as long as its load takes.
      const texture = usage === 'preload' ? await withinTime(loading, PICTURE_PRELOAD_TIMEOUT_MS) : await loading
      if (!texture) {
        log.warn(`纹理预加载超时，不再等待: ${uri}`)
        return Texture.EMPTY
      }
      // Either may have happened during the await. A destroyed texture must not reach the caller,
      // even though its load succeeded.
      if (this.destroyed || texture.destroyed) {
        log.warn(`纹理加载成功但无效: ${uri}`)
        return Texture.EMPTY
      }
      this.addresses.markKnown(request.url)
      return texture
    } catch (error) {
      // A cancelled load, or one that fails after destruction, is an expected ending and gets no
      // warning.
      if (!this.destroyed && !isTextureLoadCancellation(error)) {
        log.warn('纹理加载失败，使用缺失纹理兜底', { uri, url: request.url, error })
      }
      return Texture.EMPTY
    }
  }

  /**
   * Usage is forced to 'display' whatever the options say, so the load has no time limit and makes
   * fetches ahead give way.
   */
  async acquireTexture(uri: string, options: TextureOptions = {}): Promise<TextureAcquisition> {
    assertNotBlank(uri, 'acquireTexture')
    const key = this.getTextureCacheKey(uri, options)
    return this.textures.acquire(key, () => this.toTexture(uri, { ...options, usage: 'display' }))
  }

  async acquireTextures(uris: readonly string[], options?: TextureOptions): Promise<TextureAcquisition[]> {
    // Waits for every one to end. With Promise.all the first failure would return while others
    // were still being acquired, and nobody would release those.
    const results = await Promise.allSettled(uris.map((uri) => this.acquireTexture(uri, options)))
    const acquired = results.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []))
    const failure = results.find((result) => result.status === 'rejected')
    if (!failure) return acquired
    for (const acquisition of acquired) acquisition.release()
    // The reason is that of the first failure in the order of uris, not in time. By now the
    // acquisitions that succeeded have been released, so the caller gets all or none.
    throw failure.reason
  }

  updateTexturePreloadWindow(uris: readonly string[]): void {
    if (this.destroyed) return
    this.textures.setPreloadWindow(uris.filter((uri) => uri.trim()).map((uri) => this.getTextureCacheKey(uri)))
  }

  fetchAhead<Result>(fetch: () => Promise<Result>): Promise<Result> {
    return this.turns.fetchAhead(fetch)
  }

  giveWayTo(urgentFetch: Promise<unknown>): void {
    this.turns.giveWayTo(urgentFetch)
  }

  getTextureCacheKey(uri: string, options: TextureOptions = {}): string {
    return textureKey(this.getURL(uri), this.application.getMaximumTextureSize(), options)
  }

  /**
   * The key is built from the same address, device limit and options as in getTextureCacheKey. The
   * two must stay in step, or an acquisition would be filed under another key than its load.
   */
  private describeTexture(uri: string, options: TextureOptions): TextureRequest {
    const url = this.getURL(uri)
    const deviceLimit = this.application.getMaximumTextureSize()
    // Only an explicit false lifts the limit; leaving the option out keeps it.
    const limit = options.maxTextureSizeCompatibility === false ? undefined : deviceLimit
    return {
      key: textureKey(url, deviceLimit, options),
      url,
      limit,
      premultipliedAlpha: options.premultipliedAlpha ?? false,
      variant: resolveAndroidTextureVariant(uri, url, limit, this.application.getConfig()),
    }
  }

  private async read<Content>(uri: string, failure: string, decode: (file: Response) => Promise<Content>) {
    const url = this.getURL(uri)
    try {
      const file = await openAsset(url)
      // An address that could be opened counts as known even if its content cannot be decoded.
      // After destroy the cleared list must not fill up again.
      if (!this.destroyed) this.addresses.markKnown(url)
      // The await keeps a failure of decode, such as broken JSON, inside this try. Without it the
      // error would reach the caller unlogged.
      return await decode(file)
    } catch (error) {
      failureLog.error(failure, { uri, url, error })
      throw error
    }
  }
}

function assertNotBlank(uri: string, operation: string): void {
  // The question mark covers callers that pass undefined or null despite the type.
  if (!uri?.trim()) throw new Error(`${LOG_PREFIX} ${operation}: uri 为空`)
}
