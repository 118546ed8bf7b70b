/*
 * Turns loosely typed motion data into a complete PortraitMotion. Block props are first gathered
 * by prefix and converted from text, then take the same path as stored records through
 * normalizePortraitMotion, which applies the defaults and ranges. Preset defaults for an editor
 * also end there, so the three sources yield the same shape. The phase matters to normalisation in
 * one point: whether the story waits when the data does not say.
 */
import type { BlockProps } from '@engine/types/chapter'
import {
  PORTRAIT_MOTION_DIRECTIONS,
  PORTRAIT_MOTION_DISTANCE_MODES,
  PORTRAIT_MOTION_PRESETS,
  PORTRAIT_MOTION_TIMINGS,
  type PortraitMotion,
  type PortraitMotionDirection,
  type PortraitMotionDistanceMode,
  type PortraitMotionPhase,
  type PortraitMotionPreset,
  type PortraitMotionTiming,
} from '@engine/types/portrait-motion'
import { presentMembers } from '../members'
import { optionalBoolean, optionalNonNegative } from '../optional-fields'
import { isOneOf, readBoolean, readBooleanProp, readLooseNumber, readNumeric, readOneOf, readRecord } from '../read'

/** The version that new portrait style rules record. */
export const PORTRAIT_MOTION_SEMANTICS_VERSION = 2

export const DEFAULT_PORTRAIT_MOTION_MS = 300
/**
 * These limits are applied when a value is given; an absent one stays absent.
 */
const PORTRAIT_REVEAL_EDGE_SOFTNESS_RANGE = { min: 0, max: 0.25 } as const
export const DEFAULT_WIPE_EDGE_SOFTNESS = 0.04
export const DEFAULT_DISSOLVE_EDGE_SOFTNESS = 0.08
const PORTRAIT_DISSOLVE_GRAIN_SIZE_RANGE = { min: 2, max: 64 } as const
export const DEFAULT_DISSOLVE_GRAIN_SIZE = 12
export const PORTRAIT_DISSOLVE_SEED = 37.17

/** The milliseconds an author is offered on choosing a preset. A stored motion without a duration never gets these. */
const PORTRAIT_MOTION_PRESET_DEFAULTS: Readonly<Record<PortraitMotionPreset, Record<PortraitMotionPhase, number>>> = {
  classic: { enter: 300, exit: 300 },
  fade: { enter: 280, exit: 240 },
  slide: { enter: 360, exit: 300 },
  rise: { enter: 360, exit: 300 },
  pop: { enter: 420, exit: 320 },
  swoop: { enter: 420, exit: 340 },
  drop: { enter: 420, exit: 320 },
  zoom: { enter: 400, exit: 320 },
  float: { enter: 480, exit: 380 },
  wipe: { enter: 420, exit: 360 },
  dissolve: { enter: 520, exit: 440 },
  none: { enter: 0, exit: 0 },
}

/**
 * Accepts any value. Unknown names and unusable numbers fall back, and numbers out of range are
 * clamped: an intensity of '5' becomes 2 and a duration of -40 becomes 0. Normalising the result
 * again gives an equal motion.
 */
export function normalizePortraitMotion(value: unknown, phase: PortraitMotionPhase): PortraitMotion {
  const raw = readRecord(value)
  // Members left undefined are dropped here, so a reader can tell a setting that was never made
  // from one that equals the default.
  return presentMembers({
    version: 1,
    preset: readOneOf(raw.preset, PORTRAIT_MOTION_PRESETS, 'classic'),
    durationMs: readLooseNumber(raw.durationMs, DEFAULT_PORTRAIT_MOTION_MS, 0),
    intensity: readLooseNumber(raw.intensity, 1, 0.25, 2),
    direction: readOneOf(raw.direction, PORTRAIT_MOTION_DIRECTIONS, 'auto'),
    timing: readOneOf(raw.timing, PORTRAIT_MOTION_TIMINGS, undefined),
    fadeEnabled: optionalBoolean(raw.fadeEnabled),
    distanceMode: readOneOf(raw.distanceMode, PORTRAIT_MOTION_DISTANCE_MODES, undefined),
    edgeSoftness: readWhenGiven(raw.edgeSoftness, DEFAULT_WIPE_EDGE_SOFTNESS, PORTRAIT_REVEAL_EDGE_SOFTNESS_RANGE),
    grainSize: readWhenGiven(raw.grainSize, DEFAULT_DISSOLVE_GRAIN_SIZE, PORTRAIT_DISSOLVE_GRAIN_SIZE_RANGE),
    waitForComplete: readBoolean(raw.waitForComplete, phase === 'exit'),
  })
}

