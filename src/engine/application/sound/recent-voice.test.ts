import { fake } from '@engine/testing/fakes/fake'
import { FAKE_DURATION_MS, FAKE_LOAD_MS } from '@engine/testing/fakes/fake-audio'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestSound, LINE } from '@engine/testing/rigs/test-sound'
import type { DialogueSystemApi } from '@engine/types/dialogue'
import { expect, test } from 'vitest'

async function setUp(voice = LINE) {
  muteConsole('error')
  const box = { playingVoiceId: '' }
  const dialogue = fake<DialogueSystemApi>({
    getPlayingVoiceId: () => box.playingVoiceId,
    setPlayingVoiceId: (id) => void Object.assign(box, { playingVoiceId: id }),
  })
  const game = createTestSound({ parts: { DialogueSystem: () => dialogue } })
  await game.start(voice)
  return { ...game, box }
}

test.each([
  ['is still speaking', 1000],
  ['has ended', FAKE_DURATION_MS],
])('a voice that %s is replayed from its start, and counts as playing until its end', async (_, elapsedMs) => {
  const { sound, box, pass } = await setUp()
  await pass(elapsedMs)
  sound.replayRecentVoice()
  await pass(FAKE_LOAD_MS + 200)
  sound.replayRecentVoice()
  await pass(FAKE_LOAD_MS + 100)
  expect([box.playingVoiceId, sound.getSoundPlayback('VOCAL', 'line')?.positionMs]).toEqual(['line', 100])
  await pass(FAKE_DURATION_MS)
  expect(box.playingVoiceId).toBe('')
})

test.each(['missing file', 'stopped', 'unloaded before', 'cleared before'])(
  'a replay that cannot end does not hold auto mode: %s',
  async (reason) => {
    const { sound, audio, box, pass } = await setUp(reason === 'missing file' ? { ...LINE, uri: 'missing' } : LINE)
    await pass(FAKE_DURATION_MS)
    if (reason === 'unloaded before') sound.stopAndUnloadAll()
    if (reason === 'cleared before') sound.clearRecentVoice()
    sound.replayRecentVoice()
    await pass(FAKE_LOAD_MS)
    if (reason === 'stopped') sound.stopAllSoundsByType('VOCAL')
    await pass(1)
    expect([box.playingVoiceId, audio.heard()]).toEqual(['', {}])
  },
)

test('the end of a replay leaves a newer voice counted as playing', async () => {
  const { sound, box, pass } = await setUp()
  sound.replayRecentVoice()
  box.playingVoiceId = 'next'
  await pass(FAKE_LOAD_MS + FAKE_DURATION_MS)
  expect(box.playingVoiceId).toBe('next')
})
