/*
 * Runs the default decoder on a real sound in a browser, polling until the envelope has arrived.
 */
import { toneAddress } from '@engine/testing/probes/speakers'
import { expect, test, vi } from 'vitest'
import { sampleLipSyncEnvelope } from './envelope'
import { LipSyncVoiceEnvelopes } from './voice-envelopes'

test('a sound file is decoded to an envelope of its length, and its bytes stay usable', async () => {
  const bytes = await (await fetch(toneAddress(1))).arrayBuffer()
  const envelopes = new LipSyncVoiceEnvelopes(async () => bytes)
  const envelope = await vi.waitUntil(() => envelopes.get('tone.wav'), { timeout: 10_000 })
  expect([500, 1100].map((timeMs) => sampleLipSyncEnvelope(envelope, timeMs))).toEqual([expect.closeTo(1, 1), 0])
  // A detached buffer would report a length of 0, so this shows that a copy was decoded.
  expect(bytes.byteLength).toBeGreaterThan(0)
})
