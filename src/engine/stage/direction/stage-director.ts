/*
 * Gathers the calls that change the stage and passes each to the part that does the work. Scene
 * layers, characters and camera write to one shared snapshot bus, whose listeners learn of the
 * change. Calls about the drawn picture go to the render and the lens effects instead, which are
 * attached after construction. Until then those calls do nothing or return an empty result, so the
 * director also works without anything that draws.
 */
import type { Rect } from '@engine/base/coordinates'
import { Listeners } from '@engine/base/listeners'
import { Mover } from '@engine/base/mover'
import type { PerformanceAnimationClock } from '@engine/base/performance-clock'
import { keysOf } from '@engine/base/records'
import { DEFAULT_PORTRAIT_CAMERA, DEFAULT_REAL_CAMERA, OBJECT_LENSES } from '@engine/content/stage/camera'
import { createEmptySnapshot } from '@engine/content/stage/snapshot'
import type {
  CameraAuthor,
  CameraField,
  CameraMotionOptions,
  CameraPatch,
  CameraResetOptions,
  CameraShakeOptions,
  CameraState,
  PortraitCameraPatch,
  PortraitCameraState,
  RealCameraCoverLayer,
  RealCameraState,
  RealCameraSubject,
} from '@engine/types/camera'
import type { SceneMouseParallax } from '@engine/types/scene'
import type {
  CharacterBase,
  CharacterFocusInput,
  LayerBase,
  LensEffectsApi,
  StageDirectorApi,
  StageLayerInput,
  StageProjection,
  StageSnapshot,
} from '@engine/types/stage'
import { CameraSubsystem } from './camera/camera-subsystem'
import { applyPatch } from './patch'
import { SceneLayerSubsystem } from './scene-layer-subsystem'
import { SnapshotBus } from './snapshot-bus'
import { StageCharacterSubsystem } from './stage-character-subsystem'

/** Owns the stage snapshot: the one door for all who change the stage, and the way to what draws it. */
export class StageDirector implements StageDirectorApi {
  /**
   * Must stay above the three subsystems: fields are initialised in order, and each of them takes
   * this bus in its constructor.
   */
  readonly bus = new SnapshotBus()
  readonly sceneLayer = new SceneLayerSubsystem(this.bus)
  readonly stageCharacter = new StageCharacterSubsystem(this.bus)
  readonly camera = new CameraSubsystem(this.bus)
  private readonly renderNowListeners = new Listeners('[StageDirector] renderNow listener error:')
  private render?: StageProjection
  private lensEffects?: LensEffectsApi

  initialize(): void {}

  /** The render and the lenses belong to the engine, which also cancels the camera's animations. */
  destroy(): void {}

  /**
   * Nothing is replayed to a render attached late: base values and listeners passed on earlier are
   * not kept here.
   */
  attachRender(render: StageProjection): void {
    this.render = render
  }

  attachLensEffects(lensEffects: LensEffectsApi): void {
    this.lensEffects = lensEffects
  }

  attachPerformanceClock(clock: PerformanceAnimationClock): void {
    this.camera.attachClock(clock)
  }

  getSnapshot(): StageSnapshot {
    return this.bus.get()
  }

  onChange(listener: (snapshot: StageSnapshot) => void): () => void {
    return this.bus.subscribe(listener)
  }

  reset(): void {
    // Animations stop before the snapshot is emptied, so that none of them writes a camera value
    // into the new one.
    this.camera.cancelAnimations()
    this.clearScopedCameraEffects()
    // A focus waiting for its character is held outside the snapshot. Left in place, it would be
    // applied to the next character shown with that id.
    this.stageCharacter.clearPendingFocus()
    this.bus.set(createEmptySnapshot())
  }

  applyScene(sceneId: string | undefined, layers: readonly StageLayerInput[], parallax?: SceneMouseParallax): void {
    this.sceneLayer.applyScene(sceneId, layers, parallax)
  }

  replaceSceneForSeek(...scene: Parameters<StageDirectorApi['replaceSceneForSeek']>): void {
    this.sceneLayer.replaceSceneForSeek(...scene)
  }

  finalizeLeave(layerIds: readonly string[]): void {
    this.sceneLayer.finalizeLeave(layerIds)
  }

  setCharacterFocus(input: CharacterFocusInput): void {
    this.stageCharacter.setCharacterFocus(input)
  }

  setCharacterFocusBatch(inputs: readonly CharacterFocusInput[]): void {
    this.stageCharacter.setCharacterFocusBatch(inputs)
  }

  /**
   * Both parts go out in one publication, so no listener sees the new focus with the old camera.
   * For this applyFocusInputs returns the character list and leaves the publishing to this method.
   */
  commitCharacterFocusAndPortraitCamera(inputs: readonly CharacterFocusInput[], patch: PortraitCameraPatch): void {
    this.bus.publish({
      characters: this.stageCharacter.applyFocusInputs(inputs),
      portraitCamera: applyPortraitCameraPatch(this.bus.get().portraitCamera, patch),
    })
  }

  applyPortraitCamera(patch: PortraitCameraPatch): void {
    this.bus.publish({ portraitCamera: applyPortraitCameraPatch(this.bus.get().portraitCamera, patch) })
  }

  resetPortraitCamera(): void {
    // Published as a copy, so the snapshot does not hold the shared default object itself.
    this.bus.publish({ portraitCamera: { ...DEFAULT_PORTRAIT_CAMERA } })
  }

  setRealCamera(state: RealCameraState): void {
    this.bus.publish({ realCamera: { ...state } })
  }

  resetRealCamera(): void {
    this.setRealCamera(DEFAULT_REAL_CAMERA)
  }

