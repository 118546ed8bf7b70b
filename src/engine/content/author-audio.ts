/*
 * Turns untrusted author volumes into complete, bounded settings, either as percentages or as
 * gains where 1 means 100 percent. Unreadable entries get the default, so callers need no checks
 * of their own.
 */
import { clamp } from '@engine/base/numbers'
import type { AuthorAudioBaseGains, AuthorAudioSettings } from '@engine/types/sound'
import { readNumeric, readRecord } from './read'

const DEFAULT_AUTHOR_BASE_VOLUME_PERCENT = 100
const MAX_AUTHOR_BASE_VOLUME_PERCENT = 200
const MAX_AUTHOR_AUDIO_BASE_GAIN = MAX_AUTHOR_BASE_VOLUME_PERCENT / 100

export function normalizeAuthorAudioSettings(value: unknown): AuthorAudioSettings {
  const raw = readRecord(value)
  // The default replaces only what cannot be read, so an authored 0 stays silent. Limits apply
  // afterwards: 900 gives 200 and -5 gives 0.
  const percent = (volume: unknown) =>
    clamp(readNumeric(volume) ?? DEFAULT_AUTHOR_BASE_VOLUME_PERCENT, 0, MAX_AUTHOR_BASE_VOLUME_PERCENT)
  return {
    bgmBaseVolume: percent(raw.bgmBaseVolume),
    seBaseVolume: percent(raw.seBaseVolume),
    vocalBaseVolume: percent(raw.vocalBaseVolume),
  }
}

export function authorAudioSettingsToGains(value: unknown): AuthorAudioBaseGains {
  const { bgmBaseVolume, seBaseVolume, vocalBaseVolume } = normalizeAuthorAudioSettings(value)
  return { bgm: bgmBaseVolume / 100, se: seBaseVolume / 100, vocal: vocalBaseVolume / 100 }
}

/**
 * Takes values that are already gains, from 0 to 2; passing a percentage such as 80 would give 2.
 */
function normalizeAuthorAudioBaseGain(value: unknown): number {
  return clamp(readNumeric(value) ?? 1, 0, MAX_AUTHOR_AUDIO_BASE_GAIN)
}

export function normalizeAuthorAudioBaseGains(value: unknown): AuthorAudioBaseGains {
  const { bgm, se, vocal } = readRecord(value)
  return {
    bgm: normalizeAuthorAudioBaseGain(bgm),
    se: normalizeAuthorAudioBaseGain(se),
    vocal: normalizeAuthorAudioBaseGain(vocal),
  }
}
