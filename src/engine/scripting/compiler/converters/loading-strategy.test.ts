/*
 * Checks how a loadingStrategy block turns its authored list into preload resources. One character
 * and one scene serve as the project, and the list mixes entries that resolve with entries that
 * fail in three different ways. The block is compiled in manual mode, where the list counts, and
 * in auto mode, where it does not.
 */
import { block } from '@engine/testing/fixtures/blocks'
import { compileToData, projectOf, stillCharacter } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import { expect, test } from 'vitest'

/**
 * The second expression exists but has no image, which is a different failure from a name that is
 * not found.
 */
const expressions = [
  { name: 'smile', assetPath: 'smile.png' },
  { name: 'undrawn', assetPath: '' },
]
const project = projectOf(stillCharacter({ expressions, dialoguePortraitEnabled: true }), {
  getScenes: () => [{ id: 'gate', layers: [{ id: 'wall', assetPath: 'gate.png', distance: 1 }] }],
})

/**
 * The stale entries stand before the good ones of their kind, so a failure that ended the loop
 * would lose gate.png or smile.png.
 */
const resourcesJson = JSON.stringify([
  { kind: 'scene', sceneId: 'deleted' },
  { kind: 'scene', sceneId: 'gate' },
  { characterId: 'ann', expression: 'renamed' },
  { characterId: 'ann', expression: 'undrawn' },
  { characterId: 'ann', expression: 'smile' },
])

const compile = (mode: string) => compileToData(project, block('loadingStrategy', { mode, resourcesJson }))

test('a manual strategy lists its resources in order and leaves out only what is stale', () => {
  const error = muteConsole('error')
  // The smile entry yields two resources, one for the stage and one for the dialogue box.
  const resources = [
    { kind: 'texture', uri: 'gate.png' },
    { kind: 'texture', uri: 'smile.png' },
    { kind: 'dialogue-portrait', portrait: { uri: 'smile.png' } },
  ]
  expect(compile('manual')).toMatchObject([{ resources }])
  expect(error.mock.calls.map(([message]) => message)).toEqual([
    '[blocks-to-ops] 加载策略引用的场景不存在',
    '[blocks-to-ops] 加载策略引用的角色表情不存在',
    '[blocks-to-ops] 加载策略引用的立绘资源不可用',
  ])
})

test('an automatic strategy ignores the list', () => {
  expect(compile('auto')).toMatchObject([{ resources: [] }])
})
