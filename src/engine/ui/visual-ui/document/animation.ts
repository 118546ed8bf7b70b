/*
 * Reads enter and exit animations, for single elements and for whole pages, from data of unknown
 * shape. Nothing is thrown: a phase without a valid preset is dropped, while a faulty detail
 * inside a valid phase is left out, clamped or replaced by a default. Messages go into the
 * `warnings` array that the caller passes down through the calls. Elements and pages share the
 * reading of times but differ in presets, in default timing and in how much they report.
 */
import { clamp } from '@engine/base/numbers'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import { optionalBoolean, optionalNonNegative } from '@engine/content/optional-fields'
import { isOneOf, readNumeric, readOneOf } from '@engine/content/read'
import {
  VISUAL_UI_ELEMENT_EASINGS,
  VISUAL_UI_ENTER_PRESETS,
  VISUAL_UI_EXIT_PRESETS,
  VISUAL_UI_PAGE_EASINGS,
  type VisualUIAnimation,
  type VisualUIAnimationPhase,
  type VisualUIMotionTiming,
  type VisualUIPageTransition,
  type VisualUIPageTransitionPhase,
} from '@engine/types/visual-ui'
import { nonEmptyFields, optionalField, skipped } from './fields'

type Phase = 'enter' | 'exit'

export const DEFAULT_VISUAL_UI_ENTER_TIMING: Readonly<VisualUIMotionTiming> = { durationMs: 300, delayMs: 0 }
export const DEFAULT_VISUAL_UI_EXIT_TIMING: Readonly<VisualUIMotionTiming> = { durationMs: 200, delayMs: 0 }
const MIN_VISUAL_UI_ANIMATION_MS = 0

/**
 * Page phases have these upper bounds for the hidden look; values beyond them are clamped without
 * a warning.
 */
const MAX_HIDDEN_SCALE = 4
const MAX_HIDDEN_BLUR_PX = 100
const PHASE_WORDS = { enter: '进场', exit: '退场' } as const

/**
 * Gives whole milliseconds, never below 0 and with no upper bound. 12.6 becomes 13 and -20 becomes
 * 0, each with a warning because the result differs from what was read. When no number is read,
 * the fallback is returned as it is.
 */
function parseAnimationTime(value: unknown, fallback: number, label: string, warnings: string[]): number {
  const time = optionalField(value, readNumeric, `${label} 非有限数字,已回退为 ${fallback}`, warnings)
  if (time === undefined) return fallback
  const result = Math.max(MIN_VISUAL_UI_ANIMATION_MS, Math.round(time))
  if (result !== time) warnings.push(`${label} 已规整为 ${result}`)
  return result
}

/**
 * A missing animation is normal and passes silently, whereas a value that is present but no object
 * is reported.
 */
export function parseAnimation(value: unknown, label: string, warnings: string[]): VisualUIAnimation | undefined {
  if (value === undefined) return undefined
  if (!isRecord(value)) return skipped(warnings, `${label} 不是对象,已忽略`)
  return nonEmptyFields({
    enter: parseAnimationPhase(
      value,
      'enter',
      VISUAL_UI_ENTER_PRESETS,
      DEFAULT_VISUAL_UI_ENTER_TIMING,
      label,
      warnings,
    ),
    exit: parseAnimationPhase(value, 'exit', VISUAL_UI_EXIT_PRESETS, DEFAULT_VISUAL_UI_EXIT_TIMING, label, warnings),
  })
}

/**
 * `presets` supplies both the allowed values and the result's type, so enter and exit share this
 * code yet keep separate preset types.
 */
