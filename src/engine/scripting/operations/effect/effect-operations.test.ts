import { fake } from '@engine/testing/fakes/fake'
import { createTestEngine } from '@engine/testing/test-engine'
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import { expect, test } from 'vitest'
import { getFloatingTextMap } from './floating-text-registry'
import { OPHideAllFloatingText, OPHideFloatingText } from './hide-floating-text'
import { OPShowStageMask } from './stage-mask'

test.each([
  [new OPHideFloatingText({ id: 'b' }), 'run', ['exit b']],
  [new OPHideFloatingText({ id: 'b' }), 'skip', ['close b']],
  [new OPHideFloatingText({ id: 'gone' }), 'run', []],
  [new OPHideAllFloatingText(), 'run', ['exit a', 'exit b']],
  [new OPHideAllFloatingText(), 'runImmediately', ['close a', 'close b']],
] as const)('floating texts leave by their exit only in live play (%#)', (node, form, expected) => {
  const { engine } = createTestEngine()
  const ended: string[] = []
  for (const id of ['a', 'b']) {
    getFloatingTextMap(engine).set(id, {
      requestExit: () => ended.push(`exit ${id}`),
      close: () => ended.push(`close ${id}`),
    })
  }
  void node[form](createTestEngine().engine)
  void node[form](engine)
  expect(ended).toEqual(expected)
})

test.each<[Partial<StageMaskDefinition>, boolean, boolean]>([
  [{ mode: 'overlay', scope: 'stage' }, false, false],
  [{ scope: 'stage' }, true, true],
  [{ scope: 'particles' }, true, false],
  [{ scope: 'characters' }, false, true],
  [{ scope: 'selected', targets: [{ kind: 'scene', sceneId: 'hall' }] }, true, false],
  [{ scope: 'selected', targets: [{ kind: 'character', characterId: 'mia' }] }, false, true],
])('a mask %j needs real scenes: %s, real characters: %s', (mask, scenes, characters) => {
  const node = new OPShowStageMask(fake({ mode: 'clip', ...mask }))
  expect([node.requiresSceneMaterialization(), node.requiresCharacterMaterialization()]).toEqual([scenes, characters])
})
