import {
  DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS,
  normalizeDialogueVoiceBlipCustomSettings,
} from '@engine/content/voice-blip'
import type { DialogueVoiceBlipConfig } from '@engine/types/sound'
import { expect, test } from 'vitest'
import { createDialogueVoiceBlipTone } from './tone'

function tonesOf(text: string, config: DialogueVoiceBlipConfig = { preset: 'classic' }, lineId = 'line') {
  return [...text].map((glyph, glyphIndex) => createDialogueVoiceBlipTone(config, { glyph, glyphIndex, lineId }))
}

test('letters and digits sound, spaces and punctuation do not', () => {
  expect(tonesOf('海a7，… \n').map(Boolean)).toEqual([true, true, true, false, false, false, false])
})

test('a line has its own tune, the same every time, across the range of its preset', () => {
  const line = '啊'.repeat(10)
  expect(tonesOf(line)).toEqual(tonesOf(line))
  expect(tonesOf(line)).not.toEqual(tonesOf(line, undefined, 'other'))
  const semitones = tonesOf(line).map((tone) => 12 * Math.log2((tone?.frequencyHz ?? 0) / 340))
  expect(Math.max(...semitones.map(Math.abs))).toBeLessThanOrEqual(2.4)
  expect(Math.max(...semitones) - Math.min(...semitones)).toBeGreaterThan(2.4)
})

test('custom settings are held to their limits', () => {
  const custom = {
    ...DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS,
    pitchRangeSemitones: -1,
    durationMs: 999,
    volume: 500,
  }
  expect(tonesOf('海', { preset: 'custom', custom })).toEqual([
    { oscillatorType: 'triangle', frequencyHz: 340, durationMs: 120, gain: expect.closeTo(0.35) },
  ])
})

test.each([[null], [{ waveform: 'noise', volume: '80', durationMs: Number.NaN }]])(
  'unreadable settings take the defaults: %j',
  (raw) => expect(normalizeDialogueVoiceBlipCustomSettings(raw)).toEqual(DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS),
)
