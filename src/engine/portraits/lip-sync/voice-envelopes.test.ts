/*
 * Checks the numbers of an envelope and the cache that loads and keeps envelopes. Hand-written
 * samples replace decoded sound, and stubs replace loading, so that evictions and failures can be
 * counted by calls.
 */
import { sleep } from '@engine/base/signals'
import { expect, test, vi } from 'vitest'
import { computeLipSyncEnvelope, type LipSyncAudio, sampleLipSyncEnvelope } from './envelope'
import { LipSyncVoiceEnvelopes, MAX_VOICE_BYTES } from './voice-envelopes'

/** At this rate a frame is one sample. */
function audio(...channels: number[][]): LipSyncAudio {
  return {
    sampleRate: 100,
    numberOfChannels: channels.length,
    getChannelData: (channel) => Float32Array.from(channels[channel] ?? []),
  }
}

test.each([
  ['no samples', audio([]), []],
  ['a voice that is only noise', audio([0.00005, -0.00005]), [0, 0]],
  ['channels that cancel each other', audio([0.5, 0.5], [-0.5, -0.5]), [0, 0]],
  ['a quiet voice above its noise floor', audio([0.001, 0.00575, -0.01]), [0, 0.5, 1]],
  ['one loud frame', audio([0, 0.5, 0, 0, 0.5]), [0, 1, 0.716531, 0.513417, 1]],
])('the envelope of %s', (_, voice, values) => {
  expect([...computeLipSyncEnvelope(voice).values]).toEqual(values.map((value) => expect.closeTo(value, 5)))
})

// The decay exp(-n / 3) first falls below the snap of 0.02 at n = 12. Of 100 sorted levels the one
// at index 95 is the reference, so the single shout is passed over.
test('a mouth shuts entirely soon after a sound, and one shout does not set the scale', () => {
  expect(computeLipSyncEnvelope(audio([1, ...Array(12).fill(0)])).values.indexOf(0)).toBe(12)
  expect(computeLipSyncEnvelope(audio([...Array(99).fill(0.1), 1])).values[0]).toBe(1)
})

test('an envelope is read between the middles of its frames, and is 0 outside', () => {
  const envelope = { frameMs: 10, values: Float32Array.of(0.5, 1) }
  const times = [-1, Number.NaN, 0, 5, 10, 15, 20, 20.1]
  expect(times.map((timeMs) => sampleLipSyncEnvelope(envelope, timeMs))).toEqual([0, 0, 0.5, 0.5, 0.75, 1, 1, 0])
})

test('the voice asked for least recently is forgotten and loaded anew', async () => {
  const load = vi.fn(async (_uri: string) => new ArrayBuffer(1))
  const envelopes = new LipSyncVoiceEnvelopes(load, async () => audio([1]), 2)
  // Asking for "a" again makes "b" the oldest, so "c" pushes "b" out.
  for (const uri of ['a', 'b', 'a', 'c']) expect(envelopes.get(uri)).toBeUndefined()
  await sleep(0)
  expect(['a', 'c', 'b'].map((uri) => envelopes.get(uri)?.values[0])).toEqual([1, 1, undefined])
  expect(load.mock.calls.flat()).toEqual(['a', 'b', 'c', 'b'])
})

// An undefined decoder selects the default one, which throws where there is no
// OfflineAudioContext. 6001 samples at 100 a second last 60.01 s, just over the limit.
test.each([
  ['is missing', () => Promise.reject(new Error('404')), async () => audio([1])],
  ['is too large', async () => new ArrayBuffer(MAX_VOICE_BYTES + 1), async () => audio([1])],
  ['is too long', async () => new ArrayBuffer(1), async () => audio(Array(6001).fill(1))],
  ['cannot be decoded here', async () => new ArrayBuffer(1), undefined],
])('a voice that %s gets no envelope and no second try', async (_, fetchBytes, decode) => {
  const load = vi.fn(fetchBytes)
  const envelopes = new LipSyncVoiceEnvelopes(load, decode)
  envelopes.get('voice.ogg')
  await sleep(0)
  expect(envelopes.get('voice.ogg')).toBeUndefined()
  expect(load).toHaveBeenCalledOnce()
})
