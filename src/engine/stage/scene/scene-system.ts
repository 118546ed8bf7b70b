import { QEVEngineSystem } from '@engine/application/engine-system'
import { createDeferred, type Deferred } from '@engine/base/deferred'
import { stageLayersOf } from '@engine/content/stage/scene-record'
import { QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import {
  QEV_DEFAULT_SCENE_ID,
  type SceneData,
  type SceneMutationOptions,
  type SceneSystemApi,
} from '@engine/types/scene'
import type { StageSprite } from '@engine/types/sprite'
import type { StageSnapshot } from '@engine/types/stage'
import { SceneOperationChain } from './operation-chain'
import { QEVSceneController, type SceneAddOptions } from './scene-controller'
import { PendingSeekScenes, type SceneNote, SeekSceneTransaction } from './seek-transaction'
import { lastSceneOf, type SceneRegistry, type StandingScene, toStandingScene } from './standing-scene'
import { StoryScenes } from './story-scenes'

/** One change in both its forms. */
interface SceneMutation extends SceneNote {
  /** Changes the stage. `seek` is given when it is a seek's replay that does so. */
  perform(seek: SeekSceneTransaction | undefined, onLayersStand: () => void): Promise<void>
}

/** Knows which scenes stand, changes them one operation at a time, and in a seek builds only the end result. */
export class QEVSceneSystem extends QEVEngineSystem implements SceneSystemApi {
  private readonly scenes: SceneRegistry = new Map()
  private readonly controller = new QEVSceneController(this.application, this.scenes)
  private readonly chain = new SceneOperationChain()
  private readonly storyScenes = new StoryScenes()
  private seek: SeekSceneTransaction | undefined
  private substituteLayers: StageSnapshot['scene']['layers'] | undefined
  /** One for each scene whose layers are not on stage yet. */
  private readonly arrivals = new Set<Deferred<void>>()

  override destroy(): void {
    this.discardPendingSeekScenes()
  }

  addScene(record: SceneData, options?: SceneMutationOptions): Promise<void> {
    const scene = toStandingScene(record)
    const signal = this.runSignal
    const directed = this.directedScene
    return this.mutate(options, {
      scene,
      note: (pending) => pending.add(scene),
      perform: async (seek, onLayersStand) => {
        if (seek?.isImmediate && !(await this.makeRoomInSeek(seek, scene))) return
        const requireEveryPicture = !seek
        await this.showScene(
          scene,
          { removeExistingScenes: false, requireEveryPicture, signal, onLayersStand },
          directed,
        )
      },
    })
  }

  changeScene(record: SceneData, options?: SceneMutationOptions): Promise<void> {
    const scene = toStandingScene(record)
    const signal = this.runSignal
    const directed = this.directedScene
    const seek = this.seekFor(options)
    // Whatever sprites the replay needed so far go with their scene, so it can defer again.
    if (seek) seek.isImmediate = false
    return this.mutate(options, {
      scene,
      note: (pending) => pending.replaceAll(scene),
      perform: async (seek, onLayersStand) => {
        if (seek?.isImmediate && !(await this.makeRoomInSeek(seek, scene))) return
        await this.showScene(scene, { removeExistingScenes: true, signal, onLayersStand }, directed)
      },
    })
  }

  destroyScene(record: { sceneId?: string }, animated = true, options?: SceneMutationOptions): Promise<void> {
    const sceneId = record.sceneId || QEV_DEFAULT_SCENE_ID
    const directed = this.directedScene
    return this.mutate(options, {
      note: (pending) => pending.remove(sceneId),
      perform: async () => {
        await this.removeScene(sceneId, animated)
        if (this.directedScene.id === sceneId) this.withdrawFromDirector(directed)
      },
    })
  }

  destroyAllScenes(options?: SceneMutationOptions): Promise<void> {
    const directed = this.directedScene
    return this.mutate(options, {
      note: (pending) => pending.removeAll(),
      perform: async () => {
        for (const sceneId of [...this.scenes.keys()]) await this.removeScene(sceneId, false)
        this.withdrawFromDirector(directed)
      },
    })
  }

  getScene(sceneId: string): SceneData | undefined {
    return this.scenes.get(sceneId)
  }

  getSceneList(): ReadonlyMap<string, SceneData> {
    return this.scenes
  }

  getSpritesListForScene(sceneId: string): StageSprite[] {
    const scene = this.scenes.get(sceneId)
    if (!scene) throw new Error(`Scene ${sceneId} not found`)
    return scene.layers.flatMap(({ id }) => this.layer.getSprite(QEV_SPRITE_ID_WITH_SCENE(sceneId, id)) ?? [])
  }

  hasPendingSceneOperations(): boolean {
    return this.chain.isBusy
  }

  waitForSceneLayers(): Promise<unknown> | undefined {
    return this.arrivals.size > 0 ? Promise.all([...this.arrivals].map(({ promise }) => promise)) : undefined
  }

  async settleSceneTransitions(signal?: AbortSignal): Promise<void> {
    if (!this.seek) await this.chain.drain(this.application.sceneTweenGroup, () => !signal?.aborted)
  }

  beginSeekSceneTransaction(): void {
    if (this.seek) return
    const seek = new SeekSceneTransaction(this.application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem))
    this.seek = seek
    if (!this.chain.isBusy) return
    seek.preparation = this.chain
      .drain(this.application.sceneTweenGroup, () => this.seek === seek)
      .then(() => {
        seek.preparation = undefined
      })
  }

  waitForSeekSceneReady(): Promise<void> | undefined {
    return this.seek?.preparation
  }

  isSeekSceneTransactionActive(): boolean {
    return this.seek !== undefined
  }

  getStorySceneId(): string | undefined {
    return this.storyScenes.lastId
  }

  async preflightPendingSeekSceneTextures(): Promise<void> {
    const { seek } = this
    await seek?.preparation
    await seek?.preloadPending()
  }

  async flushPendingSeekScenes(options?: { continueWithMaterializedScenes?: boolean }): Promise<void> {
    const { seek } = this
    if (!seek) return
    await seek.preparation
    if (options?.continueWithMaterializedScenes) seek.isImmediate = true
    const { pending } = seek
    if (!pending) return
    // Loaded before anything leaves, so that the stage never stands empty for a download.
    await seek.preloadPending()
    if (seek.pending === pending) await this.chain.enqueue(() => this.materialize(seek, pending))
  }

  async prepareFinalSeekSceneTextures(): Promise<void> {
    const { seek } = this
    if (!seek?.needsFinalUpload || this.scenes.size === 0) return
    const textures = await seek.preload([...this.scenes.values()])
    if (this.seek !== seek) return
    await this.layer.prepareTextures(textures)
    seek.needsFinalUpload = false
  }

  completeSeekSceneTransaction(): void {
    this.discardPendingSeekScenes()
  }

  discardPendingSeekScenes(): void {
    this.seek?.close()
    this.seek = undefined
  }

  private get layer() {
    return this.application.getRenderLayer(QEVRenderLayers.Scene)
  }

  private get directedScene(): StageSnapshot['scene'] {
    return this.application.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot().scene
  }

  /** A load waits for the operations of the game it replaces, so those must not wait on for a download. */
  private get runSignal(): AbortSignal {
    return this.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
  }

  private seekFor(options: SceneMutationOptions | undefined): SeekSceneTransaction | undefined {
    return options?.deferMaterialization ? this.seek : undefined
  }

  private async mutate(options: SceneMutationOptions | undefined, mutation: SceneMutation): Promise<void> {
    if (!options?.isSubstitute) mutation.note(this.storyScenes)
    const seek = this.seekFor(options)
    if (seek?.preparation && !seek.isImmediate) {
      await seek.preparation
      // The replay that asked was given up meanwhile.
      if (this.seek !== seek) return
    }
    if (seek && !seek.isImmediate) {
      seek.pending ??= new PendingSeekScenes(this.scenes)
      return seek.pending.take(mutation)
    }
    if (seek) seek.needsFinalUpload = true
    const endArrival = mutation.scene ? this.beginArrival() : () => {}
    await this.chain.enqueue(async () => {
      try {
        await mutation.perform(seek, endArrival)
      } finally {
        endArrival()
      }
      if (seek?.isImmediate && this.seek === seek) this.syncDirectorTo(this.scenes)
    })
  }

  private beginArrival(): () => void {
    const arrival = createDeferred()
    this.arrivals.add(arrival)
    return () => {
      this.arrivals.delete(arrival)
      arrival.resolve()
    }
  }

  /** Returns whether it has a picture. `directed` is what the director had heard of when the scene was asked for. */
  private async showScene(
    scene: StandingScene,
    options: SceneAddOptions,
    directed = this.directedScene,
  ): Promise<boolean> {
    const leftIds = await this.controller.addScene(scene, options)
    if (!leftIds) {
      if (directed.id === scene.sceneId) this.withdrawFromDirector(directed)
      return false
    }
    for (const sceneId of leftIds) this.scenes.delete(sceneId)
    this.scenes.set(scene.sceneId, scene)
    return true
  }

  /**
   * The director hears of a scene before its pictures load. If it has heard of a later one since, that stands, even one
   * of the same id. Every announcement makes a new list of layers. What it shows in place of a scene without a picture
   * was not announced, and stands only while it is on stage.
   */
  private withdrawFromDirector({ layers }: StageSnapshot['scene']): void {
    const heard = this.directedScene.layers
    if (heard !== layers && heard !== this.substituteLayers) return
    this.syncDirectorTo(this.scenes)
    this.substituteLayers = this.directedScene.layers
  }

  private async removeScene(sceneId: string, animated: boolean): Promise<void> {
    await this.controller.destroyScene(sceneId, animated)
    this.scenes.delete(sceneId)
  }

  /** Removes the standing scene of the same id once its successor is loaded. Returns whether to go ahead. */
  private async makeRoomInSeek(seek: SeekSceneTransaction, scene: StandingScene): Promise<boolean> {
    if (!this.scenes.has(scene.sceneId)) return true
    await seek.preload([scene])
    if (this.seek !== seek || !seek.isImmediate || seek.hasNoPictureOf(scene)) return false
    await this.removeScene(scene.sceneId, false)
    return true
  }

  private async materialize(seek: SeekSceneTransaction, pending: PendingSeekScenes): Promise<void> {
    const isStale = () => seek.pending !== pending
    for (const sceneId of [...this.scenes.keys()]) {
      if (isStale()) return
      if (!pending.keeps(sceneId)) await this.removeScene(sceneId, false)
    }
    for (const scene of pending.desired.values()) {
      if (isStale()) return
      if (this.scenes.has(scene.sceneId)) continue
      await this.showScene({ ...scene, animated: false }, { removeExistingScenes: false, deferDirectorRender: true })
    }
    if (isStale()) return
    this.syncDirectorTo(pending.desired)
    seek.needsFinalUpload ||= pending.hasChanges
    seek.pending = undefined
  }

  private syncDirectorTo(scenes: SceneRegistry): void {
    const scene = lastSceneOf(scenes)
    this.application
      .getSubSystem(QEVEngineSubSystem.StageDirector)
      .replaceSceneForSeek(scene?.sceneId, scene ? stageLayersOf(scene) : [], scene?.mouse_parallax)
  }
}
