import { attempt } from '@engine/base/errors'
import type { TextureAcquisition, TextureUsage } from '@engine/types/assets'
import type { TextureResidencyController } from '@engine/types/sprite'
import type { Texture } from 'pixi.js'
import {
  registerTextureResidency,
  retainTextureResidency,
  unregisterTextureResidency,
} from '../../sprite/texture-residency'
import { log } from '../log'
import { TextureLoadCancellation } from './cancellation'
import { OversizedTextureDecodeGate } from './decode-gate'
import type { LoadedTexture } from './loaded-texture'
import { TextureLoad } from './texture-load'
import type { TextureRequest } from './texture-request'

/** Long enough that a face which changes back and forth is not uploaded again each time. */
const GPU_COPY_IDLE_MS = 10_000

interface Residency {
  readonly key: string
  /** Aborted when the entry is released. */
  readonly lifetime: AbortController
  decodePriority: TextureUsage
  /** False while somebody uses the texture who will never say when they are done with it. */
  managed: boolean
  retainCount: number
  loaded?: LoadedTexture
  controller?: TextureResidencyController
  /** Runs while nobody holds the texture. */
  idleTimer?: ReturnType<typeof setTimeout>
}

interface TextureEntry {
  readonly residency: Residency
  readonly promise: Promise<Texture>
}

/**
 * One load and one texture for each key. Where memory is bounded, a texture is destroyed as soon as nobody holds it,
 * waits for it or expects it soon; elsewhere all stay until the engine ends, and only their copies in graphics
 * memory go. Drawing such a texture uploads it again.
 */
export class TextureCache {
  private readonly entries = new Map<string, TextureEntry>()
  private readonly pendingAcquisitions = new Map<string, number>()
  private preloadWindow = new Set<string>()
  private readonly gate = new OversizedTextureDecodeGate()

  constructor(private readonly isBounded: () => boolean) {}

  get size(): number {
    return this.entries.size
  }

  load(request: TextureRequest, usage: TextureUsage): Promise<Texture> {
    const { key } = request
    const { residency, promise } = this.entries.get(key) ?? this.createEntry(request)
    if (usage === 'display') {
      residency.decodePriority = 'display'
      if (!this.pendingAcquisitions.has(key)) residency.managed = false
    }
    return promise
  }

  /** Keeps the texture of `key` from being released between the start of its load and the holder's retain. */
  async acquire(key: string, load: () => Promise<Texture>): Promise<TextureAcquisition> {
    this.countAcquisition(key, 1)
    try {
      const texture = await load()
      return { texture, release: retainTextureResidency(texture) }
    } finally {
      this.countAcquisition(key, -1)
      const entry = this.entries.get(key)
      if (entry) this.releaseIfUnwanted(entry.residency)
    }
  }

  setPreloadWindow(keys: readonly string[]): void {
    this.preloadWindow = new Set(keys)
    for (const { residency } of this.entries.values()) this.releaseIfUnwanted(residency)
  }

  destroy(): void {
    this.gate.close()
    for (const { residency } of this.entries.values()) this.release(residency)
    this.pendingAcquisitions.clear()
    this.preloadWindow.clear()
  }

  private createEntry(request: TextureRequest): TextureEntry {
    const residency: Residency = {
      key: request.key,
      lifetime: new AbortController(),
      decodePriority: 'preload',
      managed: true,
      retainCount: 0,
    }
    const entry = { residency, promise: this.fill(residency, request) }
    this.entries.set(request.key, entry)
    return entry
  }

  private async fill(residency: Residency, request: TextureRequest): Promise<Texture> {
    const { signal } = residency.lifetime
    const load = new TextureLoad(request, {
      signal,
      gated: (task) => this.gate.run(task, () => residency.decodePriority, signal),
    })
    const loaded = await load.run().catch((error: unknown) => {
      const failure = signal.aborted ? new TextureLoadCancellation() : error
      this.release(residency)
      throw failure
    })
    if (signal.aborted) {
      dispose(loaded)
      throw new TextureLoadCancellation()
    }
    residency.loaded = loaded
    this.countHolders(residency, loaded.texture)
    return loaded.texture
  }

  private countHolders(residency: Residency, texture: Texture): void {
    residency.controller = {
      retain() {
        residency.retainCount++
        residency.managed = true
        clearTimeout(residency.idleTimer)
      },
      release: () => {
        residency.retainCount--
        this.releaseIfUnwanted(residency)
        if (residency.retainCount > 0 || residency.lifetime.signal.aborted) return
        residency.idleTimer = setTimeout(() => texture.source.unload(), GPU_COPY_IDLE_MS)
      },
    }
    registerTextureResidency(texture, residency.controller)
  }

  private countAcquisition(key: string, change: 1 | -1): void {
    const count = (this.pendingAcquisitions.get(key) ?? 0) + change
    if (count > 0) this.pendingAcquisitions.set(key, count)
    else this.pendingAcquisitions.delete(key)
  }

  private releaseIfUnwanted(residency: Residency): void {
    const { key, managed, retainCount, loaded } = residency
    if (!this.isBounded() || !managed || loaded?.shared) return
    if (retainCount === 0 && !this.pendingAcquisitions.has(key) && !this.preloadWindow.has(key)) this.release(residency)
  }

  private release({ key, lifetime, loaded, controller, idleTimer }: Residency): void {
    // By now the key may belong to a newer entry.
    if (lifetime.signal.aborted) return
    lifetime.abort()
    clearTimeout(idleTimer)
    this.entries.delete(key)
    if (!loaded) return
    if (controller) unregisterTextureResidency(loaded.texture, controller)
    dispose(loaded)
  }
}

function dispose(loaded: LoadedTexture): void {
  attempt(loaded.dispose, (error) => log.warn('销毁纹理失败（继续清理）', error))
}
