import { expect, test } from 'vitest'
import { normalizeCameraPatch, normalizeObjectCameraPatch } from './camera-patch'
import {
  normalizeCameraTargetConfig,
  normalizeObjectEventTargetSelection,
  normalizeStageAnimationTarget,
  parseCameraObjectTargets,
} from './target'

const mio = { kind: 'character', characterId: 'mio' }
const nobody = { kind: 'character', characterId: '' }
const scene = { kind: 'scene', sceneId: 'harbour' }
const layer = { kind: 'sceneLayer', sceneId: 'harbour', layerId: 'sea' }

test.each([
  [{}, undefined],
  [{ kind: 'camera', sceneId: 'x' }, { kind: 'camera' }],
  [{ kind: 'scene', sceneId: '' }, undefined],
  [
    { kind: 'sceneLayer', sceneId: '', layerId: 'sea' },
    { kind: 'sceneLayer', layerId: 'sea' },
  ],
  [
    { ...nobody, assetPath: ' mio.png ', flipX: false, spine: {} },
    { ...nobody, assetPath: 'mio.png', flipX: false },
  ],
])('the target %j', (value, expected) => expect(normalizeStageAnimationTarget(value)).toStrictEqual(expected))

test.each([
  [{}, undefined],
  [{ selectionPending: true }, { targets: [], selectionPending: true }],
  [{ targets: ['characters', 'ui', 'characters'] }, { targets: ['characters'] }],
  [{ objectTargets: [nobody, layer, mio, layer, scene] }, { targets: [], objectTargets: [layer, scene] }],
  [{ objectTargets: [mio, layer] }, { targets: [], objectTargets: [mio] }],
])('the camera target setting %j', (value, expected) =>
  expect(normalizeCameraTargetConfig(value)).toStrictEqual(expected),
)

test.each([
  ['[', []],
  [JSON.stringify(mio), []],
  [JSON.stringify([nobody, { ...mio, flipX: true }, scene, mio]), [mio]],
])('the objects of a camera block: %s', (text, expected) =>
  expect(parseCameraObjectTargets(text)).toStrictEqual(expected),
)

test('an event selects its target first, then others of its kind', () => {
  const ren = { ...mio, characterId: 'ren' }
  expect(normalizeObjectEventTargetSelection({ target: mio, targets: [mio, scene] })).toStrictEqual({ target: mio })
  expect(normalizeObjectEventTargetSelection({ target: mio, targets: [ren] })?.targets).toEqual([mio, ren])
})

test.each([
  [{ zoom: 2, targets: ['ui'], godrayParallel: 'yes' }, {}],
  [
    { speedLinesMode: 'vertical', speedLinesAngle: '10' },
    { speedLinesMode: 'directional', speedLinesAngle: 90 },
  ],
  [
    { speedLinesMode: 'horizontal', speedLinesAngle: 200 },
    { speedLinesMode: 'directional', speedLinesAngle: 180 },
  ],
  [
    { godrayParallel: 'false', lutPreset: ' dusk ' },
    { godrayParallel: false, lutPreset: ' dusk ' },
  ],
])('the camera patch %j', (value, expected) => expect(normalizeCameraPatch(value)).toStrictEqual(expected))

test('an object patch has no scope and trims its colour table', () => {
  expect(normalizeObjectCameraPatch({ targets: ['scene'], lutPreset: ' dusk ' })).toStrictEqual({ lutPreset: 'dusk' })
})
