import type { Container } from 'pixi.js'
import type { Mover } from '../base/mover'
import type { PerformanceAnimationClock } from '../base/performance-clock'
import type {
  CameraAuthor,
  CameraField,
  CameraMotionOptions,
  CameraPatch,
  CameraResetOptions,
  CameraShakeOptions,
  CameraState,
  CameraTarget,
  PortraitCameraPatch,
  PortraitCameraState,
  RealCameraCoverLayer,
  RealCameraState,
  RealCameraSubject,
  RealCameraView,
} from './camera'
import type { VideoCameraTransform } from './effects'
import type { SubSystem } from './engine'
import type { LensEffectEntry } from './lens'
import type { SceneMouseParallax } from './scene'
import type { StageSeekParticipant } from './seek'

/** What the stage shows through its cameras. Never edited: a change replaces the parts it touches and shares the rest. */
export interface StageSnapshot {
  readonly scene: StageSceneState
  /** Only the camera-bound ones, the last written last. */
  readonly characters: readonly StageCharacter[]
  readonly camera: CameraState
  readonly portraitCamera: PortraitCameraState
  readonly realCamera: RealCameraState
  /** One more with every published change. */
  readonly generation: number
}

export interface StageSceneState {
  id?: string
  layers: readonly StageLayer[]
  /** Layers of replaced scenes whose sprites may still be on screen. */
  leavingLayers: readonly StageLayer[]
  mouseParallax?: SceneMouseParallax
}

export interface StageTransform {
  x: number
  y: number
  scaleX: number
  scaleY: number
  alpha: number
}

export interface StageLayer {
  id: string
  assetPath: string
  /** Above 0; 1 is the plane of the characters, larger is farther. */
  distance: number
  transform: StageTransform
  offsetXPercent?: number
  offsetYPercent?: number
  /** On leaving layers only. */
  ownerSceneId?: string
}

export interface StageLayerInput {
  id: string
  assetPath: string
  distance: number
  offset?: string
}

export interface StageCharacterFocus {
  centerStrength: number
  focusDistance?: number
  focusScale: number
  cameraZoomAffectsScale?: true
}

export interface CharacterFocusInput {
  characterIds: readonly string[]
  centerStrength?: number
  focusDistance?: number
  focusScale?: number
  cameraZoomAffectsScale?: boolean
}

interface StageScreenTransform {
  position?: string
  scale?: number
}

export interface StageCharacter {
  id: string
  assetPath: string
  expression: string
  cameraBound: true
  cameraDistance: number
  screenTransform?: StageScreenTransform
  focus?: StageCharacterFocus
}

export type StageCharacterPicture = Pick<StageCharacter, 'assetPath' | 'expression'>

export interface StageCharacterInput {
  id: string
  assetPath: string
  expression?: string
  cameraBound?: boolean
  cameraDistance?: number | string
  screenTransform?: StageScreenTransform
  /** A change leaves the entry at its place in the list. */
  keepsPlace?: boolean
}

/** Where a sprite stands and how large it is with no camera at all. */
export interface LayerBase {
  baseX: number
  baseY: number
  baseScaleX: number
  baseScaleY: number
}

/** Its scale leaves out the character's style scale, which the projection multiplies back in. */
export type CharacterBase = LayerBase

export interface SnapshotBusApi {
  get(): StageSnapshot
  subscribe(listener: (snapshot: StageSnapshot) => void): () => void
}

export interface StageCharacterWriter {
  getCharacterFocus(id: string): StageCharacterFocus | undefined
  /** What the character was last shown with, camera-bound or not. */
  getCharacterPicture(id: string): StageCharacterPicture | undefined
  /** A character that is not camera-bound leaves the snapshot. */
  showCharacter(input: StageCharacterInput): void
  /** Lists the character last, as a change would: in front of those at its distance. */
  bringToFront(id: string): void
  /** Unlike `showCharacter`, leaves the entry at its place in the list. */
  setCharacterDistance(id: string, distance: number): void
  /** An empty id or "all" hides everybody. */
  hideCharacter(id?: string): void
  setCharacterFocus(input: CharacterFocusInput): void
  /** For the end of a seek: unlike `setCharacterFocus`, it tells the default focus from none. */
  restoreCharacterFocus(id: string, focus: StageCharacterFocus | undefined): void
}

export interface StageCameraWriter {
  getCamera(): CameraState
  /** The camera as the running motions will leave it, which is also where a load has it. */
  getArrivingCamera(): CameraState
  /** The running motions that were started with this `owner` jump to their end. */
  finishMotionsOf(owner: object): void
  /** Motions and shake stop where they are. */
  cancelAnimations(): void
}

/** What the stage render does. The director offers the same, and passes it on. */
export interface StageProjection extends StageSeekParticipant {
  /** Stores a base without projecting, like `preRegisterCharacterBase`. */
  preRegisterLayerBase(
    sceneId: string | undefined,
    layerId: string,
    baseX: number,
    baseY: number,
    baseScaleX: number,
    baseScaleY: number,
  ): void
  setLayerBase(sceneId: string | undefined, layerId: string, patch: Partial<LayerBase>): void
  getLayerBase(sceneId: string | undefined, layerId: string): LayerBase | undefined
  preRegisterCharacterBase(id: string, base: Partial<CharacterBase>): void
  setCharacterBase(id: string, patch: Partial<CharacterBase>): void
  getCharacterBase(id: string): CharacterBase | undefined
  getCharacterDisplayBounds(id: string): { x: number; y: number; width: number; height: number } | undefined
  ensureVisibleCharactersCameraBound(): void
  /** Binds each listed character that is on screen, at its depth. */
  bindCharactersForRealCamera(depths: Readonly<Record<string, number>>): void
  getRealCameraSubject(id: string): RealCameraSubject | undefined
  getRealCameraCoverLayers(backgroundDepth: number, stageDepth?: number): RealCameraCoverLayer[]
  /** Any number of base writes, then one projection. */
  batch(write: () => void): void
  /** Called after every projection, and so after a new snapshot as after a base write. */
  onProjected(listener: () => void): () => void
}

