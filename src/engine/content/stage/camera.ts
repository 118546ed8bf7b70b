/*
 * Holds the resting values of the cameras and sorts the main camera's fields into groups: all
 * fields, those that can be tweened, those that an object may animate and those of lens effects.
 * The groups are derived from the keys and value types of the resting camera when the module
 * loads, so each constant must stand below the ones it is built from. The functions answer from
 * these groups and keep no state of their own.
 */
import { deepFreeze, keysOf } from '@engine/base/records'
import type {
  CameraField,
  CameraPatch,
  CameraState,
  CameraTweenField,
  PortraitCameraState,
  RealCameraState,
} from '@engine/types/camera'
import type { StageAnimationObjectCameraProperty } from '@engine/types/stage-clip'
import { isOneOf } from '../read'

/** The camera at rest. The two fields without a value are spelled out, so that its keys are all of the fields. */
export const DEFAULT_CAMERA: Readonly<CameraState> = deepFreeze({
  offsetX: 0,
  offsetY: 0,
  zoom: 1,
  focalDistance: undefined,
  blurStrength: 0,
  targets: ['scene', 'characters'],
  uiEffects: false,
  distortionStrength: 0,
  vignetteIntensity: 0,
  vignetteSize: 0.7,
  blurAmount: 0,
  colorToneMode: 'none',
  colorToneIntensity: 0,
  colorExposure: 0,
  colorBrightness: 0,
  colorContrast: 0,
  colorSaturation: 1,
  colorTemperature: 0,
  oldFilmIntensity: 0,
  shockIntensity: 0,
  godrayIntensity: 0,
  godrayAngle: 30,
  godrayGain: 0.5,
  godrayLacunarity: 2.5,
  godraySpeed: 1,
  godrayParallel: true,
  godrayCenterX: 0.5,
  godrayCenterY: 0,
  godrayConeAngle: 55,
  godrayConeSoftness: 0.25,
  godrayDistance: 1,
  lutPreset: undefined,
  lutIntensity: 0,
  bloomIntensity: 0,
  chromaticAberration: 0,
  pixelateSize: 1,
  glitchIntensity: 0,
  crtIntensity: 0,
  sharpenStrength: 0,
  radialBlurStrength: 0,
  radialBlurCenterX: 0.5,
  radialBlurCenterY: 0.5,
  motionBlurStrength: 0,
  motionBlurAngle: 0,
  zoomBlurStrength: 0,
  zoomBlurCenterX: 0.5,
  zoomBlurCenterY: 0.5,
  lightLeakIntensity: 0,
  lightLeakAngle: -35,
  lensFlareIntensity: 0,
  lensFlareCenterX: 0.75,
  lensFlareCenterY: 0.25,
  filmGrainIntensity: 0,
  filmGrainSize: 1.5,
  heatHazeIntensity: 0,
  heatHazeSpeed: 1,
  heatHazeScale: 4,
  waterRippleIntensity: 0,
  waterRippleFrequency: 12,
  waterRippleSpeed: 1,
  waterRippleCenterX: 0.5,
  waterRippleCenterY: 0.5,
  mirrorShatterIntensity: 0,
  mirrorShatterCenterX: 0.5,
  mirrorShatterCenterY: 0.5,
  mirrorShatterSpread: 1,
  mirrorShatterDepth: 1,
  mirrorShatterZ: 0.25,
  mirrorShatterRotateX: 100,
  mirrorShatterRotateY: 140,
  mirrorShatterRotateZ: 35,
  mirrorShatterGravity: 0.35,
  mirrorShatterThickness: 0.6,
  mirrorShatterFade: 1,
  mirrorShatterCrackDuration: 0.24,
  mirrorShatterBurstDuration: 0.08,
  mirrorShatterCrackStagger: 0.55,
  mirrorShatterSeed: 0,
  fogIntensity: 0,
  fogSpeed: 0.2,
  fogScale: 3,
  vhsIntensity: 0,
  vhsJitter: 0.45,
  vhsNoise: 0.35,
  halftoneIntensity: 0,
  halftoneScale: 6,
  halftoneAngle: 45,
  ditherIntensity: 0,
  ditherLevels: 6,
  outlineIntensity: 0,
  outlineThickness: 1,
  speedLinesIntensity: 0,
  speedLinesMode: 'radial',
  speedLinesDensity: 0.55,
  speedLinesAngle: 0,
  speedLinesSpeed: 0,
  speedLinesFlicker: 12,
  speedLinesIrregularity: 0.82,
  speedLinesLength: 0.48,
  speedLinesThickness: 0.45,
  speedLinesThicknessVariation: 0.75,
  speedLinesTone: 1,
  speedLinesFocus: 0.18,
  speedLinesCenterX: 0.5,
  speedLinesCenterY: 0.5,
  speedLinesRegionMode: 'full',
  speedLinesRegionShape: 'rectangle',
  speedLinesRegionX: 0.5,
  speedLinesRegionY: 0.5,
  speedLinesRegionWidth: 1,
  speedLinesRegionHeight: 1,
  speedLinesRegionFeather: 0.05,
  inkSplashIntensity: 0,
  inkSplashVariant: 'cluster',
  inkSplashScale: 1,
  inkSplashRotation: 0,
  inkSplashTone: 0,
  inkSplashCenterX: 0.5,
  inkSplashCenterY: 0.5,
  smokeOverlayIntensity: 0,
  smokeOverlayVariant: 'full',
  smokeOverlayStyle: 'warm',
  smokeOverlayTone: 0.65,
  smokeOverlayScale: 1,
  smokeOverlaySpeed: 0.15,
  eyelidOpenness: 1,
  eyelidWidth: 1,
  eyelidCurvature: 0.55,
  eyelidSoftness: 0.015,
  eyelidCenterX: 0.5,
  eyelidCenterY: 0.5,
  shakeOffsetX: 0,
  shakeOffsetY: 0,
})

