import { normalizeDialogueVoiceBlipCustomSettings, normalizeDialogueVoiceBlipPreset } from '@engine/content/voice-blip'
import type { DialogueVoiceBlipConfig, DialogueVoiceBlipPreset, DialogueVoiceBlipWaveform } from '@engine/types/sound'

export interface SecondaryOscillator {
  oscillatorType: DialogueVoiceBlipWaveform
  frequencyRatio: number
  gainRatio: number
}

interface DialogueVoiceBlipPresetDefinition {
  oscillatorType: DialogueVoiceBlipWaveform
  baseFrequencyHz: number
  durationMs: number
  /** The peak of the envelope. */
  gain: number
  holdMs?: number
  pitchRangeSemitones: number
  durationVariationMs: number
  minIntervalMs: number
  secondary?: SecondaryOscillator
}

/** Makes the default custom volume about as loud as the classic preset. */
const GAIN_PER_VOLUME_PERCENT = 0.0035

const PRESET_DEFINITIONS: Record<Exclude<DialogueVoiceBlipPreset, 'custom'>, DialogueVoiceBlipPresetDefinition> = {
  classic: {
    oscillatorType: 'triangle',
    baseFrequencyHz: 340,
    durationMs: 48,
    gain: 0.19,
    holdMs: 2,
    pitchRangeSemitones: 2.4,
    durationVariationMs: 5,
    minIntervalMs: 42,
    secondary: { oscillatorType: 'sine', frequencyRatio: 2, gainRatio: 0.16 },
  },
  soft: {
    oscillatorType: 'sine',
    baseFrequencyHz: 285,
    durationMs: 58,
    gain: 0.15,
    holdMs: 7,
    pitchRangeSemitones: 1.8,
    durationVariationMs: 7,
    minIntervalMs: 50,
    secondary: { oscillatorType: 'sine', frequencyRatio: 1.5, gainRatio: 0.18 },
  },
  bright: {
    oscillatorType: 'square',
    baseFrequencyHz: 510,
    durationMs: 34,
    gain: 0.12,
    pitchRangeSemitones: 3.2,
    durationVariationMs: 4,
    minIntervalMs: 32,
  },
  deep: {
    oscillatorType: 'triangle',
    baseFrequencyHz: 185,
    durationMs: 64,
    gain: 0.19,
    holdMs: 14,
    pitchRangeSemitones: 1.5,
    durationVariationMs: 8,
    minIntervalMs: 56,
    secondary: { oscillatorType: 'sine', frequencyRatio: 2, gainRatio: 0.32 },
  },
  digital: {
    oscillatorType: 'square',
    baseFrequencyHz: 405,
    durationMs: 40,
    gain: 0.115,
    pitchRangeSemitones: 4.5,
    durationVariationMs: 3,
    minIntervalMs: 38,
    secondary: { oscillatorType: 'sawtooth', frequencyRatio: 1.5, gainRatio: 0.14 },
  },
  girl: {
    oscillatorType: 'sine',
    baseFrequencyHz: 620,
    durationMs: 34,
    gain: 0.17,
    pitchRangeSemitones: 3,
    durationVariationMs: 4,
    minIntervalMs: 34,
    secondary: { oscillatorType: 'sine', frequencyRatio: 2, gainRatio: 0.08 },
  },
  'teen-girl': {
    oscillatorType: 'triangle',
    baseFrequencyHz: 520,
    durationMs: 39,
    gain: 0.2,
    pitchRangeSemitones: 2.7,
    durationVariationMs: 4,
    minIntervalMs: 37,
  },
  'adult-woman': {
    oscillatorType: 'triangle',
    baseFrequencyHz: 420,
    durationMs: 46,
    gain: 0.19,
    pitchRangeSemitones: 2.2,
    durationVariationMs: 5,
    minIntervalMs: 42,
    secondary: { oscillatorType: 'sine', frequencyRatio: 2, gainRatio: 0.1 },
  },
  'mature-woman': {
    oscillatorType: 'sine',
    baseFrequencyHz: 340,
    durationMs: 55,
    gain: 0.15,
    holdMs: 4,
    pitchRangeSemitones: 1.7,
    durationVariationMs: 6,
    minIntervalMs: 48,
    secondary: { oscillatorType: 'sine', frequencyRatio: 1.5, gainRatio: 0.14 },
  },
  boy: {
    oscillatorType: 'square',
    baseFrequencyHz: 500,
    durationMs: 34,
    gain: 0.12,
    pitchRangeSemitones: 3.1,
    durationVariationMs: 4,
    minIntervalMs: 34,
  },
  'teen-boy': {
    oscillatorType: 'triangle',
    baseFrequencyHz: 385,
    durationMs: 42,
    gain: 0.2,
    holdMs: 2,
    pitchRangeSemitones: 2.5,
    durationVariationMs: 5,
    minIntervalMs: 40,
  },
  'adult-man': {
    oscillatorType: 'triangle',
    baseFrequencyHz: 270,
    durationMs: 52,
    gain: 0.19,
    holdMs: 7,
    pitchRangeSemitones: 1.9,
    durationVariationMs: 6,
    minIntervalMs: 47,
    secondary: { oscillatorType: 'sine', frequencyRatio: 2, gainRatio: 0.18 },
  },
  'mature-man': {
    oscillatorType: 'sine',
    baseFrequencyHz: 205,
    durationMs: 62,
    gain: 0.15,
    holdMs: 14,
    pitchRangeSemitones: 1.4,
    durationVariationMs: 7,
    minIntervalMs: 54,
    secondary: { oscillatorType: 'sine', frequencyRatio: 2, gainRatio: 0.3 },
  },
}

export function resolvePresetDefinition(config: DialogueVoiceBlipConfig): DialogueVoiceBlipPresetDefinition {
  const preset = normalizeDialogueVoiceBlipPreset(config.preset)
  if (preset !== 'custom') return PRESET_DEFINITIONS[preset]
  const { waveform, volume, ...shape } = normalizeDialogueVoiceBlipCustomSettings(config.custom)
  return { ...shape, oscillatorType: waveform, gain: volume * GAIN_PER_VOLUME_PERCENT, durationVariationMs: 0 }
}
