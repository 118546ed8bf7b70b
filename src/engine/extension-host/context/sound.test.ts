import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { startLineVoice } from '@engine/scripting/operations/dialogue/line-voice'
import { FAKE_LOAD_MS, FakeAudio } from '@engine/testing/fakes/fake-audio'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createEngineSDKContext } from './create-context'

function launch() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const audio = new FakeAudio()
  const { engine } = createTestEngine({ parts: { SoundSystem: (owner) => new QEVSoundSystem(owner, audio) } })
  return { engine, audio, ...createEngineSDKContext(engine, {}) }
}

test.each([
  ['pause', 3000],
  ['stop', 0],
] as const)('after a %s, resume goes on at %i ms', async (halt, positionMs) => {
  const { engine, sound, audio } = launch()
  void sound.play('theme', { id: 'music', channel: 'BGM' })
  await vi.advanceTimersByTimeAsync(FAKE_LOAD_MS + 3000)
  await sound[halt]('music')
  await vi.advanceTimersByTimeAsync(1000)
  expect(audio.heard()).toEqual({})

  void sound.resume('music')
  await vi.advanceTimersByTimeAsync(500)
  const playback = engine.getSubSystem(QEVEngineSubSystem.SoundSystem).getSoundPlayback('BGM', 'music')
  expect(Math.abs((playback?.positionMs ?? Number.NaN) - positionMs - 500)).toBeLessThanOrEqual(FAKE_LOAD_MS)
})

test('after a load, the music that a method has left playing is heard, and none that a method has stopped', async () => {
  const { engine, sound, audio } = launch()
  const story = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  story.beginSeekSoundTransaction({ replayMode: 'full-replay' })
  story.recordSeekSoundPlay({ type: QEVSoundType.BGM, id: 'theme', uri: 'theme', loop: true })
  for (const id of ['first', 'second']) void sound.play(id, { channel: 'BGM' })
  for (const id of ['theme', 'first', 'second']) void sound.stop(id)
  void sound.resume('second')
  await vi.advanceTimersByTimeAsync(1000)
  void story.completeSeekSoundTransaction()
  await vi.advanceTimersByTimeAsync(1000)
  expect(Object.keys(audio.heard())).toEqual(['second'])
})

test('stopped music that a skipped method resumes starts anew', async () => {
  const { engine, sound, audio } = launch()
  const story = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  void sound.play('theme', { channel: 'BGM' })
  await vi.advanceTimersByTimeAsync(1000)
  void sound.stop('theme')
  await vi.advanceTimersByTimeAsync(1000)
  story.beginSeekSoundTransaction({ replayMode: 'delta' })
  void sound.resume('theme')
  void story.completeSeekSoundTransaction()
  await vi.advanceTimersByTimeAsync(1000)
  expect(Object.keys(audio.heard())).toEqual(['theme'])
})

test.each([
  ['line', 'started'],
  ['missing', 'failed'],
])('replaying the voice "%s" tells that it %s, once the file has answered', async (file, expected) => {
  muteConsole('error')
  muteConsole('warn')
  const { history } = launch()
  let outcome = 'pending'
  history.replayVoice(file).then(
    () => (outcome = 'started'),
    () => (outcome = 'failed'),
  )
  await vi.advanceTimersByTimeAsync(FAKE_LOAD_MS - 1)
  expect(outcome).toBe('pending')
  await vi.advanceTimersByTimeAsync(1000)
  expect(outcome).toBe(expected)
})

test('a replayed voice and the voices of the story speak one at a time', async () => {
  const { engine, history, audio } = launch()
  const speak = [
    () => startLineVoice(engine, 'first-line'),
    () => history.replayVoice('replay'),
    () => history.replayVoice('next-replay'),
    () => startLineVoice(engine, 'next-line'),
  ]
  const heard: string[][] = []
  for (const start of speak) {
    void start()
    await vi.advanceTimersByTimeAsync(1000)
    heard.push(Object.keys(audio.heard()))
  }
  expect(heard).toEqual([['first-line'], ['replay'], ['next-replay'], ['next-line']])
})
