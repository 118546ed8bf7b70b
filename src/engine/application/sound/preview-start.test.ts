/*
 * Tests that a preview can begin at any offset into a track, with the fade-in as far along as it
 * would be by then.
 */
import { FAKE_LOAD_MS } from '@engine/testing/fakes/fake-audio'
import { createTestSound, THEME } from '@engine/testing/rigs/test-sound'
import { expect, test } from 'vitest'

test.each([
  ['inside the fade-in', 1000, 1000, [0.5, 0.75]],
  ['past the fade-in', 3000, 3000, [1, 1]],
  ['at no readable time', Number.NaN, 0, [0, 0.25]],
])('a preview %s', async (_, offsetMs, positionMs, [atOnce, halfASecondLater]) => {
  // With a 2000 ms fade, an offset of 1000 starts at 0.5 and reaches 0.75 after 500 ms more. An
  // unreadable offset counts as 0.
  const { sound, audio, pass } = createTestSound()
  sound.startTrackForPreview({ ...THEME, fadeDuration: 2000 }, offsetMs)
  await pass(FAKE_LOAD_MS)
  expect([audio.player('theme').positionMs, audio.heard().theme]).toEqual([positionMs, atOnce])
  await pass(500)
  expect(audio.heard().theme).toBe(halfASecondLater)
})

test('a preview at the cue moves the same music back to its beginning', async () => {
  const { sound, audio, pass, start } = createTestSound()
  await start(THEME)
  await pass(4000)
  sound.startTrackForPreview(THEME, 0)
  // A single start shows that the running player was moved, not restarted.
  expect(audio.player('theme')).toMatchObject({ positionMs: 0, starts: 1 })
})