export type LensContainerResolver = () => Container | undefined
export type LensObjectResolver = () => readonly Container[]

export interface StageDirectorApi extends SubSystem, StageProjection {
  readonly bus: SnapshotBusApi
  readonly stageCharacter: StageCharacterWriter
  readonly camera: StageCameraWriter

  attachRender(render: StageRenderApi): void
  attachLensEffects(lensEffects: LensEffectsApi): void
  attachPerformanceClock(clock: PerformanceAnimationClock): void
  getSnapshot(): StageSnapshot
  onChange(listener: (snapshot: StageSnapshot) => void): () => void
  onRenderNow(listener: () => void): () => void
  reset(): void

  applyScene(sceneId: string | undefined, layers: readonly StageLayerInput[], mouseParallax?: SceneMouseParallax): void
  /** Like `applyScene`, but nothing is left leaving. */
  replaceSceneForSeek(
    sceneId: string | undefined,
    layers: readonly StageLayerInput[],
    mouseParallax?: SceneMouseParallax,
  ): void
  finalizeLeave(layerIds: readonly string[]): void

  setCharacterFocus(input: CharacterFocusInput): void
  setCharacterFocusBatch(inputs: readonly CharacterFocusInput[]): void
  /** Focus and portrait camera change in one publication. */
  commitCharacterFocusAndPortraitCamera(inputs: readonly CharacterFocusInput[], patch: PortraitCameraPatch): void
  applyPortraitCamera(patch: PortraitCameraPatch): void
  resetPortraitCamera(): void

  /** Resolves when the motion ends, is cancelled or is settled; so do `resetCamera` and `shakeCamera`. */
  applyCamera(patch: CameraPatch, options?: CameraMotionOptions & CameraAuthor): Promise<void>
  resetCamera(options?: CameraResetOptions & CameraAuthor): Promise<void>
  shakeCamera(options: CameraShakeOptions & CameraAuthor): Promise<void>
  finishCameraShake(): void
  /** Applies the patch at once and leaves the listed fields without a value. */
  restoreCameraPatch(patch: CameraPatch, clearFields?: readonly CameraField[], mover?: Mover): void

  setRealCamera(state: RealCameraState): void
  resetRealCamera(): void
  getRealCamera(): RealCameraState

  /** Lens effects bound to single objects; they never enter the snapshot. */
  applyScopedCameraPatch: LensEffectsApi['applyScopedPatch']
  getScopedCameraState(scopeId: string): CameraState | undefined
  clearScopedCameraEffects(scopeId?: string): void
}

export interface CharacterDepthSlot {
  displayObject: Container
  parent: Container
  distance: number
}

/** The scene camera as particle effects follow it. */
export interface ParticleCameraFrame {
  centerX: number
  centerY: number
  /** Of a layer at distance 1, mouse parallax included. */
  offsetX: number
  offsetY: number
  zoom: number
  /** Only while the real camera is active. */
  real?: {
    view: RealCameraView
    backgroundDepth: number
    backgroundFloor: number
    pointerX: number
    pointerY: number
    mouseScale: number
  }
  /** Back to front. */
  characters?: readonly CharacterDepthSlot[]
}

/** Projects every snapshot onto the scene layer and character sprites. */
export interface StageRenderApi extends SubSystem, StageProjection {
  attachVideoCameraSink(sink: (transform: VideoCameraTransform) => void): void
  getParticleCameraFrame(): ParticleCameraFrame
}

export interface LensEffectsApi extends SubSystem {
  /** Effects take their places in the chain of filters in the order of registration. */
  registerEffect(entry: LensEffectEntry): void
  registerTarget(target: CameraTarget, containers: readonly LensContainerResolver[]): void
  registerObjectTarget(target: CameraTarget, objects: LensObjectResolver): void
  /** Fetches and compiles ahead of time the effects that these values would turn on. Nothing shows. */
  prepare(values: CameraPatch): void
  /** Resolves when the code and files of the effects now on have arrived or failed; undefined if none was ever used. */
  whenLoaded(): Promise<void> | undefined
  /** To be called when stage objects came or went. */
  refreshObjectTargets(): void
  beginSeekPresentationBatch(): void
  completeSeekPresentationBatch(): void
  applyScopedPatch(
    scopeId: string,
    domain: CameraTarget,
    resolver: LensContainerResolver,
    patch: CameraPatch,
    objectResolver?: LensObjectResolver,
  ): void
  /** The default camera for a scope that does not exist. */
  getScopedState(scopeId: string): CameraState
  /** Without an id, clears every scope. */
  clearScopedEffects(scopeId?: string): void
}

/** Draws chromatic aberration, grain and VHS over the UI while the camera's `uiEffects` is on. */
export interface UILensApi extends SubSystem {
  attachTarget(element: HTMLElement | undefined): void
  setSize(width: number, height: number): void
}
