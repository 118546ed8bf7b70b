import type { Mover } from '../base/mover'
import type { CameraEasing } from './easing'
import type { SubSystem } from './engine'
import type { StageAnimationPlayData } from './stage-clip'

export const CAMERA_TARGETS = ['scene', 'characters'] as const
export type CameraTarget = (typeof CAMERA_TARGETS)[number]

/** The global camera: framing, depth of field, scope, one group of fields per lens effect, and the shake. */
export interface CameraState {
  /** Design pixels, like every offset of the camera. */
  offsetX: number
  offsetY: number
  zoom: number
  /** The layer distance that stays sharp. */
  focalDistance?: number
  blurStrength: number
  /** The stage layers that the camera moves and its lens effects cover. */
  targets: readonly CameraTarget[]
  /** Whether the lens over the UI layer is active. */
  uiEffects: boolean
  distortionStrength: number
  vignetteIntensity: number
  vignetteSize: number
  blurAmount: number
  colorToneMode: 'none' | 'grayscale' | 'sepia'
  colorToneIntensity: number
  colorExposure: number
  colorBrightness: number
  colorContrast: number
  colorSaturation: number
  colorTemperature: number
  oldFilmIntensity: number
  shockIntensity: number
  godrayIntensity: number
  godrayAngle: number
  godrayGain: number
  godrayLacunarity: number
  godraySpeed: number
  godrayParallel: boolean | 'spotlight'
  godrayCenterX: number
  godrayCenterY: number
  godrayConeAngle: number
  godrayConeSoftness: number
  godrayDistance: number
  lutPreset?: string
  lutIntensity: number
  bloomIntensity: number
  chromaticAberration: number
  pixelateSize: number
  glitchIntensity: number
  crtIntensity: number
  sharpenStrength: number
  radialBlurStrength: number
  radialBlurCenterX: number
  radialBlurCenterY: number
  motionBlurStrength: number
  motionBlurAngle: number
  zoomBlurStrength: number
  zoomBlurCenterX: number
  zoomBlurCenterY: number
  lightLeakIntensity: number
  lightLeakAngle: number
  lensFlareIntensity: number
  lensFlareCenterX: number
  lensFlareCenterY: number
  filmGrainIntensity: number
  filmGrainSize: number
  heatHazeIntensity: number
  heatHazeSpeed: number
  heatHazeScale: number
  waterRippleIntensity: number
  waterRippleFrequency: number
  waterRippleSpeed: number
  waterRippleCenterX: number
  waterRippleCenterY: number
  mirrorShatterIntensity: number
  mirrorShatterCenterX: number
  mirrorShatterCenterY: number
  mirrorShatterSpread: number
  mirrorShatterDepth: number
  mirrorShatterZ: number
  mirrorShatterRotateX: number
  mirrorShatterRotateY: number
  mirrorShatterRotateZ: number
  mirrorShatterGravity: number
  mirrorShatterThickness: number
  mirrorShatterFade: number
  mirrorShatterCrackDuration: number
  mirrorShatterBurstDuration: number
  mirrorShatterCrackStagger: number
  mirrorShatterSeed: number
  fogIntensity: number
  fogSpeed: number
  fogScale: number
  vhsIntensity: number
  vhsJitter: number
  vhsNoise: number
  halftoneIntensity: number
  halftoneScale: number
  halftoneAngle: number
  ditherIntensity: number
  ditherLevels: number
  outlineIntensity: number
  outlineThickness: number
  speedLinesIntensity: number
  speedLinesMode: 'radial' | 'directional'
  speedLinesDensity: number
  speedLinesAngle: number
  speedLinesSpeed: number
  speedLinesFlicker: number
  speedLinesIrregularity: number
  speedLinesLength: number
  speedLinesThickness: number
  speedLinesThicknessVariation: number
  speedLinesTone: number
  speedLinesFocus: number
  speedLinesCenterX: number
  speedLinesCenterY: number
  speedLinesRegionMode: 'full' | 'custom'
  speedLinesRegionShape: 'rectangle' | 'ellipse'
  speedLinesRegionX: number
  speedLinesRegionY: number
  speedLinesRegionWidth: number
  speedLinesRegionHeight: number
  speedLinesRegionFeather: number
  inkSplashIntensity: number
  inkSplashVariant: 'cluster' | 'burst' | 'slash'
  inkSplashScale: number
  inkSplashRotation: number
  inkSplashTone: number
  inkSplashCenterX: number
  inkSplashCenterY: number
  smokeOverlayIntensity: number
  smokeOverlayVariant: 'left' | 'right' | 'full'
  smokeOverlayStyle: 'warm' | 'soft' | 'dark'
  smokeOverlayTone: number
  smokeOverlayScale: number
  smokeOverlaySpeed: number
  eyelidOpenness: number
  eyelidWidth: number
  eyelidCurvature: number
  eyelidSoftness: number
  eyelidCenterX: number
  eyelidCenterY: number
  /** Written by a running shake and by resets, never by patches. */
  shakeOffsetX: number
  shakeOffsetY: number
}

