/*
 * Defines the flat props of a portrait style rule block, their defaults, and the groups of keys
 * that presets and performance sections work with. Small field interfaces are combined with
 * prefixes into one large type, and the table of defaults must supply a value for each of its
 * keys. The key groups are then filtered out of that table by name when the module loads, so the
 * table has to come before them, and a prop's name decides which section it belongs to.
 */
import { keysOf } from '@engine/base/records'
import type { RealCameraMotion } from '@engine/types/camera'
import type {
  PerformanceCameraMode,
  PerformanceProps,
  PortraitPresetSection,
  PortraitStyleNarrationState,
  PortraitStyleState,
} from '@engine/types/performance'
import type { PortraitVisualStyle } from '@engine/types/speaking-rule'
import { PORTRAIT_MOTION_SEMANTICS_VERSION } from '../portrait/motion'
import { readStrictNumber } from '../read'

/**
 * A union of prefixes gives the fields once per prefix: `'entryMotion' | 'exitMotion'` with
 * `Duration` yields `entryMotionDuration` and `exitMotionDuration`.
 */
type Prefixed<Prefix extends string, Fields> = { [Key in keyof Fields & string as `${Prefix}${Key}`]: Fields[Key] }

/**
 * Used twice, for entry and exit, so one field added here needs two defaults and adds two keys to
 * the motion section. Durations are in milliseconds.
 */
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

/**
 * Serves two prefixes with different fates: the `transition` keys belong to the speaking section,
 * the `placementTransition` keys to no section, so no preset section carries them.
 */
interface TransitionFields {
  Enabled: boolean
  Duration: number
  Easing: string
  Blocking: boolean
}

/**
 * Shares the `focusMotion` prefix with the breath and real camera fields. A name that begins with
 * `Breath` would therefore move out of the camera section, and one that begins with `Real` could
 * collide with a real camera field.
 */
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
  /**
   * Separate from `Enabled`, which switches the whole focus motion; this one is only for the
   * easing between two states.
   */
  TransitionEnabled: boolean
  Duration: number
  Easing: string
  Blocking: boolean
  FollowMode: 'tween' | 'follow'
  DepthBlur: number
  BackgroundBlur: boolean
  CameraMode: 'spatial' | 'real'
}

/**
 * `Duration` is in milliseconds as elsewhere in the block, but the finished rule holds seconds:
 * 800 becomes 0.8. Values outside the limits are accepted here and corrected when the rule is
 * read, so a size of 0 becomes 0.1.
 */
interface RealCameraFields {
  Size: number
  Framing: number
  Headroom: number
  Approach: number
  Aperture: number
  Narration: 'full' | 'keep'
  Motion: RealCameraMotion['mode']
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

/**
 * `Enabled` and `Duration` take effect only when the mode is `custom`; under `inherit` the rule
 * gets no crossfade setting.
 */
interface CrossfadeFields {
  Mode: 'inherit' | 'custom'
  Enabled: boolean
  Duration: number
}

/**
 * `keep` leaves the section as it is, `set` applies the project's values, `custom` the block's own
 * and `off` switches it off.
 */
export type PerformanceSectionChoice = 'keep' | 'set' | 'custom' | 'off'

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
  /**
   * 0 in the defaults, so a block that doesn't state a version isn't read as a new one; newly made
   * blocks get the current version.
   */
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
  /**
   * The camera has no `set` or `custom`: its choice is the mode itself, or `off`.
   */
  stateCamera: PerformanceCameraMode | 'keep'
  /** "keep", "none" or the id of a camera staging. */
  stateStaging: string
  /** JSON text: slot id to character id. */
  stateStagingCast: string
}

export type PortraitStyleRuleKey = keyof PortraitStyleRuleProps

/**
 * These lists are used while reading as well as for types: a value that isn't in its list is
 * replaced by the default or left out.
 */
export const PORTRAIT_STYLE_STATE_VALUES = ['speaking', 'listening', 'inactive'] as const
/**
 * Narration has no speaker, so `speaking` isn't offered; `keep` takes its place.
 */
export const PORTRAIT_STYLE_NARRATION_STATE_VALUES = ['listening', 'inactive', 'keep'] as const
/**
 * The type below derives from this list, so a new suffix adds a prop for each of the three states,
 * and the table of defaults doesn't compile until it has all three.
 */
const PORTRAIT_STYLE_FIELD_SUFFIX_VALUES = ['Scale', 'Brightness', 'Saturation', 'Contrast', 'Blur', 'Alpha'] as const
type PortraitStyleFieldSuffix = (typeof PORTRAIT_STYLE_FIELD_SUFFIX_VALUES)[number]
export const PORTRAIT_FOCUS_MOTION_NARRATION_CAMERA_VALUES = ['center', 'keep'] as const
export const PORTRAIT_FOCUS_MOTION_CENTER_MODE_VALUES = ['position', 'anchor'] as const
export const PORTRAIT_FOCUS_MOTION_ENTRY_MODE_VALUES = ['direct', 'afterEnter'] as const
export const PORTRAIT_REAL_CAMERA_MOTION_VALUES = ['cut', 'smooth', 'follow'] as const
export const PORTRAIT_REAL_CAMERA_NARRATION_VALUES = ['full', 'keep'] as const
/**
 * A section added here must also get its entry in `SECTION_KEYS`, which the record type there
 * enforces.
 */
