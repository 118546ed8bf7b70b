import { clamp, finiteOr } from '@engine/base/numbers'
import { readNumeric } from '@engine/content/read'
import { NEUTRAL_TEXT_SPEED_SETTING } from '@engine/types/settings'

/** Shows the whole text at once. */
const MAX_TEXT_SPEED_SETTING = 100
const MAX_FINITE_TEXT_SPEED_SETTING = 99

const LEGACY_NEUTRAL_TEXT_INTERVAL = 70

/** How many steps of the setting double the speed: the fast half of the scale is twice as steep. */
const stepsPerDoubling = (isFast: boolean) => (isFast ? 25 : 50)

export function normalizeTextSpeedSetting(value: unknown): number {
  return Math.round(clamp(readNumeric(value) ?? NEUTRAL_TEXT_SPEED_SETTING, 0, MAX_TEXT_SPEED_SETTING))
}

function textSpeedSettingToSpeedMultiplier(setting: unknown): number {
  const speed = normalizeTextSpeedSetting(setting)
  if (speed === MAX_TEXT_SPEED_SETTING) return Infinity
  const steps = speed - NEUTRAL_TEXT_SPEED_SETTING
  return 2 ** (steps / stepsPerDoubling(steps > 0))
}

/** The milliseconds per glyph that are played for an authored interval. */
export function scaleTextIntervalByPlayerSetting(interval: number, setting: unknown): number {
  return Math.max(0, finiteOr(interval, 0)) / textSpeedSettingToSpeedMultiplier(setting)
}

/** Older settings hold milliseconds per glyph. Only an interval of 0 was instant, so only that becomes instant. */
export function legacyTextIntervalToPlayerSetting(value: unknown): number {
  const interval = readNumeric(value)
  if (interval === undefined || interval < 0) return NEUTRAL_TEXT_SPEED_SETTING
  if (interval === 0) return MAX_TEXT_SPEED_SETTING
  const doublings = Math.log2(LEGACY_NEUTRAL_TEXT_INTERVAL / interval)
  const setting = NEUTRAL_TEXT_SPEED_SETTING + doublings * stepsPerDoubling(doublings > 0)
  return Math.round(clamp(setting, 0, MAX_FINITE_TEXT_SPEED_SETTING))
}
