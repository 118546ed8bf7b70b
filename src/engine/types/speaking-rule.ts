import type { RealCameraMotion, StageBreathConfig } from './camera'
import type { CharacterStyle, CharacterTransition } from './character'
import type {
  CameraStagingShot,
  PerformanceProps,
  PortraitPerformancePreset,
  PortraitStyleNarrationState,
  PortraitStyleState,
} from './performance'
import type { PortraitMotion } from './portrait-motion'

export type RuleTransition = Required<CharacterTransition>
export type PortraitVisualStyle = Required<Omit<CharacterStyle, 'tint'>>

export interface PortraitCrossfadeSetting {
  enabled: boolean
  durationMs: number
}

export interface PortraitCrossfades {
  /** Of the portrait on stage. */
  expressionTransition?: PortraitCrossfadeSetting
  /** Of the speaker portrait in the dialogue box. */
  avatarTransition?: PortraitCrossfadeSetting
}

export interface RealCameraRule {
  autoFollow: boolean
  narration: 'full' | 'keep'
  shot: CameraStagingShot
  motion: Omit<RealCameraMotion, 'easing'>
  backgroundDepth: number
}

export interface FocusMotionRule {
  enabled: boolean
  centerStrength: number
  focusDistance: number
  defocusDistance?: number
  cameraZoom?: number
  narrationCameraZoom?: number
  narrationCamera: 'center' | 'keep'
  /** Absent: only the characters move. */
  cameraTargets?: 'sceneAndCharacters'
  cameraCenterMode: 'position' | 'anchor'
  cameraCenterPosition?: string
  cameraZoomAffectsScale: boolean
  entryMode: 'direct' | 'afterEnter'
  /** The former speaker steps back before the new one steps forward. */
  waitPreviousExit: boolean
  transition: RuleTransition
  followMode: 'follow' | 'tween'
  depthBlur: number
  backgroundBlur: boolean
  breath: Omit<StageBreathConfig, 'backgroundParallax'>
  cameraMode: 'spatial' | 'real'
  real: RealCameraRule
}

/** How a character looks while it, another or nobody speaks. */
export interface SpeakingStyles {
  othersState: PortraitStyleState
  narrationState: PortraitStyleNarrationState
  transition: RuleTransition
  styles: Record<PortraitStyleState, PortraitVisualStyle>
}

/** How the stage responds to dialogue. */
export interface PortraitSpeakingRule extends SpeakingStyles, PortraitCrossfades {
  enabled: boolean
  speakingStateEnabled: boolean
  portraitMotionSemanticsVersion: number
  entryMotion: PortraitMotion
  exitMotion: PortraitMotion
  focusMotion: FocusMotionRule
}

/** The project's rule in the form of a block's props. */
export type ProjectRuleProps = PerformanceProps & { performancePresets?: PortraitPerformancePreset[] }
