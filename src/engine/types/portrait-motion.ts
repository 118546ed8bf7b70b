import type { OPAnimateEasingType } from './easing'

export type PortraitMotionPhase = 'enter' | 'exit'

export const PORTRAIT_MOTION_PRESETS = [
  'classic',
  'fade',
  'slide',
  'rise',
  'pop',
  'swoop',
  'drop',
  'zoom',
  'float',
  'wipe',
  'dissolve',
  'none',
] as const
export type PortraitMotionPreset = (typeof PORTRAIT_MOTION_PRESETS)[number]

export const PORTRAIT_MOTION_DIRECTIONS = ['auto', 'left', 'right', 'up', 'down'] as const
export type PortraitMotionDirection = (typeof PORTRAIT_MOTION_DIRECTIONS)[number]
export type ResolvedPortraitMotionDirection = Exclude<PortraitMotionDirection, 'auto'>

export const PORTRAIT_MOTION_TIMINGS = ['preset', 'smooth', 'snappy', 'bounce', 'linear'] as const
export type PortraitMotionTiming = (typeof PORTRAIT_MOTION_TIMINGS)[number]

export const PORTRAIT_MOTION_DISTANCE_MODES = ['offset', 'offscreen'] as const
export type PortraitMotionDistanceMode = (typeof PORTRAIT_MOTION_DISTANCE_MODES)[number]

/** How a portrait enters or leaves the stage. Absent fields take the preset's own choice. */
export interface PortraitMotion {
  version: 1
  preset: PortraitMotionPreset
  durationMs: number
  intensity: number
  direction: PortraitMotionDirection
  timing?: PortraitMotionTiming
  fadeEnabled?: boolean
  distanceMode?: PortraitMotionDistanceMode
  edgeSoftness?: number
  grainSize?: number
  waitForComplete: boolean
}

/** Where the sprite arrives on entering, and where it starts on leaving. */
export interface PortraitRestPose {
  x: number
  y: number
  scaleX: number
  scaleY: number
  alpha: number
}

/** The stage viewport and the sprite's displayed box, in sprite coordinates. Leaving the screen needs all but the origin. */
export interface PortraitMotionLayout {
  viewportWidth?: number
  viewportHeight?: number
  viewportX?: number
  viewportY?: number
  width?: number
  height?: number
  anchorX?: number
  anchorY?: number
}

export type PortraitRevealEffect =
  | { kind: 'wipe'; direction: ResolvedPortraitMotionDirection; edgeSoftness: number }
  | { kind: 'dissolve'; edgeSoftness: number; grainSize: number; seed: number }

/** How a character already on stage glides to a new place. */
export interface CharacterPlacementTransition {
  enabled: boolean
  durationMs: number
  easing: OPAnimateEasingType
  waitForComplete: boolean
}
