import { expect, test, vi } from 'vitest'
import { playDialogueVoiceBlipTone } from './play-tone'
import type { DialogueVoiceBlipTone } from './tone'

const SAMPLES_PER_MS = 48
const TONE: DialogueVoiceBlipTone = { oscillatorType: 'sine', frequencyHz: 1000, durationMs: 60, gain: 0.2, holdMs: 20 }

async function render(tone: DialogueVoiceBlipTone, { stopped = false } = {}) {
  const context = new OfflineAudioContext(1, 100 * SAMPLES_PER_MS, 1000 * SAMPLES_PER_MS)
  const onEnded = vi.fn()
  const blip = playDialogueVoiceBlipTone(context, context.destination, tone, { when: 0.01, onEnded })
  if (stopped) blip?.stop()
  const samples = (await context.startRendering()).getChannelData(0)
  const peak = (fromMs: number, toMs: number) =>
    Math.max(...samples.subarray(fromMs * SAMPLES_PER_MS, toMs * SAMPLES_PER_MS))
  return { blip, onEnded, peak }
}

test('a tone waits for its time, rises, holds and dies away', async () => {
  const { blip, onEnded, peak } = await render(TONE)
  expect([peak(0, 10), peak(14, 15), peak(33, 34), peak(71, 100)]).toEqual([
    0,
    expect.closeTo(0.2),
    expect.closeTo(0.2),
    0,
  ])
  expect(peak(10, 11)).toBeLessThan(0.05)
  expect(peak(50, 70)).toBeLessThan(0.01)
  await expect.poll(() => onEnded).toHaveBeenCalled()
  blip?.stop()
  expect(onEnded).toHaveBeenCalledOnce()
})

test('a second oscillator adds its share', async () => {
  const { peak } = await render({ ...TONE, secondary: { oscillatorType: 'sine', frequencyRatio: 5, gainRatio: 0.5 } })
  expect(peak(0, 100)).toBeCloseTo(0.3, 1)
})

test.each([
  ['was stopped', TONE, true],
  ['has no gain', { ...TONE, gain: 0 }, false],
  ['cannot be built', { ...TONE, frequencyHz: Number.NaN }, false],
])('a tone that %s is silent', async (_, tone, stopped) => {
  const { blip, peak } = await render(tone, { stopped })
  expect([peak(0, 100), Boolean(blip)]).toEqual([0, stopped])
})