export const PORTRAIT_PRESET_SECTIONS = ['camera', 'speaking', 'motion', 'breath', 'crossfade'] as const

export const DEFAULT_PORTRAIT_CROSSFADE_MS = 100

/** The one table of defaults: sections, presets and the rule in force before any block all derive from it. */
export const PORTRAIT_STYLE_RULE_DEFAULT_PROPS: Readonly<PortraitStyleRuleProps> = Object.freeze({
  enabled: true,
  portraitMotionSemanticsVersion: 0,

  entryMotionEnabled: true,
  entryMotionPreset: 'classic',
  entryMotionDuration: 300,
  entryMotionIntensity: 1,
  entryMotionDirection: 'auto',
  entryMotionTiming: 'preset',
  entryMotionFadeEnabled: true,
  entryMotionDistanceMode: 'offset',
  entryMotionEdgeSoftness: -1,
  entryMotionGrainSize: -1,
  entryMotionWait: false,

  exitMotionEnabled: true,
  exitMotionPreset: 'classic',
  exitMotionDuration: 300,
  exitMotionIntensity: 1,
  exitMotionDirection: 'auto',
  exitMotionTiming: 'preset',
  exitMotionFadeEnabled: true,
  exitMotionDistanceMode: 'offset',
  exitMotionEdgeSoftness: -1,
  exitMotionGrainSize: -1,
  exitMotionWait: true,

  placementTransitionEnabled: true,
  placementTransitionDuration: 350,
  placementTransitionEasing: 'outCubic',
  placementTransitionBlocking: false,

  speakingStateEnabled: true,
  othersState: 'inactive',
  narrationState: 'listening',
  transitionEnabled: true,
  transitionDuration: 180,
  transitionEasing: 'outQuad',
  transitionBlocking: false,

  focusMotionEnabled: false,
  focusMotionStrength: 0.16,
  focusMotionDistance: 0.75,
  focusMotionDefocusDistance: 1,
  focusMotionCameraZoom: 1,
  focusMotionNarrationCameraZoom: 1,
  focusMotionScale: 1.02,
  focusMotionNarrationCamera: 'keep',
  focusMotionBackgroundMode: 'fixed',
  focusMotionCharacterZoomMode: 'fixed',
  focusMotionCenterMode: 'position',
  focusMotionCenterPositionId: '',
  focusMotionEntryMode: 'direct',
  focusMotionWaitPreviousExit: false,
  focusMotionTransitionEnabled: true,
  focusMotionDuration: 180,
  focusMotionEasing: 'outQuad',
  focusMotionBlocking: false,
  focusMotionFollowMode: 'tween',
  focusMotionDepthBlur: 0,
  focusMotionBackgroundBlur: false,

  focusMotionBreathEnabled: false,
  focusMotionBreathAmplitude: 1,
  focusMotionBreathSpeed: 1,
  focusMotionBreathRotation: 0.3,
  focusMotionBreathSpeakingSteady: 0.5,
  focusMotionBreathRandomness: 0,
  focusMotionBreathJitter: 0,
  focusMotionBreathJitterSpeed: 1,

  focusMotionCameraMode: 'spatial',
  focusMotionRealSize: 1.6,
  focusMotionRealFraming: 0.12,
  focusMotionRealHeadroom: 0,
  focusMotionRealApproach: 0.5,
  focusMotionRealAperture: 0,
  focusMotionRealNarration: 'full',
  focusMotionRealMotion: 'smooth',
  focusMotionRealDuration: 800,
  focusMotionRealArc: 0.1,
  focusMotionRealRoll: 1,
  focusMotionRealBackgroundDepth: 3,
  focusMotionRealAutoFollow: true,

  speakingScale: 1.04,
  speakingBrightness: 1.08,
  speakingSaturation: 1,
  speakingContrast: 1,
  speakingBlur: 0,
  speakingAlpha: 1,
  listeningScale: 1,
  listeningBrightness: 0.88,
  listeningSaturation: 0.82,
  listeningContrast: 1,
  listeningBlur: 0,
  listeningAlpha: 1,
  inactiveScale: 1,
  inactiveBrightness: 0.8,
  inactiveSaturation: 0.42,
  inactiveContrast: 1,
  inactiveBlur: 0,
  inactiveAlpha: 1,

  expressionTransitionMode: 'inherit',
  expressionTransitionEnabled: true,
  expressionTransitionDuration: DEFAULT_PORTRAIT_CROSSFADE_MS,
  avatarTransitionMode: 'inherit',
  avatarTransitionEnabled: true,
  avatarTransitionDuration: DEFAULT_PORTRAIT_CROSSFADE_MS,

  performanceStateVersion: 0,
  performancePresetRefs: '',
  stateMotion: 'keep',
  stateSpeaking: 'keep',
  stateBreath: 'keep',
  stateCrossfade: 'keep',
  stateCamera: 'keep',
  stateStaging: 'keep',
  stateStagingCast: '',
})

