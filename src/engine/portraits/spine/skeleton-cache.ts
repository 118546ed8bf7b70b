import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import type { AssetsServerSystemApi, TextureAcquisition } from '@engine/types/assets'
import type { SpinePortraitConfig } from '@engine/types/portrait'
import type { Texture } from 'pixi.js'
import { spinePortraitAssetKey } from '../portrait-keys'
import type { SpineModel } from './types'

const log = createLogger('[Spine]')

type LoadModel = (leases: SpineTextureLeases) => Promise<SpineModel>

export interface SpineModelLease {
  model: SpineModel
  /** Later calls do nothing. */
  release(): void
}

/** The atlas pages of one model. A page that arrives after the disposal is given back on the spot. */
export class SpineTextureLeases {
  private readonly held: TextureAcquisition[] = []
  private readonly disposal = new AbortController()

  get signal(): AbortSignal {
    return this.disposal.signal
  }

  hold(lease: TextureAcquisition): Texture {
    if (this.signal.aborted) lease.release()
    this.signal.throwIfAborted()
    this.held.push(lease)
    return lease.texture
  }

  dispose(reason: unknown): void {
    this.disposal.abort(reason)
    for (const lease of this.held.splice(0)) {
      attempt(
        () => lease.release(),
        (error) => log.warn('释放 atlas 纹理失败（继续清理）', error),
      )
    }
  }
}

/** One set of files. It lives for as long as a display holds it or waits for it. */
class SharedSpineSkeletonData {
  private readonly leases = new SpineTextureLeases()
  private readonly task: Promise<SpineModel>
  private users = 0

  constructor(
    load: LoadModel,
    private readonly evict: () => void,
  ) {
    const { signal } = this.leases
    this.task = new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason))
      load(this.leases).then(resolve, (error: unknown) => this.dispose(error))
    })
  }

  async acquire(): Promise<SpineModelLease> {
    // A wait only fails with the disposal, so a failed one needs no counting down.
    this.users++
    const model = await this.task
    this.leases.signal.throwIfAborted()
    let isHeld = true
    const release = () => {
      if (isHeld && --this.users === 0) this.dispose()
      isHeld = false
    }
    return { model, release }
  }

  dispose(reason: unknown = new Error('Spine 资源缓存已释放')): void {
    if (this.leases.signal.aborted) return
    this.leases.dispose(reason)
    this.evict()
  }
}

interface SkeletonGroup {
  entries: Map<string, SharedSpineSkeletonData>
  removeDestroyHook(): void
}

/** A group is listed only while it has entries, and these go with their assets server. */
const groups = new Map<AssetsServerSystemApi, SkeletonGroup>()

function openGroup(assets: AssetsServerSystemApi): SkeletonGroup {
  let isDestroyed = false
  const removeDestroyHook = assets.registerDestroyDisposer(() => {
    isDestroyed = true
    clearSpinePortraitRuntimeCache(assets)
  })
  if (isDestroyed) throw new Error('Spine 资源加载已取消：AssetsSystem 已销毁')
  return { entries: new Map(), removeDestroyHook }
}

/** By address, so that two spellings of a path share one load. */
function spineSkeletonCacheKey(config: SpinePortraitConfig, assets: AssetsServerSystemApi): string {
  const pages = Object.entries(config.textureAssetPaths).map(([page, path]) => [page, assets.getURL(path)])
  return spinePortraitAssetKey({
    ...config,
    skeletonAssetPath: assets.getURL(config.skeletonAssetPath),
    atlasAssetPath: assets.getURL(config.atlasAssetPath),
    textureAssetPaths: Object.fromEntries(pages),
  })
}

/** `load` runs only when nobody holds these files or waits for them. */
export async function acquireSpineSkeletonData(
  config: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
  load: LoadModel,
): Promise<SpineModelLease> {
  const key = spineSkeletonCacheKey(config, assets)
  const { entries, removeDestroyHook } = getOrCreate(groups, assets, () => openGroup(assets))
  const evict = () => {
    entries.delete(key)
    if (entries.size > 0) return
    groups.delete(assets)
    removeDestroyHook()
  }
  return getOrCreate(entries, key, () => new SharedSpineSkeletonData(load, evict)).acquire()
}

/** Frees the skeletons of both versions, of one assets server or of all. Pending loads fail. */
export function clearSpinePortraitRuntimeCache(assets?: AssetsServerSystemApi): void {
  for (const [owner, { entries }] of groups) {
    if (assets && owner !== assets) continue
    for (const entry of entries.values()) entry.dispose()
  }
}
