/*
 * Checks that the custom voice blip settings are completed from the defaults, held within their
 * limits and left unchanged by a second pass.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS, normalizeDialogueVoiceBlipCustomSettings } from './voice-blip'

/**
 * One fault of each sort: a number above its limit, a number written as text and one below its
 * limit. Two fields are missing.
 */
const authored = { waveform: 'sine', baseFrequencyHz: 5000, durationMs: '90', volume: -1 }

test('an empty record gives the defaults', () => {
  expect(normalizeDialogueVoiceBlipCustomSettings({})).toStrictEqual(DEFAULT_DIALOGUE_VOICE_BLIP_CUSTOM_SETTINGS)
})

test('normalising twice changes nothing', () => {
  const once = normalizeDialogueVoiceBlipCustomSettings(authored)
  expect(once).toMatchObject({ waveform: 'sine', baseFrequencyHz: 800, durationMs: 48, volume: 0 })
  expect(normalizeDialogueVoiceBlipCustomSettings(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeDialogueVoiceBlipCustomSettings, authored)).toEqual([])
})
