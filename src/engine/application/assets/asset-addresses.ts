import { unlessFailing } from '@engine/base/errors'
import { getOrCreate } from '@engine/base/maps'
import { ownValue } from '@engine/base/records'
import { readRecord, readTrimmed } from '@engine/content/read'
import type { EngineConfig } from '@engine/types/engine-config'
import { sendHTTPHead } from './asset-files'
import { isAbsoluteAssetUrl, joinAssetUrl, normalizeAssetKey, resolveCanonicalAssetURI } from './asset-paths'
import { resolveBuiltinTransitionRuleUrl } from './builtin-transition-rules'

/** Addresses that hold or stand for their content: nothing is gained by remembering them, and they can be huge. */
const INLINE_ADDRESS_RE = /^(?:data|blob):/i

/** The schemes by which the page can load something from elsewhere. */
const LOADING_SCHEME_RE = /^(?:https?|ftp|file|local):$/

/** Turns asset paths as authored into the addresses to load. */
export class AssetAddresses {
  private readonly known = new Set<string>()
  /** Spares a path that was seen before all normalising. */
  private readonly byGivenPath = new Map<string, string>()
  /** Keeps the patch server from being asked twice for two spellings of one file. */
  private readonly byCanonicalPath = new Map<string, string>()
  private servers?: { main: string; patch: string }

  constructor(private readonly getConfig: () => EngineConfig) {}

  get knownCount(): number {
    return this.known.size
  }

  /** The file at this address exists, so the patch server need not be asked for it. */
  markKnown(url: string): void {
    if (!INLINE_ADDRESS_RE.test(url)) this.known.add(url)
  }

  getURL(uri: string): string {
    const config = this.getConfig()
    this.followServers(config)
    const remembered = this.byGivenPath.get(uri)
    if (remembered !== undefined) return remembered

    const builtIn = resolveBuiltinTransitionRuleUrl(uri)
    if (builtIn) return builtIn
    if (isAbsoluteAssetUrl(uri)) return uri.trim()

    const path = resolveCanonicalAssetURI(uri, config)
    const url = getOrCreate(this.byCanonicalPath, path, () => this.locate(path, config))
    this.byGivenPath.set(uri, url)
    return url
  }

  getGalleryThumbnailURL(uri: string): string | undefined {
    const config = this.getConfig()
    const { version, variants } = readRecord(config.galleryThumbnails)
    if (!uri || version !== 1) return undefined

    const path = resolveCanonicalAssetURI(uri, config)
    const key = normalizeAssetKey(path)
    const thumbnails = readRecord(variants)
    const thumbnail = readTrimmed(ownValue(thumbnails, key) ?? ownValue(thumbnails, normalizeAssetKey(uri)))
    if (!thumbnail) return undefined
    if (isAbsoluteAssetUrl(thumbnail)) return thumbnail
    if (normalizeAssetKey(thumbnail) === key) return this.getURL(uri)

    const patchServer = config.patch_assets_server
    if (!patchServer || this.getURL(uri) === joinAssetUrl(config.assets_server, path)) return this.getURL(thumbnail)
    // The main server's thumbnail would show the picture that the patch replaced.
    const patched = joinAssetUrl(patchServer, thumbnail)
    return this.exists(patched) ? patched : undefined
  }

  isForeign(text: string): boolean {
    const { assets_server: main, patch_assets_server: patch = '' } = this.getConfig()
    const server = serverOf(text)
    return server !== undefined && ![main, patch, ''].map(serverOf).includes(server)
  }

  clear(): void {
    this.known.clear()
    this.forgetResolved()
    this.servers = undefined
  }

  private locate(path: string, config: EngineConfig): string {
    const patched = config.patch_assets_server && joinAssetUrl(config.patch_assets_server, path)
    return patched && this.exists(patched) ? patched : joinAssetUrl(config.assets_server, path)
  }

  private exists(url: string): boolean {
    if (!this.known.has(url) && sendHTTPHead(url)) this.known.add(url)
    return this.known.has(url)
  }

  private followServers({ assets_server: main, patch_assets_server: patch = '' }: EngineConfig): void {
    if (this.servers?.main === main && this.servers.patch === patch) return
    this.servers = { main, patch }
    this.forgetResolved()
  }

  private forgetResolved(): void {
    this.byGivenPath.clear()
    this.byCanonicalPath.clear()
  }
}

/** Relative texts lead to the page's own server. Returns undefined for what cannot be loaded. */
function serverOf(text: string): string | undefined {
  const address = unlessFailing(() => new URL(text, location.href))
  return address && LOADING_SCHEME_RE.test(address.protocol) ? `${address.protocol}//${address.host}` : undefined
}
