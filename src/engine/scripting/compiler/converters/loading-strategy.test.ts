import { muteConsole } from '@engine/testing/recording-engine'
import type { ChapterCompileContext } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { OPChangeCharacter } from '../../operations/character/change-character'
import { OPChangeScene } from '../../operations/stage/change-scene'
import { convertBlocksToOPNodesWithMap } from '../compile'
import { block } from '../test-blocks'
import { createLoadingStrategyConverter } from './loading-strategy'

const context: ChapterCompileContext = {
  dataSource: {
    getScenes: () => [{ id: 'gate' }],
    getCharacters: () => [
      { id: 'ann', name: 'Ann', expressions: ['smile', 'huge'].map((name) => ({ name, assetPath: '' })) },
    ],
  },
}

const convert = createLoadingStrategyConverter({
  scene: ({ props }) => new OPChangeScene({ layers: [{ uri: `${props?.sceneId}.png` }] }),
  showCharacter: ({ props }) => new OPChangeCharacter({ uri: `${props?.expression}.png` }),
  speakerPortrait(_character, { name }) {
    if (name === 'huge') throw new Error('PORTRAIT_CANVAS_TOO_LARGE')
    return { uri: 'face.png', expression: name }
  },
})

const resourcesJson = JSON.stringify([
  { kind: 'scene', sceneId: 'deleted' },
  { kind: 'scene', sceneId: 'gate' },
  { characterId: 'ann', expression: 'renamed' },
  { characterId: 'ann', expression: 'huge' },
  { characterId: 'ann', expression: 'smile' },
])

const compile = (mode: string) =>
  convert(block('loadingStrategy', { mode, resourcesJson }), context, {}, convertBlocksToOPNodesWithMap)

test('a manual strategy lists its resources in order and leaves out only what is stale', () => {
  const error = muteConsole('error')
  const resources = [
    { kind: 'texture', uri: 'gate.png' },
    { kind: 'texture', uri: 'huge.png' },
    { kind: 'texture', uri: 'smile.png' },
    { kind: 'dialogue-portrait', portrait: { uri: 'face.png' } },
  ]
  expect(compile('manual')).toMatchObject({ data: { resources } })
  expect(error.mock.calls.map(([message]) => message)).toEqual([
    '[blocks-to-ops] 加载策略引用的场景不存在',
    '[blocks-to-ops] 加载策略引用的角色表情不存在',
    '[blocks-to-ops] PORTRAIT_CANVAS_TOO_LARGE',
  ])
})

test('an automatic strategy ignores the list', () => {
  expect(compile('auto')).toMatchObject({ data: { resources: [] } })
})
