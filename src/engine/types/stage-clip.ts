import type { CameraState, CameraTarget, CameraTweenField, ShakeAxis, ShakeFalloff } from './camera'
import type { CameraEasing } from './easing'
import type { PortraitSources } from './portrait'
import type {
  SceneAnchor,
  SceneDisplayType,
  SceneLayerData,
  SceneLightingConfig,
  SceneTransitionMode,
  SceneTransitionOptions,
} from './scene'

export const STAGE_ANIMATION_SPRITE_PROPERTIES = [
  'x',
  'y',
  'scaleX',
  'scaleY',
  'alpha',
  'rotation',
  'width',
  'height',
] as const
export type StageAnimationSpriteProperty = (typeof STAGE_ANIMATION_SPRITE_PROPERTIES)[number]

/** A lens field animated for the track's objects alone. */
export type StageAnimationObjectCameraProperty = Exclude<CameraTweenField, 'offsetX' | 'offsetY' | 'zoom'>
export type StageAnimationProperty = StageAnimationSpriteProperty | CameraTweenField

/** The portrait fields let the player preload and show a character that a clip animates. */
export interface StageAnimationCharacterTarget extends Omit<PortraitSources, 'uri'> {
  kind: 'character'
  characterId: string
  expressionName?: string
  assetPath?: string
  flipX?: boolean
}

export type StageAnimationObjectTarget =
  | { kind: 'scene'; sceneId: string }
  | { kind: 'sceneLayer'; sceneId?: string; layerId: string }
  | StageAnimationCharacterTarget

/** An object that is drawn by one sprite. */
export type SpriteTarget = Exclude<StageAnimationObjectTarget, { kind: 'scene' }>

export type StageAnimationTarget = { kind: 'camera' } | StageAnimationObjectTarget

export interface StageAnimationSelection<Target = StageAnimationObjectTarget> {
  target: Target
  /** Only for two or more objects, all of the kind of `target`; the list then names them alone. */
  targets?: Target[]
}

/** Redirects a clip's camera work to stage layers or to chosen objects. */
export interface StageAnimationCameraTarget {
  targets: CameraTarget[]
  objectTargets?: StageAnimationObjectTarget[]
  /** The author has not chosen yet: the clip's camera work is left out. */
  selectionPending?: true
}

/** The camera's choices; its numbers, the angle of the speed lines apart, move only by tracks. */
export type StageAnimationObjectCameraPatch = Partial<
  Pick<
    CameraState,
    | 'colorToneMode'
    | 'speedLinesMode'
    | 'speedLinesRegionMode'
    | 'speedLinesRegionShape'
    | 'speedLinesAngle'
    | 'smokeOverlayVariant'
    | 'smokeOverlayStyle'
    | 'inkSplashVariant'
    | 'godrayParallel'
    | 'lutPreset'
  >
>

export interface StageAnimationCameraPatch extends StageAnimationObjectCameraPatch {
  targets?: CameraTarget[]
}

export interface StageAnimationKeyframe {
  id: string
  time: number
  /** Rotations are degrees. */
  value: number
  /** Shapes the stretch that ends at this keyframe. */
  easing: CameraEasing
}

export interface StageAnimationTrack extends StageAnimationSelection<StageAnimationTarget> {
  id: string
  name?: string
  property: StageAnimationProperty
  /** Values count from the object's camera-bound base: 0 for positions, 1 for scales. */
  valueMode?: 'cameraRelative'
  keyframes: StageAnimationKeyframe[]
  muted?: true
}

interface EventOf<Type extends string> {
  id: string
  type: Type
  time: number
  muted?: true
}

export interface StageAnimationShake {
  duration: number
  amplitude: number
  frequency: number
  amplitudeRandomness?: number
  frequencyRandomness?: number
  falloff: ShakeFalloff
  axis: ShakeAxis
}

export interface StageAnimationCameraShakeEvent extends EventOf<'cameraShake'>, StageAnimationShake {}

export interface StageAnimationObjectShakeEvent
  extends EventOf<'objectShake'>,
    StageAnimationSelection,
    StageAnimationShake {}

export interface StageAnimationCameraPatchEvent extends EventOf<'cameraPatch'> {
  patch: StageAnimationCameraPatch
}

export interface StageAnimationObjectCameraPatchEvent extends EventOf<'objectCameraPatch'>, StageAnimationSelection {
  patch: StageAnimationObjectCameraPatch
}

export interface StageAnimationParticleCue extends EventOf<'particleCue'> {
  duration: number
  stackOrder: number
  effectId: string
  preset: string
  textureUri: string
  optionsJson?: string
  fadeInDuration: number
  fadeOutDuration: number
  /** Filled by the chapter compiler from the preset and `optionsJson`. */
  options?: object
}

export interface StageAnimationAudioCue extends EventOf<'audioCue'> {
  duration: number
  stackOrder: number
  soundType: 'BGM' | 'SE' | 'VOCAL'
  uri: string
  soundId?: string
  volume: number
  loop: boolean
  fadeInDuration: number
  fadeOutDuration: number
}

export interface SceneCueLayer extends SceneLayerData {
  id: string
}

export interface StageAnimationSceneCue extends EventOf<'sceneCue'> {
  duration?: number
  sceneId: string
  sceneName?: string
  transitionMode: SceneTransitionMode
  transitionDuration: number
  transitionOptions?: SceneTransitionOptions
  resetCamera?: true
  /** Default "cover". */
  displayType?: SceneDisplayType
  /** Default "(center,center)". */
  position?: string
  anchor?: SceneAnchor
  size?: string
  /** Filled by the chapter compiler from the project's scene; a cue without layers cannot run. */
  layers?: SceneCueLayer[]
  lighting?: SceneLightingConfig
}

export type StageAnimationEvent =
  | StageAnimationCameraShakeEvent
  | StageAnimationCameraPatchEvent
  | StageAnimationObjectCameraPatchEvent
  | StageAnimationObjectShakeEvent
  | StageAnimationParticleCue
  | StageAnimationAudioCue
  | StageAnimationSceneCue

/** Keyframed tracks and timed events; times are milliseconds from its start. */
export interface StageAnimationClip {
  version: 1
  duration: number
  tracks: StageAnimationTrack[]
  /** In order of time. */
  events: StageAnimationEvent[]
  cameraTarget?: StageAnimationCameraTarget
}

export interface StageAnimationPlayData {
  id: string
  clip: StageAnimationClip
  /** Extra repetitions; infinity repeats for ever. */
  loop?: number
  playbackRate?: number
  /** Default true. */
  waitForComplete?: boolean
}
