import { yieldToEventLoop } from '@engine/base/signals'
import { muteConsole } from '@engine/testing/probes/console'
import { createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import { QEVObjectType } from '@engine/types/kinds'
import type { SceneData } from '@engine/types/scene'
import { describe, expect, test, vi } from 'vitest'
import { ScriptingRunAbortError } from '../../runtime/errors'
import { OPChangeCharacter } from '../character/change-character'
import { OPAddScene } from './add-scene'
import { OPAnimateSprite } from './animate-sprite'
import { OPChangeScene } from './change-scene'
import { OPDestroyScene } from './destroy-scene'

const scene: SceneData = { layers: { uri: 'hall.png' } }
const broken = () => Promise.reject(new Error('no picture'))
const BROKEN_STAGE = {
  'scene.changeScene': broken,
  'scene.addScene': broken,
  'scene.destroyScene': broken,
  'character.showCharacter': broken,
  'animation.animate': broken,
}

describe.each(['run', 'runImmediately', 'skip'] as const)('a failure in %s', (form) => {
  test.each([
    ['a scene change', new OPChangeScene({ ...scene, on_display_method: { extensionBlockType: 'a/b', params: {} } })],
    ['an awaited scene change', new OPChangeScene({ ...scene, wait_for_complete: true })],
    ['a scene removal', new OPDestroyScene()],
    ['a character', new OPChangeCharacter({ uri: 'mia.png' })],
    ['an animation', new OPAnimateSprite('gone', QEVObjectType.Character, {})],
  ])('of %s is logged and the story goes on', async (_, node) => {
    const errors = muteConsole('error')
    const { engine, calls } = createRecordingEngine(BROKEN_STAGE)
    await node[form](engine)
    await yieldToEventLoop()
    expect(errors).toHaveBeenCalledOnce()
    expect(calls.map(([member]) => member)).not.toContain('methods.runIfAvailable')
  })

  test('of an added scene reaches the preview', async () => {
    await expect(new OPAddScene(scene)[form](createRecordingEngine(BROKEN_STAGE).engine)).rejects.toThrow('no picture')
  })
})

test.each([
  ['fails', new Error('no gallery'), 1],
  ['is ended by a load', new ScriptingRunAbortError(), 0],
])('a method that follows a scene and %s', async (_, reason, errorCount) => {
  const errors = muteConsole('error')
  const { engine } = createRecordingEngine({ 'methods.runIfAvailable': () => Promise.reject(reason) })
  await new OPChangeScene({ ...scene, on_display_method: { extensionBlockType: 'a/b', params: {} } }).run(engine)
  await yieldToEventLoop()
  expect(errors).toHaveBeenCalledTimes(errorCount)
})

test.each<[Partial<SceneData>, boolean]>([
  [{}, false],
  [{ wait_for_complete: true }, true],
  [{ animated: false }, true],
  [{ transition_mode: 'cut' }, true],
])('a scene change with %o holds the story: %s', async (fields, holds) => {
  const { engine } = createRecordingEngine({ 'scene.changeScene': new Promise(() => {}) })
  const done = vi.fn()
  void new OPChangeScene({ ...scene, ...fields }).run(engine).then(done)
  await yieldToEventLoop()
  expect(done).toHaveBeenCalledTimes(holds ? 0 : 1)
})

test('every run of a scene change addresses the same scene and layers', async () => {
  const { engine, calls } = createRecordingEngine()
  const node = new OPChangeScene(scene)
  await node.run(engine)
  await node.runImmediately(engine)
  const [first, second] = calls.filter(([member]) => member === 'director.applyScene')
  expect(first).toEqual(second)
  expect(first?.[1]).toBe('qev_scene_main')
})

test('layers that share an id are all shown', () => {
  const layers = ['a', 'b', 'c'].map((uri) => ({ id: 'sky', uri }))
  expect(new OPChangeScene({ layers }).data.layers).toEqual([
    { id: 'sky', uri: 'a' },
    { id: 'sky-copy', uri: 'b' },
    { id: 'sky-copy-copy', uri: 'c' },
  ])
})

test('scenes preload their pictures, lighting maps and rule image once each', () => {
  const lit: SceneData = {
    layers: [{ uri: 'a', normal_uri: 'a-normal' }, { uri: 'b', depth_uri: 'b-depth' }, { uri: 'a' }],
    lighting: { enabled: true, ambient: 1, intensity: 1, color: '#ffffff', position: [0, 0, 1] },
    transition_mode: 'rule',
    transition_options: { rule_uri: ' rule ' },
  }
  expect(new OPChangeScene(lit).getPreloadURIs()).toEqual(['a', 'b', 'a-normal', 'b-depth', 'rule'])
  expect(new OPAddScene(lit).getPreloadURIs()).toEqual(['a', 'a-normal', 'b', 'b-depth', 'rule'])
  expect(new OPChangeScene({ layers: lit.layers }).getPreloadURIs()).toEqual(['a', 'b'])
})
