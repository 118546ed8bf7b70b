/*
 * Checks that author volume settings come out complete and within range, whatever goes in.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeAuthorAudioSettings } from './author-audio'

const authored = { bgmBaseVolume: '80', seBaseVolume: 900, vocalBaseVolume: '' }

test('an empty record gives the defaults', () => {
  expect(normalizeAuthorAudioSettings({})).toStrictEqual({
    bgmBaseVolume: 100,
    seBaseVolume: 100,
    vocalBaseVolume: 100,
  })
})

// Settings may pass through the function more than once, so its output must be a fixed point: '80'
// becomes 80 and 900 becomes 200, and both then stay.
test('normalising twice changes nothing', () => {
  const once = normalizeAuthorAudioSettings(authored)
  expect(once).toStrictEqual({ bgmBaseVolume: 80, seBaseVolume: 200, vocalBaseVolume: 100 })
  expect(normalizeAuthorAudioSettings(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeAuthorAudioSettings, authored)).toEqual([])
})
