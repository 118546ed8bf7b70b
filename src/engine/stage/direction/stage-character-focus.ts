/*
 * Brings focus inputs into one normal form and compares them. The comparisons are exact and rely
 * on that form, in which optional fields are present only when they have an effect.
 */
import { readStrictNumber } from '@engine/content/read'
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import type { CharacterFocusInput, StageCharacterFocus } from '@engine/types/stage'

const MIN_FOCUS_SCALE = 0.01
/**
 * Only the check for a spatial effect is this lenient: a scale of 1.00005 is inactive there, yet
 * differs from the default in `isSameFocus`.
 */
const SAME_SCALE_TOLERANCE = 0.0001

const DEFAULT_FOCUS: Readonly<StageCharacterFocus> = { centerStrength: 0, focusScale: 1 }

/**
 * A `cameraZoomAffectsScale` of false is left out, since `isSameFocus` would tell false from a
 * missing field.
 */
export function normalizeFocus(input: Partial<CharacterFocusInput>): StageCharacterFocus {
  return {
    centerStrength: readStrictNumber(input.centerStrength, 0, 0, 1),
    focusScale: readStrictNumber(input.focusScale, 1, MIN_FOCUS_SCALE),
    ...(input.focusDistance !== undefined && { focusDistance: normalizeCameraDistance(input.focusDistance) }),
    ...(input.cameraZoomAffectsScale === true && { cameraZoomAffectsScale: true }),
  }
}

/** No focus is the same as the default one. */
export function isSameFocus(a = DEFAULT_FOCUS, b = DEFAULT_FOCUS): boolean {
  return (
    a.centerStrength === b.centerStrength &&
    a.focusDistance === b.focusDistance &&
    a.focusScale === b.focusScale &&
    a.cameraZoomAffectsScale === b.cameraZoomAffectsScale
  )
}

export function isDefaultFocus(focus: StageCharacterFocus): boolean {
  return isSameFocus(focus, DEFAULT_FOCUS)
}

/** Whether the focus changes where its character stands among the others. */
export function isPortraitSpatialFocusActive(focus = DEFAULT_FOCUS): boolean {
  // A focus distance counts as soon as it is set, whatever its value.
  return (
    focus.centerStrength > 0 ||
    focus.focusDistance !== undefined ||
    Math.abs(focus.focusScale - 1) > SAME_SCALE_TOLERANCE ||
    focus.cameraZoomAffectsScale === true
  )
}
