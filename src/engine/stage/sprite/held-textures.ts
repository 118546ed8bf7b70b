import { isUsableTexture } from '@engine/application/render/usable-texture'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { AssetsServerSystemApi, TextureAcquisition } from '@engine/types/assets'
import type { Texture } from 'pixi.js'

const log = createLogger('[HeldTextures]')

/** Textures kept resident for one piece of work. Each is asked for once, and one that fails is only absent. */
export class HeldTextures {
  private readonly loads = new Map<string, Promise<void>>()
  private readonly held = new Map<string, TextureAcquisition>()
  private isReleased = false

  constructor(private readonly assets: AssetsServerSystemApi) {}

  /** Loads side by side. Returns those that could not be loaded, leaving out any that an earlier call asked for. */
  async acquire(uris: readonly string[]): Promise<string[]> {
    const fresh = [...new Set(uris)].filter((uri) => !this.loads.has(uri))
    for (const uri of fresh) this.loads.set(uri, this.load(uri))
    await Promise.all(uris.map((uri) => this.loads.get(uri)))
    return this.isReleased ? [] : fresh.filter((uri) => !this.get(uri))
  }

  get(uri: string | undefined): Texture | undefined {
    const texture = uri ? this.held.get(uri)?.texture : undefined
    return isUsableTexture(texture) ? texture : undefined
  }

  /** What is still loading is given back as it arrives. */
  release(): void {
    this.isReleased = true
    for (const acquisition of this.held.values()) {
      attempt(
        () => acquisition.release(),
        (error) => log.warn('归还纹理失败', error),
      )
    }
    this.held.clear()
  }

  private async load(uri: string): Promise<void> {
    try {
      this.held.set(uri, await this.assets.acquireTexture(uri))
    } catch (error) {
      // The caller reports the picture as missing.
      log.debug(`取得纹理失败: ${uri}`, error)
    }
    if (this.isReleased) this.release()
  }
}
