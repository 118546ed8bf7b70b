/*
 * Checks the director through its public calls and the snapshots it hands out, without a render
 * attached. Much of it counts publications, since listeners should hear of real changes and of a
 * combined change once. The rest covers leaving layers, the parsing of layer input, focus that
 * arrives before its character, and listeners that fail or unsubscribe during a round.
 */
import { createEmptySnapshot } from '@engine/content/stage/snapshot'
import { muteConsole } from '@engine/testing/probes/console'
import type { StageCharacterInput, StageLayerInput } from '@engine/types/stage'
import { expect, test, vi } from 'vitest'
import { StageDirector } from './stage-director'

const layer = (id: string, more?: Partial<StageLayerInput>) => ({ id, assetPath: `${id}.png`, distance: 1, ...more })

function show(director: StageDirector, id: string, more?: Partial<StageCharacterInput>): void {
  director.stageCharacter.showCharacter({ id, assetPath: `${id}.png`, cameraBound: true, ...more })
}

function publications(director: StageDirector, write: () => void): number {
  // The generation rises by one with each publication, so the difference is the number of
  // publications the write caused.
  const before = director.getSnapshot().generation
  write()
  return director.getSnapshot().generation - before
}

test('replaced layers leave under their own scene until they are finalised, or a seek drops them', () => {
  const director = new StageDirector()
  // Joining owner and id tells apart layers that share an id, such as the sky of scene a and that
  // of scene b.
  const leaving = () => director.getSnapshot().scene.leavingLayers.map((old) => `${old.ownerSceneId}/${old.id}`)
  director.applyScene('a', [layer('sky'), layer('hill')])
  director.applyScene('b', [layer('sky')])
  director.applyScene('c', [])
  expect(leaving()).toEqual(['a/sky', 'a/hill', 'b/sky'])

  expect(publications(director, () => director.finalizeLeave(['unknown']))).toBe(0)
  // Finalising goes by layer id alone, so one call drops both a/sky and b/sky.
  director.finalizeLeave(['sky'])
  expect(leaving()).toEqual(['a/hill'])
  director.replaceSceneForSeek('d', [layer('sea')])
  expect(leaving()).toEqual([])
})

// Spaces around the numbers are accepted, a part that is no number counts as 0, and an offset
// without exactly two parts falls back to 0 for both. A distance of 0 or NaN becomes 1.
test.each([
  [{ offset: '( 10% , -5 )' }, { offsetXPercent: 10, offsetYPercent: -5 }],
  [{ offset: '(left, 2%)' }, { offsetXPercent: 0, offsetYPercent: 2 }],
  [{ offset: '(1,2,3)' }, { offsetXPercent: 0, offsetYPercent: 0 }],
  [{ distance: 0 }, { distance: 1 }],
  [{ distance: Number.NaN }, { distance: 1 }],
])('a layer given as %o holds %o', (input, expected) => {
  const director = new StageDirector()
  director.applyScene('a', [layer('sky', input)])
  expect(director.getSnapshot().scene.layers[0]).toMatchObject(expected)
})

test('only a changed character is published, and goes to the end of the list', () => {
  const director = new StageDirector()
  const ids = () => director.getSnapshot().characters.map(({ id }) => id)
  show(director, 'ann')
  show(director, 'bo')
  // The string '1' amounts to the distance ann already has, so nothing is published.
  expect(publications(director, () => show(director, 'ann', { cameraDistance: '1' }))).toBe(0)
  show(director, 'ann', { expression: 'sad' })
  expect(ids()).toEqual(['bo', 'ann'])

  // A show that is not camera-bound takes the character out of the snapshot instead of updating
  // it.
  show(director, 'bo', { cameraBound: false })
  expect(ids()).toEqual(['ann'])
  expect(publications(director, () => director.stageCharacter.hideCharacter('all'))).toBe(1)
  expect(publications(director, () => director.stageCharacter.hideCharacter('all'))).toBe(0)
})

// The last column is the strength ann ends up with. Undefined means that the waiting strength of 7
// was replaced or dropped before she was shown.
test.each<[string, (director: StageDirector) => void, number | undefined]>([
  ['nothing', () => {}, 1],
  ['a default focus', (director) => director.setCharacterFocus({ characterIds: ['ann'] }), undefined],
  ['an unbound show', (director) => show(director, 'ann', { cameraBound: false }), undefined],
  ['hiding everybody', (director) => director.stageCharacter.hideCharacter(), undefined],
  ['a reset', (director) => director.reset(), undefined],
])('a focus set ahead of its character, with %s in between', (_, between, strength) => {
  const director = new StageDirector()
  director.setCharacterFocus({ characterIds: ['ann'], centerStrength: 7 })
  between(director)
  show(director, 'ann')
  expect(director.getSnapshot().characters[0]?.focus?.centerStrength).toBe(strength)
})

test('focus batches publish once and share what they leave alone', () => {
  const director = new StageDirector()
  for (const id of ['ann', 'bo', 'cy']) show(director, id)
  const before = director.getSnapshot()
  // The id without a character does not stop the batch from reaching ann and bo.
  const inputs = ['ann', 'bo', 'absent'].map((id) => ({ characterIds: [id], focusScale: 2 }))
  expect(publications(director, () => director.setCharacterFocusBatch(inputs))).toBe(1)
  expect(publications(director, () => director.setCharacterFocusBatch(inputs))).toBe(0)
  // An undefined field in a patch leaves the old value, so offsetX stays 0.
  const patch = { zoom: 2, offsetX: undefined }
  // The focus is the same as before, so the zoom alone makes this a change.
  expect(publications(director, () => director.commitCharacterFocusAndPortraitCamera(inputs, patch))).toBe(1)

  const after = director.getSnapshot()
  expect(after.portraitCamera).toMatchObject({ zoom: 2, offsetX: 0 })
  // Comparing by identity shows that the untouched character and scene are shared between
  // snapshots, not copied.
  expect(after.characters[2]).toBe(before.characters[2])
  expect(after.scene).toBe(before.scene)
  director.reset()
  expect(director.getSnapshot()).toEqual(createEmptySnapshot())
})

test('a failing listener disturbs nobody, and one removed during the round is not called', () => {
  const director = new StageDirector()
  const logged = muteConsole('error')
  const [removed, last] = [vi.fn(), vi.fn()]
  // This listener may name remove before its declaration because it first runs at resetRealCamera
  // below.
  director.onChange(() => {
    remove()
    throw new Error('broken')
  })
  const remove = director.onChange(removed)
  director.onChange(last)
  director.resetRealCamera()
  expect([logged, removed, last].map((spy) => spy.mock.calls.length)).toEqual([1, 0, 1])
})
