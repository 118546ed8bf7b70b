/*
 * Turns an unknown value into a complete placement transition, replacing what it can't use field
 * by field.
 */
import { isRecord } from '@engine/base/records'
import type { CharacterPlacementTransition } from '@engine/types/portrait-motion'
import { isAnimateEasing } from '../easing'
import { readLooseNumber } from '../read'

/**
 * `enabled: false` applies only where there is no record; the record path never reads it.
 */
const DEFAULT_CHARACTER_PLACEMENT_TRANSITION: Readonly<CharacterPlacementTransition> = Object.freeze({
  enabled: false,
  durationMs: 350,
  easing: 'outCubic',
  waitForComplete: false,
})

/** Without a record the character jumps; with one it glides unless told not to. */
export function normalizeCharacterPlacementTransition(value?: unknown): CharacterPlacementTransition {
  const defaults = DEFAULT_CHARACTER_PLACEMENT_TRANSITION
  // A copy, so that the caller gets an object of its own and not the frozen one.
  if (!isRecord(value)) return { ...defaults }
  return {
    enabled: value.enabled !== false,
    durationMs: readLooseNumber(value.durationMs, defaults.durationMs, 0),
    easing: isAnimateEasing(value.easing) ? value.easing : defaults.easing,
    waitForComplete: value.waitForComplete === true,
  }
}
