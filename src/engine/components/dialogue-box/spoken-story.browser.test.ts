/*
 * Tells spoken lines through the engine's own sound system and measures the level that reaches the
 * speakers. Audio runs in real time here, so the tests poll for what they expect instead of moving
 * a clock.
 */
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { fake } from '@engine/testing/fakes/fake'
import { listenToSpeakers, toneAddress } from '@engine/testing/probes/speakers'
import { createSpokenStory } from '@engine/testing/rigs/spoken-story'
import { ContentUIStatus } from '@engine/types/kinds'
import { expect, test, vi } from 'vitest'
import { advanceDialogue } from './advance-line'

const PATIENCE = { timeout: 15_000, interval: 10 }
const BEAT = { beatMs: 200, openRatio: 0.9 }

function setUp() {
  const speakers = listenToSpeakers()
  const story = createSpokenStory({
    SoundSystem: ENGINE_FACTORIES.SoundSystem,
    // Hands addresses through unchanged and fetches them, so a tone address loads like any voice
    // file.
    AssetsServerSystem: () =>
      fake({ getURL: (uri) => uri, toArrayBuffer: async (uri) => (await fetch(uri)).arrayBuffer() }),
  })
  return { ...story, speakers }
}

test('a voice is heard, moves the mouth of its speaker alone, and hands over to auto mode when it ends', async () => {
  const { tell, speakers, dialogue, scripting, shownText } = setUp()
  tell({ text: 'Hi', characterId: 'mia', voice: toneAddress(3) }, { text: 'Next' })
  await expect.poll(speakers.level, PATIENCE).toBeGreaterThan(0.5)
  // The interval is tiny, so what holds the next line back is the voice.
  scripting.setAutoMode(true, 1)

  await expect
    .poll(() => dialogue.sampleCharacterLipSync('mia', BEAT), PATIENCE)
    .toMatchObject({ openness: expect.toSatisfy((openness: number) => openness > 0.5) })
  expect(dialogue.sampleCharacterLipSync('leo', BEAT)).toBeNull()
  expect(shownText()).toBe('Hi')

  await expect.poll(shownText, PATIENCE).toBe('Next')
  expect(dialogue.isCharacterSpeaking('mia')).toBe(false)
})

test('blips sound with the glyphs as they appear, and not for those that a press shows at once', async () => {
  const { tell, speakers, dialogue, sound } = setUp()
  const blips = vi.spyOn(sound, 'playDialogueVoiceBlip')
  // At 600 glyphs the line is still being typed when the press comes.
  const text = 'abc'.repeat(200)
  tell({ text: `[b]${text}[/b]`, speed: 60, voiceBlip: { preset: 'custom' } })
  await expect.poll(speakers.level, PATIENCE).toBeGreaterThan(0.02)

  // Counted right before the press. A blip for any glyph shown at once would make the joined
  // glyphs longer than this, and one for the markup would make them differ from the plain text.
  const typed = blips.mock.calls.length
  void advanceDialogue(dialogue.controller)
  await expect.poll(() => dialogue.getDialogueStatus(), PATIENCE).toBe(ContentUIStatus.WaitingForInput)
  await expect.poll(speakers.level, PATIENCE).toBeLessThan(0.001)
  expect(blips.mock.calls.map(([, { glyph }]) => glyph).join('')).toBe(text.slice(0, typed))
})
