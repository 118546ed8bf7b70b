import { CAMERA, character, clipOf, layer, scene, track } from '@engine/testing/fixtures/clips'
import { createClipStage } from '@engine/testing/rigs/clip-stage'
import { describe, expect, test, vi } from 'vitest'

const [ANN, BOB] = [character('ann'), character('bob')]
const RELATIVE = { valueMode: 'cameraRelative' }
const STREET = { type: 'sceneCue', sceneId: 'street', transitionMode: 'cut', layers: [{ id: 'sky', uri: 'sky.png' }] }

describe.each([false, true])('characters with cameraBound %s', (cameraBound) => {
  test.each([
    ['ease from where they stand', track(ANN, 'x', { 1000: 300 }), { x: 200 }, { x: 500 }],
    ['move by the same amount', track([ANN, BOB], 'x', { 1000: 300 }), { x: 200 }, { x: 600 }],
    ['scale in proportion, and stay flipped', track([ANN, BOB], 'scaleX', { 500: 3 }), { scaleX: 3 }, { scaleX: -6 }],
    ['take a width', track([ANN, BOB], 'width', { 1000: 300 }), { scaleX: 2 }, { scaleX: -4 }],
    ['take a height', track(ANN, 'height', { 1000: 300 }), { scaleY: 2 }, { scaleY: 2 }],
    ['share an opacity', track([ANN, BOB], 'alpha', { 1000: 0 }), { alpha: 0.5 }, { alpha: 0.5 }],
    ['turn by degrees', track(ANN, 'rotation', { 0: 0, 500: 180, 1000: 0 }), { rotation: Math.PI }, { rotation: 0 }],
    ['move against a pan', track([ANN, BOB], 'x', { 1000: 100 }, RELATIVE), { x: 50 }, { x: 450 }],
    ['grow with a zoom', track([ANN, BOB], 'scaleY', { 1000: 2 }, RELATIVE), { scaleY: 1.5 }, { scaleY: 3 }],
  ])('%s', async (_, moves, ann, bob) => {
    const { show, sample, picture, director } = await createClipStage()
    await show('ann', 100, { cameraBound })
    await show('bob', 500, { cameraBound, flipX: true, size: '(200,200)' })
    await sample(clipOf(moves), 500)
    director.renderNow()
    expect(picture()).toMatchObject({ ann, bob })
  })
})

const patch = (time: number, patch: object) => ({ type: 'cameraPatch', time, patch })
const ZOOM = track(CAMERA, 'zoom', { 1000: 3 })
const ROOM_X = track(scene('room'), 'x', { 1000: 200 })

test.each([
  ['a camera track frames the whole stage', [ZOOM], { zoom: 2, targets: ['scene', 'characters'] }],
  ['a due patch names the targets', [ZOOM, patch(500, { targets: ['characters'] })], { targets: ['characters'] }],
  ['a later patch does not', [ZOOM, patch(501, { targets: ['characters'] })], { targets: ['scene', 'characters'] }],
  [
    'a scene track frames the scene',
    [ROOM_X, patch(0, { targets: ['characters'] })],
    { offsetX: 100, targets: ['scene'] },
  ],
  ['a scene track wins a shared field', [ROOM_X, track(CAMERA, 'offsetX', { 0: 7 })], { offsetX: 100 }],
  ['the track of another scene is left out', [track(scene('street'), 'x', { 0: 9 })], { offsetX: 0 }],
  ['a scene that has gone gives the camera back', [ROOM_X, { ...STREET, time: 400 }], { offsetX: 0 }],
])('%s', async (_, items, expected) => {
  const { director, play, frameAfter, camera } = await createClipStage()
  await director.applyCamera({ targets: [] })
  play(clipOf(...items))
  await frameAfter(400)
  await frameAfter(100)
  expect(camera()).toMatchObject(expected)
})

