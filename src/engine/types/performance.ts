import type { RealCameraMotion } from './camera'

export type PortraitStyleState = 'speaking' | 'listening' | 'inactive'
export type PortraitStyleNarrationState = 'listening' | 'inactive' | 'keep'

export type PerformanceCameraMode = 'off' | 'spatial' | 'real'

/** Some fields of a style rule as authored: their values are checked only when a rule is built from them. */
export type PerformanceProps = Record<string, unknown>

export type PortraitPresetSection = 'camera' | 'speaking' | 'motion' | 'breath' | 'crossfade'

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
  motion?: RealCameraMotion['mode']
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
