/*
 * Reads the voice blip settings of a dialogue from unknown values. A preset or waveform passes
 * only if it is in its list and otherwise becomes the default, while numbers are also held within
 * limits. The custom settings come back as a new, complete record, so callers need no fallbacks of
 * their own.
 */
import {
  DIALOGUE_VOICE_BLIP_PRESETS,
  DIALOGUE_VOICE_BLIP_WAVEFORMS,
  type DialogueVoiceBlipCustomSettings,
  type DialogueVoiceBlipPreset,
  type DialogueVoiceBlipWaveform,
} from '@engine/types/sound'
import { isOneOf, readRecord, readStrictNumber } from './read'

const DEFAULT_DIALOGUE_VOICE_BLIP_PRESET: DialogueVoiceBlipPreset = 'classic'

/**
 * Each number must lie within its limits below, so that normalising the defaults gives the same
 * values again.
 */
export const DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS: Readonly<DialogueVoiceBlipCustomSettings> = {
  waveform: 'triangle',
  baseFrequencyHz: 340,
  pitchRangeSemitones: 2.4,
  durationMs: 48,
  volume: 55,
  minIntervalMs: 42,
}

/**
 * The keys also decide which fields `bounded` accepts, so a new numeric field needs an entry here
 * as well as a default.
 */
const DIALOGUE_VOICE_BLIP_CUSTOM_LIMITS = {
  baseFrequencyHz: { min: 120, max: 800 },
  pitchRangeSemitones: { min: 0, max: 8 },
  durationMs: { min: 20, max: 120 },
  volume: { min: 0, max: 100 },
  minIntervalMs: { min: 20, max: 120 },
} as const

function isDialogueVoiceBlipPreset(value: unknown): value is DialogueVoiceBlipPreset {
  return isOneOf(value, DIALOGUE_VOICE_BLIP_PRESETS)
}

function isDialogueVoiceBlipWaveform(value: unknown): value is DialogueVoiceBlipWaveform {
  return isOneOf(value, DIALOGUE_VOICE_BLIP_WAVEFORMS)
}

export function normalizeDialogueVoiceBlipPreset(value: unknown): DialogueVoiceBlipPreset {
  return isDialogueVoiceBlipPreset(value) ? value : DEFAULT_DIALOGUE_VOICE_BLIP_PRESET
}

export function normalizeDialogueVoiceBlipCustomSettings(value: unknown): DialogueVoiceBlipCustomSettings {
  const raw = readRecord(value)
  const defaults = DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS
  function bounded(field: keyof typeof DIALOGUE_VOICE_BLIP_CUSTOM_LIMITS): number {
    const { min, max } = DIALOGUE_VOICE_BLIP_CUSTOM_LIMITS[field]
    // A number out of range moves to the nearest limit, a wrong type takes the default:
    // baseFrequencyHz 5000 gives 800 and volume -1 gives 0, but durationMs '90' gives 48.
    return readStrictNumber(raw[field], defaults[field], min, max)
  }
  return {
    waveform: isDialogueVoiceBlipWaveform(raw.waveform) ? raw.waveform : defaults.waveform,
    baseFrequencyHz: bounded('baseFrequencyHz'),
    pitchRangeSemitones: bounded('pitchRangeSemitones'),
    durationMs: bounded('durationMs'),
    volume: bounded('volume'),
    minIntervalMs: bounded('minIntervalMs'),
  }
}
