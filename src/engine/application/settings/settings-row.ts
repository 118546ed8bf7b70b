import type { UnknownRecord } from '@engine/base/records'
import type { PlayerSettings } from '@engine/types/settings'
import { legacyTextIntervalToPlayerSetting, normalizeTextSpeedSetting } from './text-speed'

const TEXT_SPEED_SETTING_VERSION_FIELD = '__qevTextSpeedSettingVersion'
const CURRENT_TEXT_SPEED_SETTING_VERSION = 2
const TEXT_SPEED_KEYS = ['textSpeed', 'autoModeTextSpeed'] as const

export function toSettingsRow(settings: PlayerSettings): UnknownRecord {
  return { ...settings, [TEXT_SPEED_SETTING_VERSION_FIELD]: CURRENT_TEXT_SPEED_SETTING_VERSION }
}

/** `isOutdated`: the row is missing or differs from what was read out of it, and should be written again. */
export function readSettingsRow(row: UnknownRecord = {}): { options: UnknownRecord; isOutdated: boolean } {
  const version = row[TEXT_SPEED_SETTING_VERSION_FIELD]
  const isLegacy = !Number.isInteger(version) || Number(version) < CURRENT_TEXT_SPEED_SETTING_VERSION
  const options = readOptions(row, isLegacy ? legacyTextIntervalToPlayerSetting : normalizeTextSpeedSetting)
  const hasCleanSpeeds = TEXT_SPEED_KEYS.every((key) => key in row && row[key] === options[key])
  return { options, isOutdated: isLegacy || !hasCleanSpeeds }
}

/** A copy without the version field, in which the text speeds that it has are on the scale. */
export function readOptions(source: UnknownRecord, readSpeed = normalizeTextSpeedSetting): UnknownRecord {
  const { [TEXT_SPEED_SETTING_VERSION_FIELD]: _version, ...options } = source
  for (const key of TEXT_SPEED_KEYS) if (key in options) options[key] = readSpeed(options[key])
  return options
}
