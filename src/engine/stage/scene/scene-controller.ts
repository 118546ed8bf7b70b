import { createLogger } from '@engine/base/log'
import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import { HeldTextures } from '../sprite/held-textures'
import { LayerSpriteFactory } from './layer-sprite'
import { ruleUriOf, SceneChange, transitionModeOf } from './scene-change'
import { hasNoPicture, sceneTextureUris } from './scene-textures'
import type { SceneRegistry, StandingScene } from './standing-scene'

const log = createLogger()

export interface SceneAddOptions {
  /** False puts the scene beside the others. */
  removeExistingScenes: boolean
  /** For the end of a seek, which projects and draws once for everything. */
  deferDirectorRender?: boolean
  /** Fails, with the stage untouched, where a story would go on without the picture. */
  requireEveryPicture?: boolean
  /** Calls the change off for as long as its pictures are on their way. */
  signal?: AbortSignal
  /** Called when the layers stand, which is mostly in the middle of the transition. */
  onLayersStand?(): void
}

/** Puts scenes on the Scene layer and takes them off. The scene system sees to it that calls never overlap. */
export class QEVSceneController {
  private readonly sprites: LayerSpriteFactory

  constructor(
    private readonly engine: QEVEngine,
    private readonly scenes: SceneRegistry,
  ) {
    this.sprites = new LayerSpriteFactory(engine)
  }

  /** Returns the ids of the scenes that left, or undefined when the stage stays: called off, or no picture loads. */
  async addScene(scene: StandingScene, options: SceneAddOptions): Promise<string[] | undefined> {
    const textures = new HeldTextures(this.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem))
    try {
      await untilAborted(this.load(scene, textures, options), options.signal)
      if (this.engine.isDestroyed()) return []
      if (options.signal?.aborted) return undefined
      return hasNoPicture(scene, textures) ? undefined : await this.show(scene, textures, options)
    } finally {
      // Sprites and lighting filters have holds of their own by now.
      textures.release()
    }
  }

  /** With animation the layers fade one after another. */
  async destroyScene(sceneId: string, animated: boolean): Promise<void> {
    const scene = this.scenes.get(sceneId)
    if (!scene) return log.warn(`Scene ${sceneId} not found`)
    for (const { id } of scene.layers) {
      const spriteId = QEV_SPRITE_ID_WITH_SCENE(sceneId, id)
      this.layer.removeAllEffectsBySpriteId(spriteId)
      if (this.layer.getSprite(spriteId)) await this.layer.removeSprite(spriteId, animated)
      this.layer.removeSceneLayerDistance(spriteId)
    }
  }

  private get layer() {
    return this.engine.getRenderLayer(QEVRenderLayers.Scene)
  }

  private async load(scene: StandingScene, textures: HeldTextures, options: SceneAddOptions): Promise<void> {
    const ruleUri = ruleUriOf(scene)
    const uris = [...sceneTextureUris(scene), ...(ruleUri ? [ruleUri] : [])]
    const particleCode = scene.layers.some(({ kind }) => kind === 'particle')
      ? this.engine.getSubSystem(QEVEngineSubSystem.EffectSystem).prepareSceneParticles()
      : undefined
    const missing = await textures.acquire(uris)
    if (particleCode) await particleCode
    // The engine's end calls its downloads off, which says nothing about the files.
    if (this.engine.isDestroyed() || options.signal?.aborted) return
    for (const uri of missing) {
      const message = `[QEVSceneController] 场景纹理加载失败: ${uri || 'unknown'}`
      if (options.requireEveryPicture) throw new Error(message)
      log.warn(message)
    }
    // A seek uploads once, at its end.
    if (this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).hasActiveSeekBoundary()) return
    await this.layer.prepareTextures(uris.map((uri) => textures.get(uri)))
  }

  private async show(scene: StandingScene, textures: HeldTextures, options: SceneAddOptions): Promise<string[]> {
    const replaced = [...this.scenes.values()].filter(
      ({ sceneId }) => options.removeExistingScenes || sceneId === scene.sceneId,
    )
    const change = new SceneChange(this.engine, scene, options)
    try {
      for (const layer of scene.layers) {
        const sprite = this.sprites.create(scene, layer, textures)
        if (sprite) change.bringOn(layer, sprite)
      }
      await change.play(this.spritesOf(replaced), textures.get(ruleUriOf(scene)))

      const oldLayerIds = replaced.flatMap(({ layers }) => layers.map(({ id }) => id))
      if (oldLayerIds.length > 0) this.engine.getSubSystem(QEVEngineSubSystem.StageDirector).finalizeLeave(oldLayerIds)
      if (transitionModeOf(scene) === 'cut' && !options.deferDirectorRender) await this.layer.waitForRenderCommit()
    } catch (error) {
      await change.rollBack()
      throw error
    }
    return replaced.map(({ sceneId }) => sceneId).filter((sceneId) => sceneId !== scene.sceneId)
  }

  private spritesOf(scenes: readonly StandingScene[]): StageSprite[] {
    return scenes.flatMap(({ sceneId, layers }) =>
      layers.flatMap(({ id }) => this.layer.getSprite(QEV_SPRITE_ID_WITH_SCENE(sceneId, id)) ?? []),
    )
  }
}
