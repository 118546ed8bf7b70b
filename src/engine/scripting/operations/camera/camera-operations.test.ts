import { normalizeStageAnimationClip } from '@engine/content/stage/clip'
import { createRecordingEngine, type RecordedCall } from '@engine/testing/rigs/recording-engine'
import type { QEVEngine } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { expect, test } from 'vitest'
import { OPCamera } from './camera'
import { stageAnimationGlobalCameraFields } from './handover'
import { OPShakeCamera } from './shake-camera'
import { OPStageAnimation } from './stage-animation'

const track = (target: object, property: string, rest?: object) => ({
  target,
  property,
  keyframes: [{ value: 2 }],
  ...rest,
})
const clipOf = (tracks: object[], events: object[] = []) =>
  normalizeStageAnimationClip({ duration: 400, tracks, events })

const clip = clipOf([track({ kind: 'camera' }, 'zoom')])
const shake = { amplitude: 8, frequency: 10, duration: 300 }
const ann = { kind: 'character', characterId: 'ann' }
const scene = { kind: 'scene', sceneId: 'hall' }
const bind: RecordedCall[] = [['character.bindCharactersToCamera']]
const prepare: RecordedCall = ['animation.invalidateStageAnimationPreviewForExternalCameraAuthor']
const endless = new Promise(() => {})
const move = new OPCamera({ zoom: 2, duration: 500, easing: 'easeIn' })

test.each<[string, OPNode, live: RecordedCall[], replayed: RecordedCall[]]>([
  [
    'a move binds the characters',
    move,
    [prepare, ...bind, ['director.applyCamera', { zoom: 2 }, { duration: 500, easing: 'easeIn', owner: move }]],
    [prepare, ...bind, ['director.applyCamera', { zoom: 2 }]],
  ],
  [
    'a move of the scene in which nothing glides takes only its own fields',
    new OPCamera({ zoom: 2, targets: ['scene'], duration: 500, tweenFields: ['offsetX'] }),
    [prepare, ['director.applyCamera', { zoom: 2, targets: ['scene'] }, expect.anything()]],
    [prepare, ['director.applyCamera', { zoom: 2, targets: ['scene'] }]],
  ],
  [
    'a lens effect binds nobody',
    new OPCamera({ blurAmount: 1 }),
    [prepare, ['director.applyCamera', { blurAmount: 1 }]],
    [prepare, ['director.applyCamera', { blurAmount: 1 }]],
  ],
  [
    'the targets and the binding of a shake outlast it',
    new OPShakeCamera({ ...shake, targets: ['characters'] }),
    [prepare, ...bind, ['director.shakeCamera', { ...shake, targets: ['characters'] }]],
    [...bind, ['director.applyCamera', { targets: ['characters'] }]],
  ],
  ['a shake without amplitude does nothing', new OPShakeCamera({ ...shake, amplitude: 0, targets: ['scene'] }), [], []],
  [
    'a clip is sampled afresh',
    new OPStageAnimation({ id: 'c', clip }),
    [['animation.playStageAnimation', { id: 'c', clip }]],
    [
      ['animation.resetStageAnimationPreview', 'c'],
      ['animation.sampleStageAnimation', 'c', clip, 400, { isPartOfStory: true }],
    ],
  ],
])('%s', async (_, node, live, replayed) => {
  const { engine, calls } = createRecordingEngine()
  await node.run(engine)
  expect(calls.splice(0)).toEqual(live)
  await node.runImmediately(engine)
  expect(calls).toEqual(replayed)
})

/** Whether the story cannot go on at once. */
function holdsStory(node: OPNode, engine: QEVEngine): Promise<unknown> {
  const held = new Promise((resolve) => setTimeout(resolve, 0, true))
  return Promise.race([Promise.resolve(node.run(engine)).then(() => false), held])
}

test.each<[OPNode, boolean]>([
  [new OPCamera({ zoom: 2, duration: 9 }), true],
  [new OPCamera({ zoom: 2, duration: 9, waitForComplete: false }), false],
  [new OPShakeCamera(shake), true],
  [new OPShakeCamera({ ...shake, waitForComplete: false }), false],
  [new OPStageAnimation({ id: 'c', clip, loop: 3 }), true],
  [new OPStageAnimation({ id: 'c', clip, waitForComplete: false }), false],
  [new OPStageAnimation({ id: 'c', clip, loop: Infinity, waitForComplete: true }), false],
])('node %# holds the story: $1', async (node, holds) => {
  const { engine } = createRecordingEngine({
    'director.applyCamera': endless,
    'director.shakeCamera': endless,
    'animation.playStageAnimation': endless,
  })
  expect(await holdsStory(node, engine)).toBe(holds)
})

test.each([
  [
    clipOf([track(scene, 'x'), track(scene, 'scaleX'), track(scene, 'blurAmount')]),
    ['offsetX', 'targets', 'zoom'],
    false,
  ],
  [clipOf([track(ann, 'x'), track({ kind: 'camera' }, 'zoom', { muted: true })]), [], true],
  [
    clipOf([track(ann, 'blurAmount')], [{ type: 'cameraPatch', patch: { colorToneMode: 'sepia' } }]),
    ['colorToneMode'],
    false,
  ],
  [clipOf([], [{ type: 'sceneCue', sceneId: 'hall', resetCamera: true, layers: [{ uri: 'a.png' }] }]), ['*'], false],
  [clipOf([], [{ type: 'sceneCue', sceneId: 'hall', resetCamera: true }]), [], false],
])('clip %# writes the camera fields $1 and needs character sprites: $2', (clip, fields, needsCharacters) => {
  expect([...stageAnimationGlobalCameraFields(clip)]).toEqual(fields)
  expect(new OPStageAnimation({ id: 'c', clip }).requiresCharacterMaterialization()).toBe(needsCharacters)
})
