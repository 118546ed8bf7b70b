import { attempt } from '@engine/base/errors'
import { decodedPictureBytes } from '@engine/content/display/texture-memory'
import type { TextureAcquisition, TextureUsage } from '@engine/types/assets'
import type { TextureResidencyController } from '@engine/types/sprite'
import type { Texture } from 'pixi.js'
import { log } from '../log'
import { TextureLoadCancellation } from './cancellation'
import { OversizedTextureDecodeGate } from './decode-gate'
import type { LoadedTexture } from './loaded-texture'
import { TextureLoad } from './texture-load'
import type { TextureRequest } from './texture-request'
import { registerTextureResidency, retainTextureResidency, unregisterTextureResidency } from './texture-residency'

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
  /** What the decoded picture takes, once it is there and ours to free. */
  bytes: number
  controller?: TextureResidencyController
  /** Runs while nobody holds the texture. */
  idleTimer?: ReturnType<typeof setTimeout>
}

interface TextureEntry {
  readonly residency: Residency
  readonly promise: Promise<Texture>
}

/**
 * One load and one texture for each key. A texture that nobody holds, waits for or expects soon stays while all of them
 * fit into the budget, and only its copy in graphics memory goes: drawing it uploads it again. Beyond the budget, those
 * unused for longest are destroyed. With a budget of 0 each goes at once.
 */
export class TextureCache {
  private readonly entries = new Map<string, TextureEntry>()
  private readonly pendingAcquisitions = new Map<string, number>()
  private preloadWindow = new Set<string>()
  /** Needed by nobody now, the one unused for longest first. */
  private readonly idle = new Set<Residency>()
  private residentBytes = 0
  private readonly gate = new OversizedTextureDecodeGate()

  constructor(private readonly budgetBytes: () => number) {}

  get size(): number {
    return this.entries.size
  }

  /** Whether the texture is there or on its way. */
  has(key: string): boolean {
    return this.entries.has(key)
  }

  load(request: TextureRequest, usage: TextureUsage): Promise<Texture> {
    const { key } = request
    const { residency, promise } = this.entries.get(key) ?? this.createEntry(request)
    this.idle.delete(residency)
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
      if (entry) this.setAside(entry.residency)
    }
  }

  setPreloadWindow(keys: readonly string[]): void {
    this.preloadWindow = new Set(keys)
    for (const { residency } of this.entries.values()) {
      if (this.preloadWindow.has(residency.key)) this.idle.delete(residency)
    }
    for (const { residency } of this.entries.values()) this.setAside(residency)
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
      bytes: 0,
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
    const { texture, shared } = loaded
    residency.loaded = loaded
    if (!shared) residency.bytes = decodedPictureBytes(texture.source.pixelWidth, texture.source.pixelHeight)
    this.residentBytes += residency.bytes
    this.countHolders(residency, texture)
    this.makeRoom()
    // Nobody may have wanted it any more when it came.
    if (signal.aborted) throw new TextureLoadCancellation()
    return texture
  }

  private countHolders(residency: Residency, texture: Texture): void {
    residency.controller = {
      retain: () => {
        residency.retainCount++
        residency.managed = true
        this.idle.delete(residency)
        clearTimeout(residency.idleTimer)
      },
      release: () => {
        residency.retainCount--
        this.setAside(residency)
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

  /** Ends the use of a texture, unless somebody else needs it. */
  private setAside(residency: Residency): void {
    const { key, lifetime, managed, retainCount, loaded } = residency
    if (lifetime.signal.aborted || !managed || loaded?.shared) return
    if (retainCount > 0 || this.pendingAcquisitions.has(key) || this.preloadWindow.has(key)) return
    this.idle.add(residency)
    this.makeRoom()
  }

  private makeRoom(): void {
    const budgetBytes = this.budgetBytes()
    for (const residency of this.idle) {
      if (this.residentBytes < budgetBytes) return
      this.release(residency)
    }
  }

  private release(residency: Residency): void {
    const { key, lifetime, loaded, bytes, controller, idleTimer } = residency
    // By now the key may belong to a newer entry.
    if (lifetime.signal.aborted) return
    lifetime.abort()
    clearTimeout(idleTimer)
    this.entries.delete(key)
    this.idle.delete(residency)
    this.residentBytes -= bytes
    if (!loaded) return
    if (controller) unregisterTextureResidency(loaded.texture, controller)
    dispose(loaded)
  }
}

function dispose(loaded: LoadedTexture): void {
  attempt(loaded.dispose, (error) => log.warn('销毁纹理失败（继续清理）', error))
}