/**
 * Moves the characters alone, whereas the main camera at rest targets the scene as well. Being
 * frozen, it has to be copied before a field is changed.
 */
export const DEFAULT_PORTRAIT_CAMERA: Readonly<PortraitCameraState> = deepFreeze({
  offsetX: 0,
  offsetY: 0,
  zoom: 1,
  targets: ['characters'],
})

/**
 * Inactive at rest. `zoom` is 1 and not 0 because it is a factor.
 */
export const DEFAULT_REAL_CAMERA: Readonly<RealCameraState> = deepFreeze({
  active: false,
  x: 0,
  y: 0,
  z: 0,
  zoom: 1,
  aperture: 0,
  backgroundDepth: 3,
})

/** What a `Mover` has of the camera when it was the last to touch the lens effects of any single object. */
export const OBJECT_LENSES = 'object lenses'

/**
 * A field absent from the defaults would be absent from this list and from the groups built on it,
 * and so would be skipped when a patch is searched or tested for lens values.
 */
export const CAMERA_FIELDS: readonly CameraField[] = keysOf<CameraField>(DEFAULT_CAMERA)

/** Every number of the camera but the shake offsets, which only a shake writes. */
export const CAMERA_TWEEN_FIELDS: readonly CameraTweenField[] = CAMERA_FIELDS.filter(
  (field): field is CameraTweenField =>
    field === 'focalDistance' ||
    (typeof DEFAULT_CAMERA[field] === 'number' && field !== 'shakeOffsetX' && field !== 'shakeOffsetY'),
)

/**
 * Pan and zoom are excluded, which leaves 117 of the 120 tween fields. `focalDistance` and
 * `blurStrength` remain, although they count as framing further down.
 */
export const STAGE_ANIMATION_OBJECT_CAMERA_PROPERTIES: readonly StageAnimationObjectCameraProperty[] =
  CAMERA_TWEEN_FIELDS.filter((field) => field !== 'offsetX' && field !== 'offsetY' && field !== 'zoom')

/** Tween fields that take their new value at once: blending them would recut the shards on every frame. */
export const CAMERA_FIXED_PARAMETER_FIELDS = [
  'mirrorShatterSeed',
  'mirrorShatterCrackStagger',
  'mirrorShatterCrackDuration',
  'mirrorShatterBurstDuration',
  'mirrorShatterThickness',
] as const satisfies readonly CameraTweenField[]

/**
 * Sets of unknown elements let the guards below look up any value without a cast.
 */
const TWEEN_FIELDS: ReadonlySet<unknown> = new Set(CAMERA_TWEEN_FIELDS)
const OBJECT_CAMERA_PROPERTIES: ReadonlySet<unknown> = new Set(STAGE_ANIMATION_OBJECT_CAMERA_PROPERTIES)

/**
 * A member that is present but undefined counts as not set, and names that are no camera field are
 * ignored. The result follows the order of the defaults, not that of the patch.
 */
export function definedCameraFields(patch: CameraPatch): CameraField[] {
  return CAMERA_FIELDS.filter((field) => patch[field] !== undefined)
}

/**
 * True for `focalDistance`, which has no resting number, and false for the shake offsets, which
 * have one.
 */
export function isCameraTweenField(field: unknown): field is CameraTweenField {
  return TWEEN_FIELDS.has(field)
}

export function isObjectCameraProperty(property: unknown): property is StageAnimationObjectCameraProperty {
  return OBJECT_CAMERA_PROPERTIES.has(property)
}

/**
 * Says only that a field is not among the fixed ones. It is true for "lutPreset" or an unknown
 * name as well, so it does not replace `isCameraTweenField`.
 */
export function isCameraParameterAnimatable(field: string): boolean {
  return !isOneOf(field, CAMERA_FIXED_PARAMETER_FIELDS)
}

/**
 * Fields that place or focus the picture or say what it applies to. A new camera field counts as a
 * lens effect unless it is added here.
 */
const FRAMING_FIELDS: readonly CameraField[] = [
  'offsetX',
  'offsetY',
  'zoom',
  'focalDistance',
  'blurStrength',
  'targets',
  'uiEffects',
  'shakeOffsetX',
  'shakeOffsetY',
]
/**
 * What is left of the 133 fields after the nine above: 124, among them modes and variants as well
 * as numbers.
 */
const LENS_FIELDS = CAMERA_FIELDS.filter((field) => !FRAMING_FIELDS.includes(field))

/** Whether any value of a lens effect is set and away from rest. If not, no lens effect can be active. */
export function hasLensValues(camera: CameraPatch): boolean {
  // Compares by identity, which suffices because `targets`, the one array, is a framing field.
  // True does not prove that an effect is visible: a `vignetteSize` of 0.9 is away from 0.7 even
  // while `vignetteIntensity` is 0. For `lutPreset`, which rests at undefined, any set value
  // counts.
  return LENS_FIELDS.some((field) => camera[field] !== undefined && camera[field] !== DEFAULT_CAMERA[field])
}

/**
 * The type parameter ties both sides to the same field; with a plain union of fields the
 * assignment would not type-check. An undefined value is copied too and overwrites what `to` held.
 * `targets` is copied by reference, so both patches then share one array.
 */
export function copyCameraField<Field extends CameraField>(from: CameraPatch, to: CameraPatch, field: Field): void {
  to[field] = from[field]
}
