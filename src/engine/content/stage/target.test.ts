/*
 * Checks how loose values become stage targets: single targets, the camera's setting, the JSON
 * text of a camera block and the selection of an object event. The fixtures are combined in
 * different orders and with a blank id, because the first usable entry decides which others stay.
 * Where toStrictEqual compares, a member set to undefined counts as a difference, so absent
 * settings must be left out altogether.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import {
  normalizeCameraTargetConfig,
  normalizeObjectEventTargetSelection,
  normalizeStageAnimationTarget,
  parseCameraObjectTargets,
} from './target'

const mio = { kind: 'character', characterId: 'mio' }
/**
 * A blank character id passes as a single target but is dropped from both camera lists, so this
 * fixture tells the two rules apart.
 */
const nobody = { kind: 'character', characterId: '' }
const scene = { kind: 'scene', sceneId: 'harbour' }
const layer = { kind: 'sceneLayer', sceneId: 'harbour', layerId: 'sea' }

const authored = {
  targets: ['scene'],
  objectTargets: [
    { ...mio, expressionName: 'smile', assetPath: ' mio.png ', sequence: { fps: 8 }, flipX: true },
    layer,
  ],
}

test('an empty record gives the defaults: no target and no setting', () => {
  expect(normalizeStageAnimationTarget({})).toBeUndefined()
  expect(normalizeCameraTargetConfig({})).toBeUndefined()
})

test('normalising twice changes nothing', () => {
  const once = normalizeCameraTargetConfig(authored)
  // The authored sequence names no frames, so the trimmed assetPath becomes its one frame.
  expect(once).toMatchObject({ objectTargets: [{ sequence: { frames: ['mio.png'], fps: 8 } }] })
  expect(normalizeCameraTargetConfig(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeCameraTargetConfig, authored)).toEqual([])
})

test.each([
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

// In the third row nobody goes for its blank id, which puts layer first. Then mio goes as a
// character and the second layer as a duplicate.
test.each([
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
  // The target is put in front although `targets` does not list it.
  expect(normalizeObjectEventTargetSelection({ target: mio, targets: [ren] })?.targets).toEqual([mio, ren])
})