export type CameraField = keyof CameraState
type CameraShakeField = 'shakeOffsetX' | 'shakeOffsetY'
type CameraNumberField = {
  [Field in CameraField]-?: CameraState[Field] extends number | undefined ? Field : never
}[CameraField]

/** The fields that a camera motion or a clip's camera track may animate. */
export type CameraTweenField = Exclude<CameraNumberField, CameraShakeField>

/** Fields without a value are left as they are. */
export type CameraPatch = Partial<CameraState>

/** Whoever writes the camera. By default a new author, to whom all that moves the same values leaves them. */
export interface CameraAuthor {
  mover?: Mover
}

export interface CameraResetOptions {
  duration?: number
  /** A camera easing name; anything else is linear. */
  easing?: string
  /** Whoever starts the motion, and may have to finish it without touching those of others. */
  owner?: object
}

export interface CameraMotionOptions extends CameraResetOptions {
  /** The fields that glide; the others take their new values at once. Absent: all glide. */
  tweenFields?: readonly string[]
}

export type ShakeFalloff = 'linear' | 'expo'
export type ShakeAxis = 'x' | 'y' | 'both'

export interface CameraShakeOptions {
  /** Design pixels. */
  amplitude: number
  /** Cycles per second. */
  frequency: number
  duration: number
  /** From 0 to 1, like `frequencyRandomness`. */
  amplitudeRandomness?: number
  frequencyRandomness?: number
  falloff?: ShakeFalloff
  axis?: ShakeAxis
  targets?: readonly CameraTarget[]
}

export interface OPCameraData extends Omit<CameraPatch, CameraShakeField>, CameraMotionOptions {
  /** Default true. */
  waitForComplete?: boolean
}

export interface OPShakeCameraData extends CameraShakeOptions {
  /** Default true. */
  waitForComplete?: boolean
}

/** The camera that character focus drives. */
export interface PortraitCameraState {
  offsetX: number
  offsetY: number
  zoom: number
  targets: readonly CameraTarget[]
  depthBlurStrength?: number
  focalDistance?: number
  depthBlurBackground?: boolean
}

export type PortraitCameraPatch = Partial<PortraitCameraState>

/** A camera placed in depth. Lateral values are design units; a character at the default distance stands at depth 1. */
export interface RealCameraPose {
  /** A sideways move shifts near planes more than far ones; a pan shifts all alike. */
  x: number
  y: number
  panX: number
  panY: number
  /** Dolly, forward of the rest position. */
  z: number
  zoom: number
  /** The depth that is sharp. */
  focus?: number
  /** Strength of the depth of field; 0 is none. */
  aperture: number
}

export interface RealCameraState extends Omit<RealCameraPose, 'panX' | 'panY'> {
  /** While false, every reader ignores the record. */
  active: boolean
  /** It has been switched off, and is gliding back to rest. */
  isReturning?: true
  panX?: number
  panY?: number
  /** Factor from a scene layer's distance to its depth. */
  backgroundDepth: number
  /** Depth of the farthest cast member; scene layers stay behind it. */
  stageDepth?: number
}

/** A real camera resolved for drawing, in stage pixels. */
export interface RealCameraView {
  centerX: number
  centerY: number
  cameraX: number
  cameraY: number
  panX: number
  panY: number
  z: number
  zoom: number
}

export interface RealCameraShot {
  subjectId?: string
  /** Wanted height of the subject, in screen heights. */
  size: number
  /** Offset of the subject in screen widths, away from the centre on its own side. */
  framing: number
  /** Offset of the eye line in screen heights; positive is down. */
  headroom: number
  /** Share of the magnification done by dollying rather than zooming. */
  approach: number
  /** Absent: the subject. */
  focusId?: string
  aperture: number
  /** "screen": `framing` counts to the right, wherever the subject stands. */
  framingMode?: 'screen'
}

/** A character as it stands with the camera at rest, in stage pixels. */
export interface RealCameraSubject {
  centerX: number
  top: number
  bottom: number
  depth: number
}

/** A scene layer that covers the whole stage at rest; the camera keeps its edges out of view. */
export interface RealCameraCoverLayer {
  left: number
  top: number
  right: number
  bottom: number
  depth: number
}