/**
 * What a newly made block starts from.
 * @public For an editor of chapters.
 */
export const PORTRAIT_STYLE_RULE_NEW_PROPS: Readonly<PortraitStyleRuleProps> = Object.freeze({
  ...PORTRAIT_STYLE_RULE_DEFAULT_PROPS,
  portraitMotionSemanticsVersion: PORTRAIT_MOTION_SEMANTICS_VERSION,
  entryMotionTiming: 'linear',
  exitMotionTiming: 'linear',
})

/**
 * Runs only over keys in the table of defaults, which is why optional props have no place there.
 * The patterns must not have the `g` flag: `test` would then remember its position between keys
 * and skip some.
 */
function keysMatching(pattern: RegExp): readonly PortraitStyleRuleKey[] {
  return keysOf(PORTRAIT_STYLE_RULE_DEFAULT_PROPS).filter((key) => pattern.test(key))
}

/**
 * Takes in the breath keys too: 42 in all, of which 34 belong to the camera section and 8 to
 * breath.
 */
export const PORTRAIT_FOCUS_MOTION_PROP_KEYS = keysMatching(/^focusMotion/)
/**
 * The lookahead leaves out `focusMotionBreathAmplitude` and its like, so that applying a camera
 * scheme can't change the breathing. The real camera's keys stay in.
 */
export const CAMERA_SCHEME_PROP_KEYS = keysMatching(/^focusMotion(?!Breath)/)
/**
 * The anchor matters: `transitionDuration` belongs here, but `placementTransitionDuration` and
 * `expressionTransitionDuration` don't. `speakingStateEnabled` comes in through the `speaking`
 * prefix, next to the six speaking style fields.
 */
export const PORTRAIT_SPEAKING_STATE_PROP_KEYS = keysMatching(
  /^(speaking|listening|inactive|others|narration|transition)/,
)

/**
 * No key is in two sections, and code that merges sections relies on that. Some keys are in none,
 * such as `enabled`, the version numbers and the block's own `state` choices.
 */
const SECTION_KEYS: Record<PortraitPresetSection, readonly PortraitStyleRuleKey[]> = {
  camera: CAMERA_SCHEME_PROP_KEYS,
  speaking: PORTRAIT_SPEAKING_STATE_PROP_KEYS,
  motion: keysMatching(/^(entry|exit)Motion/),
  breath: keysMatching(/^focusMotionBreath/),
  crossfade: keysMatching(/^(expression|avatar)Transition/),
}

export function portraitPresetKeys(section: PortraitPresetSection): readonly PortraitStyleRuleKey[] {
  // Hands out the shared list itself and not a copy, so callers must not change it.
  return SECTION_KEYS[section]
}

/** Those of the given props that have a value. */
export function pickSetProps(
  props: Readonly<PerformanceProps> | undefined,
  keys: readonly PortraitStyleRuleKey[],
): PerformanceProps {
  // Only null and undefined count as having no value. `false` and 0 are kept, since switching
  // something off or setting it to zero is a choice like any other.
  return Object.fromEntries(
    keys.map((key) => [key, props?.[key]]).filter(([, value]) => value !== undefined && value !== null),
  )
}

function portraitStyleDefault(state: string, suffix: PortraitStyleFieldSuffix): number {
  // The wider type allows a key put together at run time, such as `listening` and `Brightness` for
  // 0.88. The compiler no longer checks such a key, which is why the value is read as a number
  // with 1 to fall back on.
  const defaults: PerformanceProps = PORTRAIT_STYLE_RULE_DEFAULT_PROPS
  return readStrictNumber(defaults[state + suffix], 1)
}

/** @public For an editor that shows what an empty field stands for. */
export function portraitVisualStyleDefaults(state: PortraitStyleState): PortraitVisualStyle {
  // Taken from the table on each call, so an editor shows the same numbers that the rule reader
  // uses for empty fields: `inactive` gives brightness 0.8 and saturation 0.42.
  return {
    scale: portraitStyleDefault(state, 'Scale'),
    brightness: portraitStyleDefault(state, 'Brightness'),
    saturation: portraitStyleDefault(state, 'Saturation'),
    contrast: portraitStyleDefault(state, 'Contrast'),
    blur: portraitStyleDefault(state, 'Blur'),
    alpha: portraitStyleDefault(state, 'Alpha'),
  }
}
