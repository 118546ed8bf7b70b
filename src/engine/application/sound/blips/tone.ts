import { fnv1aHash } from '@engine/base/fnv1a'
import type { DialogueVoiceBlipConfig, DialogueVoiceBlipGlyph, DialogueVoiceBlipWaveform } from '@engine/types/sound'
import { resolvePresetDefinition, type SecondaryOscillator } from './presets'

/** Anything shorter is a click without a pitch. */
export const SHORTEST_TONE_MS = 20

export interface DialogueVoiceBlipTone {
  oscillatorType: DialogueVoiceBlipWaveform
  frequencyHz: number
  durationMs: number
  gain: number
  holdMs?: number
  secondary?: SecondaryOscillator
}

/** The same glyph at the same place of the same line always gives the same tone. */
export function createDialogueVoiceBlipTone(
  config: DialogueVoiceBlipConfig,
  { glyph, glyphIndex, lineId }: DialogueVoiceBlipGlyph,
): DialogueVoiceBlipTone | undefined {
  if (!isDialogueVoiceBlipGlyph(glyph)) return undefined
  const definition = resolvePresetDefinition(config)
  const { oscillatorType, gain, holdMs, secondary } = definition
  const key = [lineId, glyph, glyphIndex].join('\0')
  const semitones = unitVariation(stableHash(key)) * definition.pitchRangeSemitones
  const extraMs = unitVariation(stableHash(`${key}\0duration`)) * definition.durationVariationMs
  return {
    oscillatorType,
    frequencyHz: definition.baseFrequencyHz * 2 ** (semitones / 12),
    durationMs: Math.max(SHORTEST_TONE_MS, definition.durationMs + extraMs),
    gain,
    holdMs,
    secondary,
  }
}

/** Only what would be spoken sounds, so that punctuation is heard as a pause. */
function isDialogueVoiceBlipGlyph(glyph: string): boolean {
  return /[\p{L}\p{N}]/u.test(glyph)
}

/** FNV-1a with a last stir: without it, keys that differ only in their last digit would get the same pitch. */
function stableHash(key: string): number {
  const hash = fnv1aHash(key)
  return Math.imul(hash ^ (hash >>> 16), 0x85ebca6b) >>> 0
}

/** From -1 to 1. */
function unitVariation(hash: number): number {
  return (hash / 0xffffffff) * 2 - 1
}