type RealCameraMotionMode = 'cut' | 'smooth' | 'follow'

export interface RealCameraMotion {
  mode: RealCameraMotionMode
  /** Seconds, unlike every other duration of the engine. */
  duration: number
  easing: CameraEasing
  arc: number
  /** Degrees. */
  roll: number
}

export interface RealCameraConfig {
  enabled: boolean
  backgroundDepth: number
  stageDepth?: number
  motion: RealCameraMotion
}

export interface RealCameraConfigInput extends Partial<Omit<RealCameraConfig, 'motion'>> {
  motion?: Partial<RealCameraMotion>
}

export interface RealCameraShotRequest {
  source: 'auto' | 'manual'
  shot?: Partial<RealCameraShot>
  keep?: boolean
  motion?: Partial<RealCameraMotion>
  /** Manual shots only: how many automatic shots this one outlasts. */
  holdAutoShots?: number
}

/** Its parts apply in this order. */
export interface OPRealCameraData {
  configure?: RealCameraConfigInput & {
    /** Camera distance by character id. */
    depths?: Readonly<Record<string, number>>
  }
  release?: { motion?: Partial<RealCameraMotion> }
  shot?: RealCameraShotRequest
}

export interface RealCameraControllerApi {
  configure(config: RealCameraConfigInput, immediate?: boolean): void
  shot(request: RealCameraShotRequest, immediate?: boolean): void
  /** Drops the manual shot and returns to the automatic one. */
  release(motion?: Partial<RealCameraMotion>, immediate?: boolean): void
  reset(): void
  setStageDepth(depth: number | undefined): void
  /**
   * To be called before a character leaves the stage or the camera. Returns true if it is the one being framed;
   * the camera then stays on the shot, and needs `measureHeldSubject` while the character still stands.
   */
  holdFraming(id: string): boolean
  measureHeldSubject(): void
  /** The subject of the shot being held, while that character is away. */
  getAbsentSubjectId(): string | undefined
  /** Starts a new move from this pose towards the current target. */
  continueFrom(pose: RealCameraPose): void
  /** Restarts the frame loop after rendering was paused. */
  resume(): void
  getState(): { config: RealCameraConfig; pose: RealCameraPose; manual: boolean; target?: RealCameraShot }
  /** Where the shot would put the camera now; moves nothing. */
  previewShot(shot: Partial<RealCameraShot> | undefined): RealCameraState | undefined
}

/** The slow sway of a hand-held camera. */
export interface StageBreathConfig {
  enabled: boolean
  /** Percent of the stage width, like `jitter`. */
  amplitude: number
  speed: number
  /** Degrees. */
  rotation: number
  /** Share of the sway removed while a character speaks. */
  speakingSteady: number
  /** Share of the sway that the scene gets; characters get all of it. */
  backgroundParallax: number
  randomness: number
  jitter: number
  jitterSpeed: number
}

export interface StageBreathData {
  config?: Partial<StageBreathConfig>
  speaking?: boolean
}

export interface StageBreathApi {
  configure(config: Partial<StageBreathConfig>, immediate?: boolean): void
  setSpeaking(speaking: boolean, immediate?: boolean): void
  reset(): void
  resume(): void
  getState(): { config: StageBreathConfig; speaking: boolean; intensity: number }
}

export type DialogueCameraCommand =
  | { kind: 'camera'; data: OPCameraData }
  | { kind: 'shake'; data: OPShakeCameraData }
  | { kind: 'stageAnimation'; data: StageAnimationPlayData }
  | { kind: 'realCamera'; data: OPRealCameraData }

export interface DialogueCameraCue {
  /** Holds the reveal of the text until every command is done. */
  wait: boolean
  commands: DialogueCameraCommand[]
}

/** By the key of the inline camera tag; only own keys count. */
export type DialogueCameraCues = Readonly<Record<string, DialogueCameraCue>>

export interface PanCameraMoveOptions {
  duration?: number
  properties: Partial<Record<'x' | 'y' | 'scaleX' | 'scaleY' | 'alpha' | 'rotation', number>>
  /** Layer distance by layer sprite id, at the start and at the end of the move. */
  startDistanceMap?: ReadonlyMap<string, number>
  endDistanceMap?: ReadonlyMap<string, number>
  waitForComplete?: boolean
}

export interface PanCameraSystemApi extends SubSystem {
  /** Starts every layer's move and waits for none. */
  moveScene(layerIds: readonly string[], options: PanCameraMoveOptions, sceneId?: string): Promise<void>
  moveSceneElement(layerId: string, options: PanCameraMoveOptions, sceneId?: string): Promise<void>
}
