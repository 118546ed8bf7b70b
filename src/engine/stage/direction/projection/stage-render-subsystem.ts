/*
 * Turns the director's snapshots into positions for scene layers and characters. A director
 * change, a pointer callback or a new base all lead to `renderNow`, which either projects at once
 * or, while a seek or write batch is open, only notes that a projection is due. A projection
 * builds one camera input, hands it to the scene and the characters, keeps it for the particle
 * camera, and then informs the video sink and the listeners. `initialize` starts the subscription
 * and the first projection; `destroy` ends it and empties the shared state.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import type { Rect } from '@engine/base/coordinates'
import { Listeners } from '@engine/base/listeners'
import { isFiniteNumber } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import { resolveStageMetrics } from '@engine/content/stage/design-scale'
import {
  type FollowCameraInput,
  IDENTITY_PARTICLE_CAMERA_FRAME,
  resolveParticleCameraFrame,
  resolveVideoCameraTransform,
} from '@engine/content/stage/follow-camera'
import type { RealCameraCoverLayer, RealCameraSubject } from '@engine/types/camera'
import type { VideoCameraTransform } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type {
  CharacterBase,
  LayerBase,
  ParticleCameraFrame,
  StageCharacter,
  StageDirectorApi,
  StageRenderApi,
  StageSnapshot,
} from '@engine/types/stage'
import { CharacterProjection } from './character-projection'
import { PointerParallax } from './pointer-parallax'
import { SceneProjection } from './scene-projection'
import { StageMeasures } from './stage-measures'

/** Projects the director's snapshots onto the sprites. Whoever wants to move a projected sprite writes its base. */
export class StageRenderSubsystem extends QEVEngineSystem implements StageRenderApi {
  private readonly director: StageDirectorApi
  private readonly scene: SceneProjection
  private readonly characters: CharacterProjection
  private readonly measures: StageMeasures
  private readonly pointer: PointerParallax
  private readonly projectedListeners = new Listeners('[StageRender] projection listener error:')
  private unsubscribe?: () => void
  private videoCameraSink?: (transform: VideoCameraTransform) => void
  /**
   * Input of the last projection, undefined until there has been one.
   */
  private projectedInput?: FollowCameraInput
  private particleFrame?: ParticleCameraFrame
  /** Counted apart from `writeBatchDepth`, because a seek completes its batch more often than it begins one. */
  private seekBatchDepth = 0
  private writeBatchDepth = 0
  /**
   * Set when a projection was asked for while a batch was open, so that closing the batch knows
   * whether to project.
   */
  private isProjectionDue = false

  constructor(engine: QEVEngine) {
    super(engine)
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    this.scene = new SceneProjection(engine)
    this.characters = new CharacterProjection(engine)
    this.measures = new StageMeasures(this.director.bus, this.scene, this.characters)
    this.pointer = new PointerParallax(engine, this.director.bus, () => this.renderNow())
  }

  override initialize(): void {
    // The `??=` keeps a second `initialize` from subscribing twice; `destroy` clears the field so
    // that a later one subscribes again.
    this.unsubscribe ??= this.director.onChange(() => this.renderNow())
    this.pointer.attach()
    this.renderNow()
  }

  override destroy(): void {
    this.unsubscribe?.()
    this.unsubscribe = undefined
    this.pointer.detach()
    this.scene.clear()
    this.characters.clear()
    this.measures.keepLocksOf([])
    // A seek cut short may never complete its batch, and a leftover depth would hold back every
    // projection after the next `initialize`. The write depth needs no reset, because `batch`
    // lowers it itself.
    this.seekBatchDepth = 0
  }

  renderNow(): void {
    this.isProjectionDue = this.seekBatchDepth > 0 || this.writeBatchDepth > 0
    if (!this.isProjectionDue) this.project(this.director.getSnapshot())
  }

  /**
   * Gathers the projections asked for during `write` into at most one. With two nested batches,
   * the inner one ends at depth 1, so its `renderNow` only marks the projection due again; the
   * outer one ends at 0 and projects. A `write` that throws still lowers the depth and projects
   * what is due.
   */
  batch(write: () => void): void {
    this.writeBatchDepth++
    try {
      write()
    } finally {
      this.writeBatchDepth--
      if (this.isProjectionDue) this.renderNow()
    }
  }

  onProjected(listener: () => void): () => void {
    return this.projectedListeners.add(listener)
  }

  beginSeekPresentationBatch(): void {
    this.seekBatchDepth++
  }

  completeSeekPresentationBatch(): void {
    // A surplus completion must not take the depth to -1: the next begin would then only bring it
    // back to 0 and hold nothing.
    if (this.seekBatchDepth === 0) return
    this.seekBatchDepth--
    this.renderNow()
  }

