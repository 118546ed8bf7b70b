import { QEV_DEFAULT_CHARACTER_ID } from '@engine/types/character'
import { DEFAULT_PORTRAIT_MOTION_MS } from '../portrait/motion'
import { DEFAULT_FLOATING_TEXT_ANIMATION } from '../stage/floating-text'
import { DEFAULT_SCENE_TRANSITION_DURATION } from '../stage/scene-cue'

/** How long a line stays when its block gives no hold. */
export const PERFORMANCE_HOLD_FALLBACK_MIN_MS = 1500
export const PERFORMANCE_HOLD_FALLBACK_PER_CHAR_MS = 120
export const PERFORMANCE_HOLD_FALLBACK_READING_MARGIN_MS = 600

/** What a block takes when it gives no duration: on a segment's timeline, and where its converter reads them, in play. */
export const PERFORMANCE_DEFAULT_SCENE_TRANSITION_MS = DEFAULT_SCENE_TRANSITION_DURATION
export const PERFORMANCE_DEFAULT_CURTAIN_MS = 1000
export const PERFORMANCE_DEFAULT_RESET_CAMERA_MS = 500
export const PERFORMANCE_DEFAULT_PARTICLE_FADE_MS = 500
export const PERFORMANCE_DEFAULT_FLOATING_TEXT_MS = DEFAULT_FLOATING_TEXT_ANIMATION.duration
export const PERFORMANCE_DEFAULT_FLOATING_TEXT_IN_MS = DEFAULT_FLOATING_TEXT_ANIMATION.inDuration
export const PERFORMANCE_DEFAULT_FLOATING_TEXT_OUT_MS = DEFAULT_FLOATING_TEXT_ANIMATION.outDuration
export const PERFORMANCE_DESTROY_SCENE_DISPLAY_MS = 300
export const PERFORMANCE_LEGACY_PORTRAIT_MOTION_MS = DEFAULT_PORTRAIT_MOTION_MS

/** Whom a sprite animation block without a target animates. */
export const PERFORMANCE_ENGINE_DEFAULT_CHARACTER_ID = QEV_DEFAULT_CHARACTER_ID
