/*
 * Compiles authored blocks and plays them under a waiting strategy, to check that what was
 * preloaded is either used or given back. The runtime and sound system are real, while the audio,
 * the extension host and the clock are fakes. `play` starts the run without awaiting it, so each
 * test moves time forward itself and then inspects the players, screens and portrait images.
 */
import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { takePreparedDialoguePortraitImage } from '@engine/portraits/prepared-images'
import { fake } from '@engine/testing/fakes/fake'
import { FAKE_LOAD_MS, FakeAudio } from '@engine/testing/fakes/fake-audio'
import { block } from '@engine/testing/fixtures/blocks'
import { projectOf, stillCharacter, textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { ChapterBlock } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY, type UIExtensionHostApi } from '@engine/types/extension'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { convertBlocksToOPNodes } from '../compiler/compile'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const sound = (uri: string) => block('sound', { soundType: 'SE', soundId: uri, uri })
const wait = block('wait', { duration: 1000 })
const when = (id: string, ...arm: ChapterBlock[]) => [
  block('conditionStart', { expression: 'true' }, id),
  ...arm,
  block('conditionEnd'),
]

/** Compiled blocks under a waiting strategy, played by the real runtime and sound system. */
function play(...blocks: ChapterBlock[]) {
  const audio = new FakeAudio()
  const { engine, assets } = createTestEngine({
    parts: {
      ScriptingSystem: ENGINE_FACTORIES.ScriptingSystem,
      HistorySystem: ENGINE_FACTORIES.HistorySystem,
      VariableSystem: (owner) => new QEVVariableSystem(owner),
      SoundSystem: (owner) => new QEVSoundSystem(owner, audio),
    },
  })
  // Keeps the signal each screen was preloaded with, so that a test can see whether it was aborted
  // later.
  const screens = new Map<string, AbortSignal | undefined>()
  const host = fake<UIExtensionHostApi>({
    preloadVisualUI: async (binding, signal) => void screens.set(binding, signal),
  })
  engine.registerExtension(UI_EXTENSION_HOST_KEY, host)

  const runtime = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const project = projectOf(stillCharacter({ dialoguePortraitEnabled: true }))
  // The strategy block comes first, so it is installed before any of the blocks under test is
  // reached.
  runtime.addOPNode(convertBlocksToOPNodes([block('loadingStrategy', { execution: 'wait' }), ...blocks], project))
  const running = runtime.run()
  return { engine, runtime, running, audio, screens, assets: assets.api }
}

test('a sound starts at once with the player that was loaded for it, also after conditions', async () => {
  const { audio } = play(...when('outer', ...when('inner', wait), sound('knock')), sound('door'), wait)
  // Allows for two loads in turn: `door` is in view from the start, `knock` only once play has
  // entered the outer arm.
  await vi.advanceTimersByTimeAsync(FAKE_LOAD_MS * 2)
  expect(audio.loadedFiles()).toEqual(['door', 'knock'])
  // Half a load after the 1000 ms wait, a sound that had to be loaded afresh could not be heard
  // yet.
  await vi.advanceTimersByTimeAsync(1000 + FAKE_LOAD_MS / 2)
  expect(Object.keys(audio.heard())).toEqual(['door', 'knock'])
  // A third player would mean that a sound was loaded again instead of taking its prepared one.
  expect(audio.players).toHaveLength(2)
})

test.each(['stop', 'destroy'])('a %s gives back the sounds, screens and faces that were never used', async (end) => {
  vi.stubGlobal(
    'Image',
    class {
      /**
       * Decoding succeeds at once, so the faces are ready without a real image loader.
       */
      decode = async () => {}
      removeAttribute() {}
    },
  )
  const error = muteConsole('error')
  const line = (expression: string) =>
    textBlock('dialogue', 'Hi', { characterId: 'ann', showCharacter: true, expression })
  const screen = block('showExtensionUI', { target: 'ui:@shop/counter' })
  // The leading wait keeps play in front of the sound, the screen and both lines, so all of them
  // are preloaded but unused when the end comes.
  const game = play(wait, sound('door'), screen, line('calm'), line('smile'))
  const takeFace = (file: string) => takePreparedDialoguePortraitImage(game.assets, `/assets/${file}`)
  await vi.advanceTimersByTimeAsync(FAKE_LOAD_MS)
  expect(game.audio.loadedFiles()).toEqual(['door'])
  // Shows that faces were really prepared. Taking `calm.png` claims it, which leaves `smile.png`
  // as the unused one to look for after the end.
  expect(takeFace('calm.png')).toBeDefined()

  if (end === 'stop') game.runtime.stop()
  else game.engine.destroy()
  // The run must settle before the checks, and neither ending may make it reject.
  await game.running
  expect(game.audio.loadedFiles()).toEqual([])
  expect(game.screens.get('ui:@shop/counter')?.aborted).toBe(true)
  expect(takeFace('smile.png')).toBeUndefined()
  // Aborting unfinished preloads is part of a normal end and must not be logged as an error.
  expect(error).not.toHaveBeenCalled()
})
