/*
 * Tests of the two ways to hold sounds back: suspending a type, and pausing the performance clock.
 * The rig starts sounds, lets time pass and reports what is heard as a map from sound to volume,
 * so an empty map means silence. A suspended sound must go on from where it was, unless a pause or
 * stop has ended its claim to be heard.
 */
import { FAKE_DURATION_MS } from '@engine/testing/fakes/fake-audio'
import { createTestSound, DOOR, ENDING, RAIN, THEME } from '@engine/testing/rigs/test-sound'
import { expect, test } from 'vitest'

test('a type goes on where it was only when the last suspension is released', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  cue(RAIN)
  await start(THEME)
  await pass(300)
  const releaseHidden = sound.suspendSoundType('BGM')
  const releaseGallery = sound.suspendSoundType('BGM')
  // Started under the suspension, this one has never been heard and must still come in at the
  // release.
  await start({ ...ENDING, id: 'second' })
  releaseHidden()
  // Two holders are counted. A repeated release by the first must not count for the second, or the
  // music would be back too early.
  releaseHidden()
  await pass(1000)
  expect(audio.heard()).toEqual({ rain: 1 })
  releaseGallery()
  await pass()
  expect(audio.heard()).toEqual({ rain: 1, theme: 1, ending: 1 })
  // The 1000 ms under suspension do not count: the theme stands where it was held.
  expect(audio.player('theme').positionMs).toBe(300)
})

test.each(['pause', 'stop', 'fade-out'] as const)('the release does not undo a %s', async (command) => {
  const { sound, audio, pass, start } = createTestSound()
  await start(THEME)
  // The fade-out has to be running before the suspension begins, while pause and stop come during
  // it. The wait of 1000 ms outlasts the fade of 500.
  if (command === 'fade-out') sound.stop('BGM', 'bgm', 500)
  const release = sound.suspendSoundType('BGM')
  if (command !== 'fade-out') void sound[command]('BGM', 'bgm')
  await pass(1000)
  release()
  await pass()
  expect(audio.heard()).toEqual({})
})

test('a sound that was just starting is held too', async () => {
  const { sound, audio, pass, start } = createTestSound()
  audio.startDelayMs = 100
  await start(THEME)
  const release = sound.suspendSoundType('BGM')
  await pass(1000)
  expect(audio.heard()).toEqual({})
  release()
  // The restart goes through the start delay again, so the theme needs another 100 ms to be heard.
  await pass(100)
  expect(audio.heard()).toEqual({ theme: 1 })
})

test('a start that was stopped and is asked for again during a suspension is heard after it', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  audio.startDelayMs = 100
  await start(THEME)
  // The theme is still starting, so this stop waits for it to settle. The cue below must win over
  // that waiting stop.
  sound.stop('BGM', 'bgm')
  const release = sound.suspendSoundType('BGM')
  cue(THEME)
  await pass(1000)
  release()
  await pass(100)
  expect(audio.heard()).toEqual({ theme: 1 })
})

test('the sounds of a performance, and only those, pause with its clock and finish their fades', async () => {
  const { engine, sound, audio, pass, cue, start } = createTestSound()
  const clock = engine.getPerformanceClock()
  await start(RAIN)
  const endScope = sound.beginPerformanceSoundScope()
  await start(THEME, { fadeMs: 2000 })
  await pass(1000)
  cue({ ...ENDING, id: 'loading' }, { fadeMs: 1000 })
  clock.pause('menu')
  // Rain began before the scope and the door while the clock stood still, so neither belongs to
  // the performance.
  await start(DOOR)
  await pass(5000)
  expect(audio.heard()).toEqual({ rain: 1, door: 1 })

  clock.resume('menu')
  await pass(500)
  // The 5000 ms of pause leave the fades untouched: the theme has done 1000 + 500 of 2000 ms,
  // which is 0.75, and the ending 500 of 1000, which is 0.5.
  expect(audio.heard()).toEqual({ rain: 1, door: 1, theme: 0.75, ending: 0.5 })
  expect([sound.isPerformanceSound('BGM', 'bgm'), sound.isPerformanceSound('SE', 'door')]).toEqual([true, false])
  endScope()
  clock.pause('menu')
  // With the scope ended, the theme no longer follows the clock.
  expect(sound.isSoundPlaying('BGM', 'bgm')).toBe(true)
})

test.each([
  ['a little is left alone', 30, 1030],
  ['far is put back on the clock', 2000, 1000],
])('a looping performance sound that drifted %s', async (_, driftMs, positionMs) => {
  const { engine, sound, audio, pass, start } = createTestSound()
  sound.beginPerformanceSoundScope()
  await start(THEME)
  await pass(FAKE_DURATION_MS + 1000)
  // One full loop and 1000 ms have passed, so the clock expects 1000. A drift of 30 stays at 1030,
  // while 2000 puts the sound at 3000 and the resume brings it back to 1000.
  audio.player('theme').seek(1000 + driftMs)
  engine.getPerformanceClock().pause('menu')
  engine.getPerformanceClock().resume('menu')
  await pass()
  expect(sound.getSoundPlayback('BGM', 'bgm')?.positionMs).toBe(positionMs)
})

test('a forced release of the clock leaves the sounds paused', async () => {
  const { engine, sound, audio, pass, start } = createTestSound()
  sound.beginPerformanceSoundScope()
  await start(THEME)
  engine.getPerformanceClock().pause('menu')
  engine.getPerformanceClock().forceRelease()
  await pass(100)
  expect(audio.heard()).toEqual({})
})
