/*
 * Checks both conversions of text speed: the playing interval for a setting, and the setting for a
 * legacy interval.
 */
import { expect, test } from 'vitest'
import { legacyTextIntervalToPlayerSetting, scaleTextIntervalByPlayerSetting } from './text-speed'

// At 75 the speed is doubled, so 40 ms become 20; an unreadable setting counts as 50.
test.each([
  [40, 0, 80],
  [40, 50, 40],
  [40, '75', 20],
  [40, 100, 0],
  [40, 'fast', 40],
  [-5, 50, 0],
  [Infinity, 50, 0],
])('an interval of %d at setting %j plays as %d', (interval, setting, played) => {
  expect(scaleTextIntervalByPlayerSetting(interval, setting)).toBe(played)
})

// 10 ms works out at about 120 and is capped at 99, because only 0 was instant.
test.each([
  [0, 100],
  [10, 99],
  [20, 95],
  [35, 75],
  [70, 50],
  [100, 24],
  [300, 0],
  [-5, 50],
  ['', 50],
])('a legacy interval of %j is setting %d', (interval, setting) => {
  expect(legacyTextIntervalToPlayerSetting(interval)).toBe(setting)
})
