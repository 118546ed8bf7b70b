/*
 * Tests loading audio ahead of its play: who owns the file, when it is given up, and what the
 * waiting callers are told. Outcomes are compared as strings, so that success, abort reasons and
 * errors can be checked alike. The player count shows whether a file was shared or loaded again.
 */
import { FAKE_LOAD_MS, FakeAudioPlayer } from '@engine/testing/fakes/fake-audio'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestSound, DOOR, THEME } from '@engine/testing/rigs/test-sound'
import { expect, test, vi } from 'vitest'
import { AUDIO_PRELOAD_TIMEOUT_MS } from './prepared-audio'

/**
 * Handles the rejection as soon as the preload begins, so one that fails while time is being
 * advanced is not reported as unhandled.
 */
const outcomeOf = (preload: Promise<void>) => preload.then(() => 'loaded', String)
const lastingSignal = () => new AbortController().signal

test('a play adopts the preloaded file, which then outlives the preload', async () => {
  const { sound, audio, pass, cue } = createTestSound()
  const session = new AbortController()
  const outcome = outcomeOf(sound.preloadAudio('theme', session.signal, THEME))
  await pass(FAKE_LOAD_MS)
  expect([await outcome, audio.heard()]).toEqual(['loaded', {}])
  cue({ ...THEME, volume: 0.5 })
  // Adoption has removed the abort listener, so ending the session no longer unloads the file.
  session.abort()
  await pass(AUDIO_PRELOAD_TIMEOUT_MS)
  expect(audio.heard()).toEqual({ theme: 0.5 })
  expect(audio.players).toHaveLength(1)
})

test('preloads of one file share it until the last of them is called off', async () => {
  const { sound, audio, pass } = createTestSound()
  const sessions = [new AbortController(), new AbortController()]
  const outcomes = sessions.map(({ signal }) => outcomeOf(sound.preloadAudio('door', signal)))
  for (const [index, session] of sessions.entries()) session.abort(`reason ${index}`)
  await pass(FAKE_LOAD_MS)
  // The first abort only drops one holder. The second disposes of the file, and as both callers
  // wait on one promise, both get its reason.
  expect(await Promise.all(outcomes)).toEqual(['reason 1', 'reason 1'])
  expect([audio.players.length, audio.loadedFiles()]).toEqual([1, []])
  expect(await outcomeOf(sound.preloadAudio('door', AbortSignal.abort('late')))).toBe('late')
})

test('a failed preload is forgotten, so that the next one tries again', async () => {
  const { sound, audio, pass } = createTestSound()
  for (const attempts of [1, 2]) {
    const outcome = outcomeOf(sound.preloadAudio('missing', lastingSignal()))
    await pass(FAKE_LOAD_MS)
    expect([await outcome, audio.players.length]).toEqual(['Error: 音频预加载失败: missing (4)', attempts])
  }
})

test('the time limit also fails the play that adopted the file', async () => {
  const { sound, pass, cue } = createTestSound()
  muteConsole('error')
  // Loading never answers, so only the time limit can end it, and adoption leaves that limit
  // running.
  vi.spyOn(FakeAudioPlayer.prototype, 'load').mockImplementation(() => {})
  const callback = vi.fn()
  const outcome = outcomeOf(sound.preloadAudio('door', lastingSignal()))
  cue(DOOR, { callback })
  await pass(AUDIO_PRELOAD_TIMEOUT_MS)
  expect(await outcome).toBe('Error: 音频预加载超时: door')
  expect(callback.mock.calls).toEqual([['loaderror', 'door']])
})

test('unloading everything ends the preloads', async () => {
  const { sound, audio, pass } = createTestSound()
  void sound.preloadAudio('door', lastingSignal())
  await pass(FAKE_LOAD_MS)
  const outcome = outcomeOf(sound.preloadAudio('theme', lastingSignal()))
  sound.stopAndUnloadAll()
  await pass(FAKE_LOAD_MS)
  // The door had finished loading and the theme had not; both are unloaded, but only the
  // unfinished preload is rejected.
  expect([await outcome, audio.loadedFiles()]).toEqual(['AbortError: Audio preload stopped', []])
})