test('a frame projects the stage once, however much it moves', async () => {
  const { show, play, frameAfter, director } = await createClipStage()
  await show('ann', 100, { cameraBound: true })
  play(
    clipOf(ZOOM, track(ANN, 'x', { 1000: 0 }), track([layer('room', 'wall'), layer('room', 'desk')], 'y', { 1000: 9 })),
  )
  const projected = vi.fn()
  director.onProjected(projected)
  await frameAfter(16)
  expect(projected).toHaveBeenCalledOnce()
})

test('a layer that a scene cue brings eases from the frame that first finds it', async () => {
  const { play, frameAfter, layerSprite } = await createClipStage()
  play(clipOf({ ...STREET, time: 500 }, track(layer('street', 'sky'), 'x', { 1000: 1360 })))
  await frameAfter(500)
  await frameAfter(100)
  expect(layerSprite('street', 'sky')?.x).toBe(960)
  await frameAfter(200)
  expect(layerSprite('street', 'sky')?.x).toBe(1160)
})

test('a scene that a cue brings moves from then on, also while the camera sorts the characters', async () => {
  const { show, play, frameAfter, camera } = await createClipStage()
  await show('ann', 100, { cameraBound: true })
  play(clipOf({ ...STREET, time: 500 }, track(scene('street'), 'x', { 1000: 100 })))
  await frameAfter(500)
  await frameAfter(100)
  const begun = camera().offsetX
  await frameAfter(200)
  expect([begun, camera().offsetX]).toEqual([0, 50])
})

describe('object shakes', () => {
  const shake = (target: object, axis = 'x') => ({ type: 'objectShake', target, duration: 500, frequency: 1, axis })
  /** The default amplitude of 8 at the top of the first swing, half-way through the fall-off. */
  const SWING = 4

  test('add up on top of a track, and leave the sprite where the track has it', async () => {
    const { show, play, frameAfter, sprite } = await createClipStage()
    await show('ann', 0)
    play(clipOf(shake(ANN), shake(ANN), track(ANN, 'x', { 1000: 100 })))
    await frameAfter(250)
    expect(sprite('ann')).toMatchObject({ x: 25, rawSprite: { x: 25 + 2 * SWING, y: 0 } })
    await frameAfter(250)
    expect(sprite('ann').x).toBe(50)
  })

  test.each([
    ['room', SWING],
    ['street', 0],
  ])('of the scene %s move the shown layers by %i, until the clip is cancelled', async (sceneId, offset) => {
    const { play, frameAfter, layerSprite, clips } = await createClipStage()
    const places = () => ['wall', 'desk'].map((id) => layerSprite('room', id)?.rawSprite.x)
    const [clean = 0] = places()
    play(clipOf(shake(scene(sceneId))))
    await frameAfter(250)
    expect(places()).toEqual([clean + offset, clean + offset])
    clips.cancelStageAnimation()
    expect(places()).toEqual([clean, clean])
  })
})

test('lens tracks and patches reach only their object, and stop at a camera reset', async () => {
  const { show, play, frameAfter, lenses, camera, director, sprite } = await createClipStage()
  await show('ann', 0)
  const tone = { type: 'objectCameraPatch', time: 200, target: ANN, patch: { colorToneMode: 'sepia' } }
  play(clipOf(track(ANN, 'vignetteIntensity', { 1000: 1 }), tone, track(ANN, 'x', { 1000: 100 })), { loop: 2 })
  const lens = () => lenses.get('stage-animation:character:ann')
  await frameAfter(500)
  expect(lens()).toMatchObject({ vignetteIntensity: 0.5, colorToneMode: 'sepia', targets: ['characters'] })
  expect(camera().vignetteIntensity).toBe(0)
  await frameAfter(600)
  expect(lens()).toMatchObject({ vignetteIntensity: 0.1, colorToneMode: 'none' })

  await director.resetCamera()
  lenses.clear()
  await frameAfter(400)
  expect([lens(), sprite('ann').x]).toEqual([undefined, 50])
})