  getRealCamera(): RealCameraState {
    return this.bus.get().realCamera
  }

  /**
   * A duration that is missing, zero or negative applies the patch at once, and the returned
   * promise is already resolved. With a positive one the promise comes from the animation.
   */
  applyCamera(patch: CameraPatch, options: CameraMotionOptions & CameraAuthor = {}): Promise<void> {
    if ((options.duration ?? 0) > 0) return this.camera.applyAnimated(patch, options)
    this.camera.applyImmediate(patch, [], options.mover)
    return Promise.resolve()
  }

  restoreCameraPatch(patch: CameraPatch, clearFields?: readonly CameraField[], mover?: Mover): void {
    this.camera.applyImmediate(patch, clearFields, mover)
  }

  /**
   * The default creates a new Mover for each call. It is taken out of the options because the
   * steps below need it, and is put back for the animation.
   */
  resetCamera({ mover = new Mover(), ...options }: CameraResetOptions & CameraAuthor = {}): Promise<void> {
    // The mover has to take the camera before it is asked what it moves.
    mover.takeAll(this.camera)
    // Scoped effects are cleared only if this mover moves the object lenses, so a reset that does
    // not move them leaves the scopes alone.
    if (mover.moves(this.camera, OBJECT_LENSES)) this.clearScopedCameraEffects()
    return this.camera.resetToDefaultAnimated({ ...options, mover })
  }

  shakeCamera(options: CameraShakeOptions & CameraAuthor): Promise<void> {
    return this.camera.shake(options)
  }

  finishCameraShake(): void {
    this.camera.finishCurrentShake()
  }

  applyScopedCameraPatch(...scope: Parameters<LensEffectsApi['applyScopedPatch']>): void {
    this.lensEffects?.applyScopedPatch(...scope)
  }

  getScopedCameraState(scopeId: string): CameraState | undefined {
    return this.lensEffects?.getScopedState(scopeId)
  }

  /**
   * Without an id the call covers the scopes as a whole, which is how reset and resetCamera use
   * it.
   */
  clearScopedCameraEffects(scopeId?: string): void {
    this.lensEffects?.clearScopedEffects(scopeId)
  }

  /**
   * The render goes first, so listeners run after its renderNow has returned. They are notified
   * even when no render is attached.
   */
  renderNow(): void {
    this.render?.renderNow()
    this.renderNowListeners.notify()
  }

  onRenderNow(listener: () => void): () => void {
    return this.renderNowListeners.add(listener)
  }

  /**
   * Without a render the listener is not registered, not even for one attached later, and the
   * returned function does nothing. Attach the render before subscribing.
   */
  onProjected(listener: () => void): () => void {
    return this.render?.onProjected(listener) ?? (() => {})
  }

  /**
   * The write must run even when there is no render to group it, since it may change the snapshot
   * too.
   */
  batch(write: () => void): void {
    if (this.render) this.render.batch(write)
    else write()
  }

  /**
   * Needs a matching completeSeekPresentationBatch, which closes the batch on the render and the
   * lens effects in the same order.
   */
  beginSeekPresentationBatch(): void {
    this.render?.beginSeekPresentationBatch()
    this.lensEffects?.beginSeekPresentationBatch()
  }

  completeSeekPresentationBatch(): void {
    this.render?.completeSeekPresentationBatch()
    this.lensEffects?.completeSeekPresentationBatch()
  }

  /**
   * Base values of layers and characters go straight to the render and publish no snapshot. Before
   * a render is attached the setters are dropped and the getters return undefined.
   */
  preRegisterLayerBase(...base: Parameters<StageProjection['preRegisterLayerBase']>): void {
    this.render?.preRegisterLayerBase(...base)
  }

  setLayerBase(sceneId: string | undefined, layerId: string, patch: Partial<LayerBase>): void {
    this.render?.setLayerBase(sceneId, layerId, patch)
  }

  getLayerBase(sceneId: string | undefined, layerId: string): LayerBase | undefined {
    return this.render?.getLayerBase(sceneId, layerId)
  }

  preRegisterCharacterBase(id: string, base: Partial<CharacterBase>): void {
    this.render?.preRegisterCharacterBase(id, base)
  }

  setCharacterBase(id: string, patch: Partial<CharacterBase>): void {
    this.render?.setCharacterBase(id, patch)
  }

  getCharacterBase(id: string): CharacterBase | undefined {
    return this.render?.getCharacterBase(id)
  }

  getCharacterDisplayBounds(id: string): Rect | undefined {
    return this.render?.getCharacterDisplayBounds(id)
  }

  ensureVisibleCharactersCameraBound(): void {
    this.render?.ensureVisibleCharactersCameraBound()
  }

  bindCharactersForRealCamera(depths: Readonly<Record<string, number>>): void {
    this.render?.bindCharactersForRealCamera(depths)
  }

  getRealCameraSubject(id: string): RealCameraSubject | undefined {
    return this.render?.getRealCameraSubject(id)
  }

  /**
   * Without a render the answer is an empty list, so callers can loop over it without a check.
   */
  getRealCameraCoverLayers(backgroundDepth: number, stageDepth?: number): RealCameraCoverLayer[] {
    return this.render?.getRealCameraCoverLayers(backgroundDepth, stageDepth) ?? []
  }
}

/**
 * Only fields named in the patch are considered. With a zoom of 1 and an offsetX of 0, a patch of
 * zoom 2 and offsetX undefined gives zoom 2 and offsetX 0.
 */
function applyPortraitCameraPatch(camera: PortraitCameraState, patch: PortraitCameraPatch): PortraitCameraState {
  return applyPatch(camera, patch, keysOf(patch))
}
