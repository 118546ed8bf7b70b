/*
 * Tells dialogue lines on fake timers with fake audio, to check how voices, auto mode, portraits
 * and inline waits behave over time and across a save and load. Nothing moves until pass advances
 * the clock, so actions that need time are started first and awaited afterwards, if at all. The
 * shared setUp adds a press and a save-and-load step to the story rig.
 */
import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { OPDialogue } from '@engine/scripting/operations/dialogue/dialogue'
import { OPExecuteClosure } from '@engine/scripting/operations/execute-closure'
import { FAKE_DURATION_MS, FAKE_LOAD_MS, FakeAudio } from '@engine/testing/fakes/fake-audio'
import { muteConsole } from '@engine/testing/probes/console'
import { createSpokenStory } from '@engine/testing/rigs/spoken-story'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { ContentUIStatus } from '@engine/types/kinds'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { advanceDialogue } from './advance-line'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The async variant lets promise callbacks run between the timers. Without it, a step that awaits
 * something would not get to set its next timer.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

function setUp() {
  const audio = new FakeAudio()
  const story = createSpokenStory({ SoundSystem: (engine) => new QEVSoundSystem(engine, audio) })
  story.settings.textSpeed = story.settings.autoModeTextSpeed = 100
  const heard = () => Object.keys(audio.heard())
  // The advance is not awaited, because it may need the very time that is passed in the next line.
  const press = () => {
    void advanceDialogue(story.dialogue.controller)
    return pass(1000)
  }
  async function saveAndLoad(): Promise<void> {
    // Awaiting the reload here would hang, since the clock stands still until pass is called.
    const loading = story.engine.reloadFromArchive(await story.save())
    // A story that hangs is given a second to stop.
    await pass(1100)
    expect(await loading).toBe(true)
  }
  return { ...story, heard, press, saveAndLoad, autoDelayMs: story.scripting.getAutoModeInterval() }
}

test('auto mode hears a voice out, also one that is played again or begun anew by a load', async () => {
  const { tell, scripting, sound, shownText, heard, saveAndLoad, autoDelayMs } = setUp()
  tell({ text: 'One', voice: 'one' }, { text: 'Two' })
  await pass(FAKE_DURATION_MS / 2)
  await saveAndLoad()
  expect(heard()).toEqual(['one'])

  scripting.setAutoMode(true)
  await pass(FAKE_DURATION_MS / 2)
  sound.replayRecentVoice()
  // The replay starts the voice over, so the line is due after a full load, a full duration and
  // the auto delay. The checks fall 10 ms before and 10 ms after that moment.
  await pass(FAKE_LOAD_MS + FAKE_DURATION_MS + autoDelayMs - 10)
  expect(shownText()).toBe('One')
  await pass(20)
  expect(shownText()).toBe('Two')
})

test('a missing voice does not hold auto mode up', async () => {
  muteConsole('error')
  const { tell, scripting, shownText, autoDelayMs } = setUp()
  tell({ text: 'One', voice: 'missing' }, { text: 'Two' })
  await pass(10)
  scripting.setAutoMode(true)
  // There is no voice to wait for, so the auto delay and a second to spare are enough.
  await pass(autoDelayMs + 1000)
  expect(shownText()).toBe('Two')
})

// The second line is silent, and the setting decides whether the first voice sounds on beneath it.
// The third line brings a voice of its own, which replaces the first in both cases.
test.each([
  [false, ['one']],
  [true, []],
])('with stopVoiceOnNextDialogue %s a silent line leaves %j sounding; a voice ends any other', async (stops, left) => {
  const { tell, settings, heard, press, dialogue } = setUp()
  settings.stopVoiceOnNextDialogue = stops
  tell({ text: 'One', voice: 'one' }, { text: 'Two' }, { text: 'Three', voice: 'three' })
  await pass(1000)
  await press()
  expect(heard()).toEqual(left)
  expect(dialogue.getPlayingVoiceId() === '').toBe(stops)
  await press()
  expect(heard()).toEqual(['three'])
  expect(dialogue.isDialogueVoicePlaying()).toBe(true)
})

test('a game saved on a line that keeps the portrait before it shows that portrait when loaded', async () => {
  const { tell, press, saveAndLoad, dialogue, shownText } = setUp()
  const speakerPortrait: DialogueSpeakerPortrait = { uri: '', expression: 'smile' }
  // The second line holds no portrait itself, only the wish to keep the one before, so after a
  // load the portrait has to come from the save.
  tell({ text: 'One', speakerPortrait }, { text: 'Two', preserveSpeakerPortrait: true })
  await pass(1000)
  await press()
  expect(dialogue.controller.getSpeakerPortrait()).toEqual(speakerPortrait)

  await saveAndLoad()
  expect(shownText()).toBe('Two')
  expect(dialogue.controller.getSpeakerPortrait()).toEqual(speakerPortrait)
})

test('a line with markup is known again by what a save holds of it', async () => {
  const { engine, tell, save } = setUp()
  const data = { name: 'Ann', text: '[b]Look[/b] out[voice=look]' }
  tell(data)
  await pass(1000)
  const { currentSpeaker: speaker, currentDialogueContent: text } = await save()
  // An operation built anew from the same data has to give the same speaker and text as the save.
  // Comparing with the save itself ties the two forms together, whatever becomes of the markup.
  expect(new OPDialogue(data).getArchiveRestoreDialogueAnchor(engine)).toEqual({ speaker, text })
})

test('the line under a choice stands complete after a load, inline waits and all', async () => {
  const { engine, press, saveAndLoad, dialogue } = setUp()
  // Never resolves, and so holds the story after the line as an open choice would.
  const asksForEver = new OPExecuteClosure({ closure: () => new Promise(() => {}) })
  void engine.run([new OPDialogue({ text: 'One[wait] two[wait] three' }), asksForEver])
  await pass(1000)
  // Two presses pass the two inline waits, and the third leaves the line for the closure.
  for (let count = 0; count < 3; count++) await press()
  await saveAndLoad()
  // No press follows the load, so a line that stopped at its first wait again would not get here.
  expect(dialogue.getDialogueStatus()).toBe(ContentUIStatus.WaitingForInput)
})

test('the line that comes back under a choice is heard again, and not what was told over it', async () => {
  const { engine, tell, dialogue, sound, heard } = setUp()
  tell({ text: 'Where to?', voice: 'question' })
  await pass(1000)
  const bringBack = dialogue.keepLine()
  void new OPDialogue({ text: 'The phone rings.', voice: 'phone' }).runWithoutPause(engine)
  await pass(1000)
  void bringBack()
  // Long enough for the returned voice to load and play out, so that what is heard below comes
  // from the replay.
  await pass(FAKE_LOAD_MS + FAKE_DURATION_MS)
  sound.replayRecentVoice()
  await pass(FAKE_LOAD_MS)
  expect(heard()).toEqual(['question'])
})