  /**
   * Writes the base without projecting, so sprites show it from the next projection on;
   * `setLayerBase` projects as well.
   */
  preRegisterLayerBase(
    sceneId: string | undefined,
    layerId: string,
    baseX: number,
    baseY: number,
    baseScaleX: number,
    baseScaleY: number,
  ): void {
    this.scene.writeBase(sceneId, layerId, { baseX, baseY, baseScaleX, baseScaleY })
  }

  setLayerBase(sceneId: string | undefined, layerId: string, patch: Partial<LayerBase>): void {
    this.scene.writeBase(sceneId, layerId, patch)
    this.renderNow()
  }

  getLayerBase(sceneId: string | undefined, layerId: string): LayerBase | undefined {
    return this.scene.getBase(sceneId, layerId)
  }

  preRegisterCharacterBase(id: string, base: Partial<CharacterBase>): void {
    this.characters.writeBase(id, base)
  }

  setCharacterBase(id: string, patch: Partial<CharacterBase>): void {
    this.characters.writeBase(id, patch)
    this.renderNow()
  }

  getCharacterBase(id: string): CharacterBase | undefined {
    return this.characters.getBase(id)
  }

  ensureVisibleCharactersCameraBound(): void {
    // A listed character keeps its own distance, so one that has a distance is skipped as
    // unchanged. One without a distance, or not listed at all, is bound at 1.
    this.bindCharacters((_, listed) => listed?.cameraDistance ?? 1)
  }

  bindCharactersForRealCamera(depths: Readonly<Record<string, number>>): void {
    // A character without a finite depth yields undefined and is left as it is.
    this.bindCharacters((id) => {
      const depth = ownValue(depths, id)
      return isFiniteNumber(depth) ? normalizeCameraDistance(depth) : undefined
    })
  }

  getCharacterDisplayBounds(id: string): Rect | undefined {
    return this.measures.displayBounds(id)
  }

  getRealCameraSubject(id: string): RealCameraSubject | undefined {
    return this.measures.subject(id)
  }

  getRealCameraCoverLayers(backgroundDepth: number, stageDepth?: number): RealCameraCoverLayer[] {
    return this.measures.coverLayers(resolveStageMetrics(this.application.getConfig()), backgroundDepth, stageDepth)
  }

  attachVideoCameraSink(sink: (transform: VideoCameraTransform) => void): void {
    // There is one sink: a later one replaces it, and it first hears of a transform at the next
    // projection.
    this.videoCameraSink = sink
  }

  /** Of the last projection. Built only when asked for: most scenes have no particles. */
  getParticleCameraFrame(): ParticleCameraFrame {
    if (!this.projectedInput) return IDENTITY_PARTICLE_CAMERA_FRAME
    // Kept until the next projection, so repeated calls in between return the same object.
    this.particleFrame ??= {
      ...resolveParticleCameraFrame(this.projectedInput),
      characters: this.characters.getDepthSlots(),
    }
    return this.particleFrame
  }

  private project({ scene, characters, camera, portraitCamera, realCamera }: StageSnapshot): void {
    // Must precede the input, which reads the pointer's position.
    this.pointer.syncScene(scene)
    const input: FollowCameraInput = {
      camera,
      portraitCamera,
      realCamera,
      characters,
      mouseParallax: scene.mouseParallax,
      pointerX: this.pointer.x,
      pointerY: this.pointer.y,
      ...resolveStageMetrics(this.application.getConfig()),
    }
    this.scene.project(scene, input)
    this.characters.project(input)
    this.measures.keepLocksOf(characters)
    this.projectedInput = input
    // Dropped before the listeners run, so that one asking for the particle frame gets it from
    // this projection.
    this.particleFrame = undefined
    this.videoCameraSink?.(resolveVideoCameraTransform(input))
    this.projectedListeners.notify()
  }

  /** Binds the characters on screen for which there is a distance. One bound anew has its base where it stands. */
  private bindCharacters(distanceOf: (id: string, listed?: StageCharacter) => number | undefined): void {
    // Director changes caused by the loop would otherwise each project; the batch leaves one
    // projection for the end.
    this.batch(() => {
      for (const sprite of this.characters.getSprites()) {
        const id = sprite.id.trim()
        // The snapshot is read anew for each sprite, since showing the previous character may have
        // changed it.
        const listed = this.director.getSnapshot().characters.find((character) => character.id === id)
        const cameraDistance = distanceOf(id, listed)
        if (!id || cameraDistance === undefined || cameraDistance === listed?.cameraDistance) continue
        if (!listed) this.characters.adopt(id, sprite)
        const { assetPath = '', expression = '' } = this.director.stageCharacter.getCharacterPicture(id) ?? {}
        this.director.stageCharacter.showCharacter({ id, assetPath, expression, cameraBound: true, cameraDistance })
      }
    })
  }
}
