import { isUsableTexture } from '@engine/application/sprite/usable-texture'
import { getOrCreate } from '@engine/base/maps'
import type { TextureAcquisition } from '@engine/types/assets'
import type { Texture } from 'pixi.js'
import type { CharacterStage } from '../character-stage'
import { seekLog } from '../log'

/** Keeps the pictures of one seek resident until it ends. Each path is acquired once. */
export class SeekTextures {
  private readonly loads = new Map<string, Promise<Texture | undefined>>()
  private readonly held: TextureAcquisition[] = []
  private isReleased = false

  constructor(private readonly stage: CharacterStage) {}

  /** Warns of a picture that cannot be loaded and leaves it out: it must not cost the player a save. */
  async hold(paths: readonly string[]): Promise<Texture[]> {
    const textures = await Promise.all([...new Set(paths)].map((path) => this.loadOnce(path)))
    return this.isReleased ? [] : textures.filter((texture) => texture !== undefined)
  }

  release(): void {
    this.isReleased = true
    for (const acquisition of this.held.splice(0)) acquisition.release()
  }

  private loadOnce(path: string): Promise<Texture | undefined> {
    return getOrCreate(this.loads, path, () => this.load(path))
  }

  private async load(path: string): Promise<Texture | undefined> {
    const failure: unknown[] = []
    const acquisition = await this.stage.assets.acquireTexture(path).catch((error: unknown) => void failure.push(error))
    if (acquisition && !this.isReleased && isUsableTexture(acquisition.texture)) {
      this.held.push(acquisition)
      return acquisition.texture
    }
    acquisition?.release()
    if (!this.isReleased) seekLog.warn(`角色纹理加载失败: ${path}`, ...failure)
    return undefined
  }
}
