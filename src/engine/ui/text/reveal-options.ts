/*
 * Turns values of unknown shape into complete reveal settings. Parameters and motions are first
 * read as records, then each field is checked by itself, so one bad field costs only its own value
 * and not the rest. A motion is the exception: with the wrong kind or target it is dropped as a
 * whole.
 */
import { clamp } from '@engine/base/numbers'
import { isOneOf, readLooseNumber, readRecord, readStrictNumber } from '@engine/content/read'
import {
  DEFAULT_DIALOGUE_REVEAL_PARAMETERS,
  DIALOGUE_REVEAL_EFFECTS,
  DIALOGUE_REVEAL_PARAMETER_RANGES,
  DIALOGUE_TEXT_MOTION_PLAYBACKS,
  DIALOGUE_TEXT_MOTION_STRENGTHS,
  type DialogueRevealEffect,
  type DialogueRevealParameters,
  type DialogueTextMotion,
  type DialogueTextMotionPlayback,
  type DialogueTextMotionStrength,
} from '@engine/types/text-reveal'

const DIALOGUE_TEXT_MOTION_MIN_ITERATIONS = 1
const DIALOGUE_TEXT_MOTION_MAX_ITERATIONS = 99

export function isDialogueRevealEffect(value: unknown): value is DialogueRevealEffect {
  return isOneOf(value, DIALOGUE_REVEAL_EFFECTS)
}

function isDialogueTextMotionStrength(value: unknown): value is DialogueTextMotionStrength {
  return isOneOf(value, DIALOGUE_TEXT_MOTION_STRENGTHS)
}

function isDialogueTextMotionPlayback(value: unknown): value is DialogueTextMotionPlayback {
  return isOneOf(value, DIALOGUE_TEXT_MOTION_PLAYBACKS)
}

export function normalizeDialogueRevealParameters(
  value: unknown,
  defaults: Readonly<DialogueRevealParameters> = DEFAULT_DIALOGUE_REVEAL_PARAMETERS,
): DialogueRevealParameters {
  const record = readRecord(value)
  // Strict reading does not convert strings: "1" for the blur gives the default, whereas a
  // distance of 100 is a number and is clamped to 48.
  const read = (key: keyof DialogueRevealParameters) => {
    const { min, max } = DIALOGUE_REVEAL_PARAMETER_RANGES[key]
    return readStrictNumber(record[key], defaults[key], min, max)
  }
  return {
    distance_px: read('distance_px'),
    scale_percent: read('scale_percent'),
    rotation_degrees: read('rotation_degrees'),
    blur_px: read('blur_px'),
  }
}

export function normalizeDialogueTextMotionIterations(value: unknown): number {
  // Loose reading takes numeric strings, so "12" gives 12, and "abc" falls back to the minimum.
  // Rounding comes before the clamp, so the result is a whole number from 1 to 99.
  const iterations = Math.round(readLooseNumber(value, DIALOGUE_TEXT_MOTION_MIN_ITERATIONS))
  return clamp(iterations, DIALOGUE_TEXT_MOTION_MIN_ITERATIONS, DIALOGUE_TEXT_MOTION_MAX_ITERATIONS)
}

export function normalizeDialogueTextMotion(value: unknown): DialogueTextMotion | undefined {
  const { kind, target, strength, playback, iterations } = readRecord(value)
  // Kind and target decide whether there is a motion at all, so neither has a fallback. An unknown
  // strength such as "Strong" merely becomes "normal".
  if (kind !== 'shake' || target !== 'line') return undefined
  return {
    kind,
    target,
    strength: isDialogueTextMotionStrength(strength) ? strength : 'normal',
    playback: isDialogueTextMotionPlayback(playback) ? playback : 'loop',
    iterations: normalizeDialogueTextMotionIterations(iterations),
  }
}