/**
 * Keeps "not given" apart from "given but unusable": undefined stays undefined, the text 'soft'
 * gives the fallback, and a grain size of 900 is cut to 64.
 */
function readWhenGiven(value: unknown, fallback: number, range: { min: number; max: number }): number | undefined {
  return value === undefined ? undefined : readLooseNumber(value, fallback, range.min, range.max)
}

export function defaultPortraitMotion(phase: PortraitMotionPhase): PortraitMotion {
  return normalizePortraitMotion(undefined, phase)
}

/** @public For an editor, when its user chooses a preset. */
export function defaultPortraitMotionForPreset(
  phase: PortraitMotionPhase,
  preset: PortraitMotionPreset,
): PortraitMotion {
  // The duration must be passed on explicitly, because normalisation knows a single default of 300
  // for every preset. A dissolve exit gets 440 this way.
  const durationMs = PORTRAIT_MOTION_PRESET_DEFAULTS[preset][phase]
  const fadeEnabled = defaultFadeEnabledForPreset(preset)
  return normalizePortraitMotion({ preset, durationMs, timing: 'preset', fadeEnabled, distanceMode: 'offset' }, phase)
}

/**
 * Wipe and dissolve show or hide the portrait by reveal progress, so they need no fade, and none
 * animates nothing.
 */
export function defaultFadeEnabledForPreset(preset: PortraitMotionPreset): boolean {
  return preset !== 'wipe' && preset !== 'dissolve' && preset !== 'none'
}

/** The motion of the props that begin with `prefix`. A block that names no preset inherits `fallback`. */
export function resolvePortraitMotionFromBlock(
  props: Readonly<BlockProps> | undefined,
  phase: PortraitMotionPhase,
  fallback?: PortraitMotion,
  prefix: 'motion' | 'entryMotion' | 'exitMotion' = 'motion',
): PortraitMotion | undefined {
  // The prefix 'entryMotion' with the suffix 'Wait' reads entryMotionWait, so one block can hold
  // separate entrance and exit settings.
  const prop = (suffix: string) => props?.[prefix + suffix]
  // Inheritance is all or nothing. Without a valid preset the other props of this prefix are
  // ignored and the fallback is returned as the same object, or undefined if there is none.
  if (!isPortraitMotionPreset(prop('Preset'))) return fallback
  // Props may hold text, so numbers and booleans are converted before normalisation: '1.5' becomes
  // 1.5. A negative softness is left out here and never reaches the clamp, which would have made
  // it 0.
  const motion = {
    preset: prop('Preset'),
    durationMs: readNumeric(prop('Duration')),
    intensity: readNumeric(prop('Intensity')),
    direction: prop('Direction'),
    timing: prop('Timing'),
    fadeEnabled: readBooleanProp(prop('FadeEnabled')),
    distanceMode: prop('DistanceMode'),
    edgeSoftness: optionalNonNegative(prop('EdgeSoftness')),
    grainSize: optionalNonNegative(prop('GrainSize')),
    waitForComplete: readBooleanProp(prop('Wait')),
  }
  return normalizePortraitMotion(motion, phase)
}

export function isPortraitMotionPreset(value: unknown): value is PortraitMotionPreset {
  return isOneOf(value, PORTRAIT_MOTION_PRESETS)
}

/** @public For an editor that checks a chosen value. */
export function isPortraitMotionDirection(value: unknown): value is PortraitMotionDirection {
  return isOneOf(value, PORTRAIT_MOTION_DIRECTIONS)
}

/** @public For an editor that checks a chosen value. */
export function isPortraitMotionTiming(value: unknown): value is PortraitMotionTiming {
  return isOneOf(value, PORTRAIT_MOTION_TIMINGS)
}

/** @public For an editor that checks a chosen value. */
export function isPortraitMotionDistanceMode(value: unknown): value is PortraitMotionDistanceMode {
  return isOneOf(value, PORTRAIT_MOTION_DISTANCE_MODES)
}
