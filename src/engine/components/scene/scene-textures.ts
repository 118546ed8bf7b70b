import { isUsableTexture } from '@engine/application/sprite/usable-texture'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { normalizeSceneLightingConfig } from '@engine/content/stage/lighting'
import type { AssetsServerSystemApi, TextureAcquisition } from '@engine/types/assets'
import type { Texture } from 'pixi.js'
import type { StandingScene } from './standing-scene'

const log = createLogger('[场景控制器]')

/** The layers' pictures, then the maps that the lighting reads. */
export function sceneTextureUris({ layers, lighting }: StandingScene): string[] {
  const isLit = normalizeSceneLightingConfig(lighting)?.enabled
  const maps = isLit ? layers.flatMap((layer) => [layer.normal_uri || [], layer.depth_uri || []].flat()) : []
  return [...layers.map((layer) => layer.uri), ...maps]
}

/** Textures kept resident for one piece of work. Each is asked for once, and one that fails is only absent. */
export class HeldTextures {
  private readonly loads = new Map<string, Promise<void>>()
  private readonly held = new Map<string, TextureAcquisition>()
  private isReleased = false

  constructor(private readonly assets: AssetsServerSystemApi) {}

  /** Loads side by side. Answers those that could not be loaded, leaving out any that an earlier call asked for. */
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

  /** For a scene whose textures have been asked for. */
  hasNoPictureOf({ layers }: StandingScene): boolean {
    return layers.length > 0 && !layers.some(({ uri }) => this.get(uri))
  }

  /** What is still loading is given back as it arrives. */
  release(): void {
    this.isReleased = true
    for (const acquisition of this.held.values()) {
      attempt(
        () => acquisition.release(),
        (error) => log.warn('归还场景纹理失败', error),
      )
    }
    this.held.clear()
  }

  private async load(uri: string): Promise<void> {
    try {
      this.held.set(uri, await this.assets.acquireTexture(uri))
    } catch (error) {
      // The caller reports the picture as missing.
      log.debug(`取得场景纹理失败: ${uri}`, error)
    }
    if (this.isReleased) this.release()
  }
}
