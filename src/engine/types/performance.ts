export type PortraitStyleState = 'speaking' | 'listening' | 'inactive'
export type PortraitStyleNarrationState = 'listening' | 'inactive' | 'keep'
export type PortraitStyleFieldSuffix = 'Scale' | 'Brightness' | 'Saturation' | 'Contrast' | 'Blur' | 'Alpha'
type PortraitRealCameraMotion = 'cut' | 'smooth' | 'follow'

type Prefixed<Prefix extends string, Fields> = { [Key in keyof Fields & string as `${Prefix}${Key}`]: Fields[Key] }

interface MotionFields {
  Enabled: boolean
  Preset: string
  Duration: number
  Intensity: number
  Direction: string
  Timing: string
  FadeEnabled: boolean
  DistanceMode: string
  /** Negative takes the preset's default, as does a negative `GrainSize`. */
  EdgeSoftness: number
  GrainSize: number
  Wait: boolean
}

interface TransitionFields {
  Enabled: boolean
  Duration: number
  Easing: string
  Blocking: boolean
}

interface FocusFields {
  Enabled: boolean
  Strength: number
  Distance: number
  DefocusDistance: number
  CameraZoom: number
  NarrationCameraZoom: number
  Scale: number
  NarrationCamera: 'center' | 'keep'
  BackgroundMode: string
  CharacterZoomMode: string
  CenterMode: 'position' | 'anchor'
  CenterPositionId: string
  EntryMode: 'direct' | 'afterEnter'
  WaitPreviousExit: boolean
  TransitionEnabled: boolean
  Duration: number
  Easing: string
  Blocking: boolean
  FollowMode: 'tween' | 'follow'
  DepthBlur: number
  BackgroundBlur: boolean
  CameraMode: 'spatial' | 'real'
}

interface RealCameraFields {
  Size: number
  Framing: number
  Headroom: number
  Approach: number
  Aperture: number
  Narration: 'full' | 'keep'
  Motion: PortraitRealCameraMotion
  Duration: number
  Arc: number
  Roll: number
  BackgroundDepth: number
  AutoFollow: boolean
}

interface BreathFields {
  Enabled: boolean
  Amplitude: number
  Speed: number
  Rotation: number
  SpeakingSteady: number
  Randomness: number
  Jitter: number
  JitterSpeed: number
}

interface CrossfadeFields {
  Mode: 'inherit' | 'custom'
  Enabled: boolean
  Duration: number
}

export type PerformanceSectionChoice = 'keep' | 'set' | 'custom' | 'off'
export type PerformanceCameraMode = 'off' | 'spatial' | 'real'

/** The flat props of a portrait style rule block, such as `entryMotionPreset` or `listeningBrightness`. */
export interface PortraitStyleRuleProps
  extends Prefixed<'entryMotion' | 'exitMotion', MotionFields>,
    Prefixed<'placementTransition' | 'transition', TransitionFields>,
    Prefixed<'focusMotion', FocusFields>,
    Prefixed<'focusMotionBreath', BreathFields>,
    Prefixed<'focusMotionReal', RealCameraFields>,
    Prefixed<PortraitStyleState, Record<PortraitStyleFieldSuffix, number>>,
    Prefixed<'expressionTransition' | 'avatarTransition', CrossfadeFields> {
  enabled: boolean
  portraitMotionSemanticsVersion: number
  speakingStateEnabled: boolean
  othersState: PortraitStyleState
  narrationState: PortraitStyleNarrationState
  /** 0 installs a whole rule; from 1 on the block changes only the sections it names. */
  performanceStateVersion: number
  /** JSON text: section name to preset id. */
  performancePresetRefs: string
  stateMotion: PerformanceSectionChoice
  stateSpeaking: PerformanceSectionChoice
  stateBreath: PerformanceSectionChoice
  stateCrossfade: PerformanceSectionChoice
  stateCamera: PerformanceCameraMode | 'keep'
  /** "keep", "none" or the id of a camera staging. */
  stateStaging: string
  /** JSON text: slot id to character id. */
  stateStagingCast: string
}

/** Some fields of a style rule as authored: their values are checked only when a rule is built from them. */
export type PerformanceProps = Record<string, unknown>

export type PortraitPresetSection = 'camera' | 'speaking' | 'motion' | 'breath' | 'crossfade'
export type PerformanceStateSection = Exclude<PortraitPresetSection, 'camera'>

export interface PortraitPerformancePreset {
  id: string
  name: string
  section: PortraitPresetSection
  props: PerformanceProps
}

export interface CharacterPositionPreset {
  id: string
  name: string
  /** The anchor point in percent of the stage. */
  left: number
  top: number
  scale?: number
}

export interface CharacterDistancePreset {
  /** An id that begins with "__" is internal and never the real camera's reference. */
  id: string
  name: string
  scale: number
  positions: CharacterPositionPreset[]
}

/** The project's layout, or a character's own, which replaces it whole. An empty list means the defaults. */
export interface CharacterLayoutSettings {
  positions?: CharacterPositionPreset[]
  distancePresets?: CharacterDistancePreset[]
  defaultDistanceId?: string
  defaultPositionId?: string
  defaultAnchor?: string
  graphics?: { size?: string; heightRatio?: number }
}

export interface CameraStagingShot {
  size: number
  framing: number
  headroom: number
  approach: number
  aperture: number
}

export interface CameraStagingSlot {
  id: string
  name: string
  left: number
  top: number
  /** Distance from the camera; 1 is the reference distance. */
  depth: number
  shot?: CameraStagingShot
}

export interface CameraStagingCamera {
  autoFollow?: boolean
  narration?: 'full' | 'keep'
  motion?: PortraitRealCameraMotion
  /** Milliseconds. */
  duration?: number
  arc?: number
  roll?: number
  backgroundDepth?: number
}

export interface CameraStaging {
  id: string
  name: string
  slots: CameraStagingSlot[]
  shot?: CameraStagingShot
  camera?: CameraStagingCamera
}

/** Slot id to character id. */
export type StagingCast = Record<string, string>

export interface StagingSelection {
  id: string
  cast: StagingCast
}

export type PerformanceMotionSource = 'project' | 'block' | 'off'

export interface PerformanceStatePatch {
  props: PerformanceProps
  motion?: PerformanceMotionSource
  crossfade?: boolean
  camera?: PerformanceCameraMode
  /** Null clears the staging. */
  staging?: StagingSelection | null
}

export interface PerformanceStateSnapshot {
  props: PerformanceProps
  motion?: PerformanceMotionSource
  crossfade?: boolean
  cameraMode: PerformanceCameraMode
  staging?: StagingSelection
}

/** The portrait performance state that a compile carries from block to block. */
export interface PerformanceCarry extends PerformanceStateSnapshot {
  touched: boolean
  /** A fork of this carry changed state since the last check. */
  nestedDiverged: boolean
  parent?: PerformanceCarry
}
