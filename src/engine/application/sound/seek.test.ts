import { FAKE_LOAD_MS } from '@engine/testing/fakes/fake-audio'
import { createTestSound, DOOR, ENDING, LINE, RAIN, THEME } from '@engine/testing/rigs/test-sound'
import type { SoundSeekReplayMode } from '@engine/types/seek'
import type { SoundTrack } from '@engine/types/sound'
import { expect, test } from 'vitest'
import type { QEVSoundSystem } from './sound-system'

type Step = (sound: QEVSoundSystem) => boolean

function play(track: SoundTrack, skipIfSame?: boolean): Step {
  return (sound) => sound.recordSeekSoundPlay(track, { skipIfSame })
}
function volume(scope: 'type' | 'track', value: number): Step {
  return (sound) => sound.recordSeekSoundVolume({ scope, type: 'BGM', id: 'bgm', volume: value })
}
const stop: Step = (sound) => sound.recordSeekSoundStop('BGM', 'bgm')
const pause: Step = (sound) => sound.recordSeekSoundControl('BGM', 'bgm', 'pause')
const resume: Step = (sound) => sound.recordSeekSoundControl('BGM', 'bgm', 'resume')

/** Seeks away from a place where the theme has played for a second at half its story volume, in the rain. */
async function seek(replayMode: SoundSeekReplayMode, steps: Step[]) {
  const game = createTestSound()
  const { sound } = game
  sound.adjustStoryVolume({ scope: 'type', type: 'BGM', id: '', volume: 0.5 })
  game.cue(RAIN)
  await game.start(THEME)
  await game.pass(1000)
  sound.beginSeekSoundTransaction({ replayMode })
  for (const step of steps) expect(step(sound)).toBe(true)
  expect(game.audio.heard()).toEqual({ rain: 1, theme: 0.5 })
  await sound.completeSeekSoundTransaction()
  return game
}

test.each<[string, SoundSeekReplayMode, Step[], Record<string, number>]>([
  ['nothing keeps the music', 'delta', [], { theme: 0.5 }],
  ['nothing stops the music but not the rain', 'full-replay', [], {}],
  ['two pieces plays the last', 'delta', [play(THEME), play(ENDING)], { ending: 0.5 }],
  ['a play resets the story volume', 'full-replay', [play(THEME, true)], { theme: 1 }],
  ['effects and voices plays none', 'delta', [play(DOOR), play(LINE)], { theme: 0.5 }],
  ['a play and a stop is silent', 'delta', [play(ENDING), stop], {}],
  ['a resume after a stop is silent', 'delta', [play(ENDING), stop, resume], {}],
  ['a play after a stop plays', 'delta', [stop, play(ENDING)], { ending: 0.5 }],
  ['a pause pauses', 'delta', [pause], {}],
  ['a pause and a resume plays', 'full-replay', [play(ENDING), pause, resume], { ending: 1 }],
  ['a resume without a play is ignored', 'full-replay', [resume, volume('track', 0.2)], {}],
  ['volumes after a play', 'full-replay', [play(ENDING), volume('track', 0.5), volume('type', 0.4)], { ending: 0.2 }],
  ['a track volume alone', 'delta', [volume('track', 0.2)], { theme: 0.1 }],
  ['a type volume alone', 'delta', [volume('type', 0.2)], { theme: 0.2 }],
])('replaying %s (%s)', async (_, replayMode, steps, music) => {
  const { sound, audio, pass } = await seek(replayMode, steps)
  await pass(FAKE_LOAD_MS)
  expect(audio.heard()).toEqual({ rain: 1, ...music })
  expect(audio.players.every(({ starts }) => starts === 1)).toBe(true)
  expect(stop(sound)).toBe(false)
})

test.each<[string, Step[]]>([
  ['sounded when the seek began', []],
  ['was begun in the replay', [play(RAIN)]],
])('an effect ends the loop of its id that %s', async (_, steps) => {
  const { audio, pass } = await seek('delta', [...steps, play({ ...DOOR, id: RAIN.id })])
  await pass(FAKE_LOAD_MS)
  expect(audio.heard()).toEqual({ theme: 0.5 })
})

test.each([
  ['the same file goes on where it was', play(THEME, true), 'theme', 1000 + FAKE_LOAD_MS],
  ['without skipIfSame it begins again', play(THEME), 'theme', FAKE_LOAD_MS],
  ['another file begins', play(ENDING, true), 'ending', 0],
])('resuming music that the seek found paused: %s', async (_, step, uri, positionMs) => {
  const { sound, audio, pass } = await seek('full-replay', [step, pause])
  expect(audio.heard()).toEqual({ rain: 1 })
  await sound.resume('BGM', 'bgm')
  await pass(FAKE_LOAD_MS)
  expect(sound.getSoundPlayback('BGM', 'bgm')).toEqual({ uri, positionMs })
})

test('music found paused by two seeks in turn resumes as the file of the second', async () => {
  const { sound, audio, pass } = await seek('full-replay', [play(ENDING, true), pause])
  sound.beginSeekSoundTransaction({ replayMode: 'full-replay' })
  for (const step of [play(THEME, true), pause]) step(sound)
  await sound.completeSeekSoundTransaction()
  await sound.resume('BGM', 'bgm')
  await pass(FAKE_LOAD_MS)
  expect(audio.heard()).toEqual({ rain: 1, theme: 1 })
})

test('music that a seek kept while it was starting is not called off once it sounds', async () => {
  const { sound, audio, pass, start } = createTestSound()
  audio.startDelayMs = 100
  await start(THEME)
  sound.beginSeekSoundTransaction()
  play(THEME, true)(sound)
  await sound.completeSeekSoundTransaction()
  await pass(1000)
  sound.discardSeekSoundTransaction()
  expect(audio.heard()).toEqual({ theme: 1 })
})

test.each([
  ['calls off music that is still loading', ENDING, 0, {}],
  ['leaves music that has loaded', ENDING, FAKE_LOAD_MS, { ending: 0.5 }],
  ['leaves music that restarted at once', THEME, 0, { theme: 0.5 }],
])('a discard after the commit %s', async (_, track, afterMs, music) => {
  const { sound, audio, pass } = await seek('delta', [play(track)])
  await pass(afterMs)
  sound.discardSeekSoundTransaction()
  await pass(FAKE_LOAD_MS)
  expect(audio.heard()).toEqual({ rain: 1, ...music })
})

test('an abort in mid-commit takes back its starts and makes no stops', async () => {
  const { sound, audio, pass, start } = createTestSound()
  await start(THEME)
  const run = new AbortController()
  sound.beginSeekSoundTransaction()
  play(RAIN)(sound)
  stop(sound)
  const committed = sound.completeSeekSoundTransaction({ signal: run.signal })
  run.abort()
  await committed
  await pass(FAKE_LOAD_MS)
  expect(audio.heard()).toEqual({ theme: 1 })
})
