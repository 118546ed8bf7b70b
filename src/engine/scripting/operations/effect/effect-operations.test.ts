/*
 * Checks how effect operations act in the different ways of running them: which call reaches the
 * floating texts, whether a long fade lets go when the run ends, and which real objects a mask
 * asks for. The recording engine notes calls as a name followed by arguments, and can be given
 * answers for them.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import { expect, test, vi } from 'vitest'
import { OPCurtain } from './curtain'
import { OPHideAllFloatingText, OPHideFloatingText } from './hide-floating-text'
import { OPHideStageMask, OPShowStageMask } from './stage-mask'

test.each([
  [new OPHideFloatingText({ id: 'b' }), 'run', ['texts.requestExit', 'b']],
  [new OPHideFloatingText({ id: 'b' }), 'skip', ['texts.close', 'b']],
  [new OPHideAllFloatingText(), 'run', ['texts.requestExit']],
  [new OPHideAllFloatingText(), 'runImmediately', ['texts.close']],
] as const)('floating texts leave by their exit only in live play (%#)', (node, form, expected) => {
  const { engine, calls } = createRecordingEngine()
  void node[form](engine)
  expect(calls).toEqual([expected])
})

test.each([
  new OPCurtain('close', { duration: 5000 }),
  new OPShowStageMask(fake({ enterDuration: 5000 })),
  new OPHideStageMask({ exitDuration: 5000 }),
])('$type does not hold up the end of a run', async (node) => {
  // These answers never settle, so `run` can end only through the run-over signal that stopRun
  // raises.
  const never = new Promise(() => {})
  const answers = { 'curtain.start': never, 'mask.showMask': never, 'mask.hideMask': never }
  const { engine, stopRun } = createRecordingEngine(answers)
  const ended = vi.fn()
  void node.run(engine).then(ended)
  // Pending promise callbacks get their turn here; without it the next check would pass merely by
  // coming too early.
  await yieldToEventLoop()
  expect(ended).not.toHaveBeenCalled()
  stopRun()
  await yieldToEventLoop()
  expect(ended).toHaveBeenCalled()
})

test.each<[Partial<StageMaskDefinition>, boolean, boolean]>([
  [{ mode: 'overlay', scope: 'stage' }, false, false],
  [{ scope: 'stage' }, true, true],
  [{ scope: 'particles' }, true, false],
  [{ scope: 'characters' }, false, true],
  [{ scope: 'selected', targets: [{ kind: 'scene', sceneId: 'hall' }] }, true, false],
  [{ scope: 'selected', targets: [{ kind: 'character', characterId: 'mia' }] }, false, true],
])('a mask %j needs real scenes: %s, real characters: %s', (mask, scenes, characters) => {
  // The row is spread after the default mode, so the first row stays an overlay and the others
  // clip.
  const node = new OPShowStageMask(fake({ mode: 'clip', ...mask }))
  expect([node.requiresSceneMaterialization(), node.requiresCharacterMaterialization()]).toEqual([scenes, characters])
})
