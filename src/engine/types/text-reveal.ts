export const ParseMode = {
  /** Display markup: formatting tags become elements, control tags stay for the reveal program. */
  HTML: 'HTML',
  /** Plain text. */
  Erase: 'Erase',
} as const
export type ParseMode = (typeof ParseMode)[keyof typeof ParseMode]

export const DIALOGUE_REVEAL_EFFECTS = [
  'smooth-rise',
  'classic',
  'instant',
  'smooth-drop',
  'slide-left',
  'slide-right',
  'pop',
  'flip',
  'swing',
  'blur',
] as const
export type DialogueRevealEffect = (typeof DIALOGUE_REVEAL_EFFECTS)[number]
export const DEFAULT_DIALOGUE_REVEAL_EFFECT: DialogueRevealEffect = 'smooth-rise'

/** Where a hidden glyph starts from; each effect reads the members it needs. */
export interface DialogueRevealParameters {
  distance_px: number
  scale_percent: number
  rotation_degrees: number
  blur_px: number
}

export const DEFAULT_DIALOGUE_REVEAL_PARAMETERS: Readonly<DialogueRevealParameters> = {
  distance_px: 8,
  scale_percent: 82,
  rotation_degrees: 70,
  blur_px: 4,
}

export const DIALOGUE_REVEAL_PARAMETER_RANGES = {
  distance_px: { min: 0, max: 48 },
  scale_percent: { min: 30, max: 100 },
  rotation_degrees: { min: 0, max: 180 },
  blur_px: { min: 0, max: 12 },
} as const satisfies Record<keyof DialogueRevealParameters, { min: number; max: number }>

export const DIALOGUE_TEXT_MOTION_STRENGTHS = ['subtle', 'normal', 'strong'] as const
export type DialogueTextMotionStrength = (typeof DIALOGUE_TEXT_MOTION_STRENGTHS)[number]

export const DIALOGUE_TEXT_MOTION_PLAYBACKS = ['once', 'loop'] as const
export type DialogueTextMotionPlayback = (typeof DIALOGUE_TEXT_MOTION_PLAYBACKS)[number]

/** The shaking of a whole line. */
export interface DialogueTextMotion {
  kind: 'shake'
  target: 'line'
  strength: DialogueTextMotionStrength
  playback: DialogueTextMotionPlayback
  iterations: number
}

/** "instant" shows a segment at once and reports no glyphs. */
export type TypewriterMode = 'normal' | 'instant'

/** What the typewriter needs of a line's inline cameras. */
export interface TypewriterCamera {
  trigger(key: string, immediate: boolean, signal: AbortSignal): Promise<void>
  finish(): Promise<void> | void
}

/** Applies an inline expression tag. The reveal waits for the promise. */
export type ExpressionChangeHandler = (expressionName: string, signal: AbortSignal) => Promise<void> | void
