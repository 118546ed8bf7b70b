/*
 * Checks what is audible, read from the test rig's audio, after volumes, fades, mutes and silences
 * have been combined. Each test builds its own sound system, starts or cues tracks, changes
 * settings through the public calls and moves time on by hand, so the expected fades are exact
 * numbers.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { createTestSound, ENDING, RAIN, THEME } from '@engine/testing/rigs/test-sound'
import { expect, test } from 'vitest'
import { FORMATTED_SOUND_ID } from './sound-id'

test.each([
  ['a decoded sound', THEME, 1.5, 0.3, 0],
  ['a decoded sound below 100 %', THEME, 0.5, 0.1, 0],
  ['a stream', ENDING, 1, 0.2, 0],
  ['a boosted stream', ENDING, 1.5, 0.3, 0],
  ['a stream that may not be boosted', { ...ENDING, uri: 'foreign' }, 1.5, 0.2, 1],
])('the volumes multiply and the mute holds for %s', async (_, track, bgm, loudness, warnings) => {
  const warn = muteConsole('warn')
  const { sound, audio, start } = createTestSound({ config: { authorAudioBaseGains: { bgm } } })
  sound.adjustAllVolumnByType('BGM', 0.8)
  await start(track)
  await start(track)
  sound.muteAll(true)
  sound.setMasterVolume(0.5)
  sound.adjustStoryVolume({ scope: 'type', type: 'BGM', id: '', volume: 0.5 })
  expect(Object.values(audio.heard())).toEqual([0])
  sound.muteAll(false)
  expect(Object.values(audio.heard())).toEqual([loudness])
  expect(warn).toHaveBeenCalledTimes(warnings)
})

test('a story volume fades what plays, and is there at once for what loads', async () => {
  const { sound, audio, pass, cue, start } = createTestSound()
  cue(RAIN)
  await start(THEME)
  cue({ ...ENDING, id: 'second' })
  sound.adjustStoryVolume({ scope: 'type', type: 'BGM', id: '', volume: 0.2, fadeDuration: 1000 })
  sound.adjustStoryVolume({ scope: 'track', type: 'SE', id: 'rain', volume: 0.3 })
  // Halfway from 1 to 0.2 the playing theme is at 0.6, while the two cued sounds already have
  // their targets.
  await pass(500)
  expect(audio.heard()).toEqual({ theme: 0.6, ending: 0.2, rain: 0.3 })
  sound.setMutePlayer(FORMATTED_SOUND_ID('SE', 'rain'), true)
  expect(audio.heard()).toEqual({ theme: 0.6, ending: 0.2, rain: 0 })
})

test('a volume setting ends a fade only when it has changed', async () => {
  const { sound, audio, pass, start } = createTestSound()
  await start(THEME, { fadeMs: 1000 })
  await pass(200)
  // The target is still 1, so the fade runs on and reaches 0.4 after 400 ms. The 0.8 below is a
  // new target and applies at once.
  sound.adjustAllVolumnByType('BGM', 1)
  await pass(200)
  expect(audio.heard()).toEqual({ theme: 0.4 })
  sound.adjustAllVolumnByType('BGM', 0.8)
  expect(audio.heard()).toEqual({ theme: 0.8 })
})

test('the output stays silent while anything holds it, and each change of its level is told once', async () => {
  const { sound, audio, pass, start } = createTestSound()
  const told: unknown[] = []
  sound.on('output-level-changed', { callback: (level) => told.push(level) })
  sound.on('global-mute-changed', { callback: (muted) => told.push(muted) })
  await start(THEME)
  sound.setMasterVolume(0.5)
  const [first, second, third] = [sound.holdPreviewSilence(), sound.holdPreviewSilence(), sound.holdPreviewSilence()]
  first()
  second({ lingerMs: 60_000 })
  // Ends the second hold's 60 seconds early; the third hold alone now keeps the output silent.
  sound.endLingeringPreviewSilence()
  third({ lingerMs: 200 })
  // A second release changes nothing: the 200 ms linger still runs out in full.
  third()
  await pass(199)
  expect(audio.heard()).toEqual({ theme: 0 })
  await pass(1)
  expect(audio.heard()).toEqual({ theme: 0.5 })

  sound.muteAll(true)
  sound.muteAll(true)
  // Taking and releasing a hold while muted leaves the level at 0, so nothing more is told.
  sound.holdPreviewSilence()()
  expect(audio.heard()).toEqual({ theme: 0 })
  expect(told).toEqual([0.5, 0, 0.5, 0, true])
})

test('a preview engine leaves the volume of the page alone', () => {
  const { sound, audio } = createTestSound({ preview: true })
  sound.setMasterVolume(0.2)
  expect(audio.globalVolume).toBe(1)
})
