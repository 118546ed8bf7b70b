import { fake } from '@engine/testing/fakes/fake'
import { createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import type { CharacterPresentationHooks } from '@engine/types/character'
import { expect, test } from 'vitest'
import { OPChangeCharacter } from './change-character'

test.each([
  ['the variable names a skin', ' winter ', undefined, ['winter.png']],
  ['a lock outranks the variable', 'winter', 'summer', ['summer.png']],
  ['an unknown name gives the default', 'nobody', 'nothing', ['summer.png']],
  ['a blank picture falls back to the record and its frames', 'blank', undefined, ['1.png', '2.png']],
])('%s', (_, variable, lockedSkin, uris) => {
  const { engine } = createRecordingEngine({ 'variable.getValue': variable })
  const node = new OPChangeCharacter({
    uri: 'own.png',
    sequence: fake({ frames: ['1.png', '2.png'] }),
    runtimeSkin: {
      selection: { skins: ['summer', 'winter', 'blank'], defaultSkin: 'summer', variableKey: 'skin', lockedSkin },
      uris: { summer: 'summer.png', winter: 'winter.png', blank: ' ' },
    },
  })
  expect(node.getPreloadResources(engine)).toEqual(uris.map((uri) => ({ kind: 'texture', uri })))
})

test('the speaker portrait changes when the character does, also to none', async () => {
  const { engine, calls } = createRecordingEngine({
    'dialogue.prepareSpeakerPortrait': async () => 'prepared',
    'character.showCharacter': async (_: unknown, hooks: CharacterPresentationHooks) => {
      await hooks.ready
      hooks.commit()
    },
  })
  await new OPChangeCharacter({ uri: 'mia.png', synchronizedSpeakerPortrait: null }).run(engine)
  expect(calls[0]).toEqual(['dialogue.prepareSpeakerPortrait', null, expect.any(AbortSignal)])
  expect(calls.at(-1)).toEqual(['dialogue.commitPreparedSpeakerPortrait', 'prepared'])
})

test('the speaker portrait that comes with the character takes the crossfade', async () => {
  const { engine, calls } = createRecordingEngine()
  await new OPChangeCharacter({
    uri: 'mia.png',
    synchronizedSpeakerPortrait: fake({ uri: 'face.png' }),
    speakerPortraitTransition: { durationMs: 300 },
  }).run(engine)
  expect(calls[0]?.[1]).toEqual({ uri: 'face.png', transitionMs: 300 })
})

test('a run that ends while the speaker portrait loads leaves the box alone', async () => {
  const { engine, calls, abortRun } = createRecordingEngine({
    'dialogue.prepareSpeakerPortrait': (_: unknown, signal: AbortSignal) =>
      new Promise((resolve) => signal.addEventListener('abort', () => resolve('given up'))),
    'character.showCharacter': (_: unknown, hooks: CharacterPresentationHooks) => hooks.ready.then(hooks.commit),
  })
  const run = new OPChangeCharacter({ uri: 'mia.png', synchronizedSpeakerPortrait: null }).run(engine)
  abortRun()
  await run
  expect(calls.map(([member]) => member)).not.toContain('dialogue.commitPreparedSpeakerPortrait')
})