function parseAnimationPhase<Preset extends string>(
  animation: UnknownRecord,
  phase: Phase,
  presets: readonly Preset[],
  defaults: VisualUIMotionTiming,
  animationLabel: string,
  warnings: string[],
): VisualUIAnimationPhase<Preset> | undefined {
  const value = animation[phase]
  const label = `${animationLabel}.${phase}`
  if (value === undefined) return undefined
  if (!isRecord(value)) return skipped(warnings, `${label} 不是对象,已忽略`)
  // The preset decides whether the phase exists, so it is checked before anything else. Details of
  // a dropped phase thus add no warnings.
  if (!isOneOf(value.preset, presets)) return skipped(warnings, `${label}.preset 非法,已忽略${PHASE_WORDS[phase]}动画`)

  const distancePx = optionalField(value.distancePx, optionalNonNegative, `${label}.distancePx 非法,已忽略`, warnings)
  const fade = optionalField(value.fade, optionalBoolean, `${label}.fade 不是布尔值,已忽略`, warnings)
  const easing = optionalField(value.easing, asElementEasing, `${label}.easing 非法,已忽略`, warnings)
  const timing = parseTiming(value, defaults, label, warnings)
  // An absent index delay stays undefined instead of turning into 0. One that is present but
  // unreadable does become 0, with a warning.
  const indexDelayMs =
    value.indexDelayMs === undefined
      ? undefined
      : parseAnimationTime(value.indexDelayMs, 0, `${label}.indexDelayMs`, warnings)
  return presentMembers({ preset: value.preset, ...timing, distancePx, indexDelayMs, fade, easing })
}

/**
 * Unlike `parseAnimation`, this says nothing about a value that is no object; the same holds for
 * its phases.
 */
export function parsePageTransition(value: unknown, warnings: string[]): VisualUIPageTransition | undefined {
  if (!isRecord(value)) return undefined
  return nonEmptyFields({
    enter: parsePagePhase(value.enter, 'enter', warnings),
    exit: parsePagePhase(value.exit, 'exit', warnings),
  })
}

function parsePagePhase(value: unknown, phase: Phase, warnings: string[]): VisualUIPageTransitionPhase | undefined {
  const label = `transition.${phase}`
  if (!isRecord(value)) return undefined
  // `fade` is the one page preset, so anything else, a missing preset included, drops the phase
  // with a warning.
  if (value.preset !== 'fade') return skipped(warnings, `整体${PHASE_WORDS[phase]} ${label}.preset 无效，已忽略`)
  // Among the details, just the times can add warnings. An unknown motion or easing silently
  // becomes undefined.
  return presentMembers<VisualUIPageTransitionPhase>({
    preset: 'fade',
    motion: readOneOf(value.motion, ['zoom-blur'], undefined),
    hiddenScale: clampedUpTo(value.hiddenScale, MAX_HIDDEN_SCALE),
    hiddenBlur: clampedUpTo(value.hiddenBlur, MAX_HIDDEN_BLUR_PX),
    easing: readOneOf(value.easing, VISUAL_UI_PAGE_EASINGS, undefined),
    // A page enters as briskly as it leaves: both phases fall back to the exit timing.
    ...parseTiming(value, DEFAULT_VISUAL_UI_EXIT_TIMING, label, warnings),
  })
}

/**
 * Duration and delay fall back independently: a bad delay does not discard a good duration.
 */
function parseTiming(
  phase: UnknownRecord,
  defaults: VisualUIMotionTiming,
  label: string,
  warnings: string[],
): VisualUIMotionTiming {
  return {
    durationMs: parseAnimationTime(phase.durationMs, defaults.durationMs, `${label}.durationMs`, warnings),
    delayMs: parseAnimationTime(phase.delayMs, defaults.delayMs, `${label}.delayMs`, warnings),
  }
}

function asElementEasing(value: unknown) {
  return readOneOf(value, VISUAL_UI_ELEMENT_EASINGS, undefined)
}

/**
 * Clamps to 0..max, so a scale of 5 becomes 4 and -3 becomes 0. An unreadable value stays
 * undefined, not 0, so that it does not pass for an authored zero.
 */
function clampedUpTo(value: unknown, max: number): number | undefined {
  const number = readNumeric(value)
  return number === undefined ? undefined : clamp(number, 0, max)
}
