/*
 * Wraps one props record in reader functions that close over it and share one table of defaults.
 * Flags, numbers and choices fall back to that table, `positive` leaves the decision to its
 * caller, and `transition` builds a whole settings object out of the other readers.
 */
import { clamp } from '@engine/base/numbers'
import type { PerformanceProps } from '@engine/types/performance'
import type { RuleTransition } from '@engine/types/speaking-rule'
import { isAnimateEasing } from '../easing'
import { readBooleanProp, readNumeric, readOneOf } from '../read'
import {
  PORTRAIT_STYLE_RULE_DEFAULT_PROPS as DEFAULTS,
  type PortraitStyleRuleKey,
  type PortraitStyleRuleProps,
} from './style-rule-props'

/**
 * The keys whose value type fits Kind. Other keys map to never, which drops out of the union, so
 * asking for a flag under a numeric key fails to compile.
 */
type KeyOfKind<Kind> = {
  [Key in PortraitStyleRuleKey]: PortraitStyleRuleProps[Key] extends Kind ? Key : never
}[PortraitStyleRuleKey]

/** Reads the props of a style rule; whatever is missing or unusable takes its default from the table. */
export function ruleReader(props: Readonly<PerformanceProps> = {}) {
  const flag = (key: KeyOfKind<boolean>) => readBooleanProp(props[key]) ?? DEFAULTS[key]

  // Clamping comes after the fallback, so a default is held to the caller's range too.
  const number = (key: KeyOfKind<number>, min = -Infinity, max = Infinity) =>
    clamp(readNumeric(props[key]) ?? DEFAULTS[key], min, max)

  /** Returns undefined, not the default, for a number that is missing or not above 0. */
  const positive = (key: KeyOfKind<number>) => {
    const value = readNumeric(props[key])
    return value !== undefined && value > 0 ? value : undefined
  }

  const choice = <Key extends KeyOfKind<string>>(key: Key, values: readonly PortraitStyleRuleProps[Key][]) =>
    readOneOf(props[key], values, DEFAULTS[key])

  // With the prefix 'focusMotion' this reads focusMotionDuration, focusMotionEasing and
  // focusMotionBlocking; a negative duration is raised to 0.
  const transition = (enabledKey: KeyOfKind<boolean>, prefix: 'transition' | 'focusMotion'): RuleTransition => {
    const easing = props[`${prefix}Easing`]
    return {
      enabled: flag(enabledKey),
      duration: number(`${prefix}Duration`, 0),
      easing: isAnimateEasing(easing) ? easing : DEFAULTS[`${prefix}Easing`],
      blocking: flag(`${prefix}Blocking`),
    }
  }

  return { flag, number, positive, choice, transition }
}
