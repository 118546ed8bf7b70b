import { normalizeCharacterPosePatch } from '@engine/content/character/pose-patch'
import { createMovingCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterShowData } from '@engine/types/character'
import { Container } from 'pixi.js'
import { describe, expect, test, vi } from 'vitest'

const GLIDE = { enabled: true, durationMs: 320, easing: 'linear', waitForComplete: false } as const
const POSE = { x: 50, y: 50, depth: 3, scale: 2, rotation: 90, alpha: 0 }
const POSED = { x: 960, y: 540, scaleX: 10.8, rotation: Math.PI / 2, alpha: 0 }
const HALFWAY = { x: 480, y: 270, scaleX: 8.1, rotation: Math.PI / 4, alpha: 0.5 }

/** Ann stands in the corner at scale 5.4. */
async function setUp(cameraBound: boolean) {
  const stage = await createMovingCharacterStage()
  const show = (data: CharacterShowData) =>
    stage.characters.showCharacter({ id: 'ann', uri: 'calm.png', animated: false, cameraBound, ...data })
  await show({ position: '(0,0)', heightRatio: 0.5 })
  return { ...stage, show, controller: stage.characters.controller }
}

type Stage = Awaited<ReturnType<typeof setUp>>

test('numbers may be written as text, and what is out of range is mended or dropped', () => {
  const authored = { x: '50', y: '', depth: 0, scale: -1, alpha: 1.5, layer: 2.6, rotation: null }
  expect(normalizeCharacterPosePatch(authored)).toEqual({ x: 50, alpha: 1, layer: 3 })
})

describe.each([true, false])('camera-bound: %s', (cameraBound) => {
  test('every channel glides, and the show may wait for them', async () => {
    const { show, picture, director, pass } = await setUp(cameraBound)
    const done = vi.fn()
    void show({ pose: POSE, placementTransition: { ...GLIDE, waitForComplete: true } }).then(done)
    await pass(160)
    expect(picture().ann).toMatchObject(HALFWAY)
    expect(director.getSnapshot().characters[0]?.cameraDistance).toBe(cameraBound ? 2 : undefined)
    expect(done).not.toHaveBeenCalled()
    await pass(160)
    expect(picture().ann).toMatchObject(POSED)
    expect(done).toHaveBeenCalled()
  })

  test.each<[string, (stage: Stage) => unknown, object]>([
    ['a later pose takes only its channels', ({ show }) => show({ pose: { x: 0 } }), { ...POSED, x: 0 }],
    [
      'a preset position takes the place',
      ({ show }) => show({ position: '(9,9)', heightRatio: 0.5 }),
      { ...POSED, x: 9, y: 9 },
    ],
    [
      'a replayed entry ends at the pose',
      ({ show }) => show({ animated: true, replayEntryMotion: true, pose: {} }),
      { x: 960, y: 540 },
    ],
    ['a seek completes it', ({ characters }) => characters.beginSeekCharacterTransaction(), POSED],
    ['a reset stops it', ({ characters }) => characters.cancelAllPortraitMotionAnimations(), HALFWAY],
  ])('halfway to a pose, %s', async (_, interrupt, expected) => {
    const stage = await setUp(cameraBound)
    await stage.show({ pose: POSE, placementTransition: GLIDE })
    await stage.pass(160)
    await interrupt(stage)
    await stage.pass(400)
    expect(stage.picture().ann).toMatchObject(expected)
  })

  test.each(['skipMode', 'inSeek'] as const)('a pose stands at once with %s', async (mode) => {
    const { show, picture, scripting } = await setUp(cameraBound)
    scripting[mode] = true
    await show({ pose: POSE, placementTransition: { ...GLIDE, waitForComplete: true } })
    expect(picture().ann).toMatchObject(POSED)
  })

  test('a preview is measured back in the author’s units, and is not remembered', async () => {
    const { controller, sprite } = await setUp(cameraBound)
    controller.poses.preview('ann', POSE)
    expect(controller.listCharacterPoseBoxes()).toEqual([
      {
        id: 'ann',
        local: expect.objectContaining({ width: 100, height: 100 }),
        matrix: expect.objectContaining({ b: 10.8, tx: 960, ty: 540 }),
        pose: { x: 50, y: 50, scale: 200, rotation: 90 },
        cameraBound,
        dynamic: false,
      },
    ])
    expect([sprite('ann').alpha, controller.poses.getState('ann')?.x]).toEqual([1, undefined])
  })
})

test('boxes are listed from back to front, without the hidden', async () => {
  const { show, characters, controller, sprite } = await setUp(false)
  for (const id of ['bob', 'cy']) await show({ id })
  new Container().addChild(...['ann', 'bob', 'cy'].map((id) => sprite(id).rawSprite))
  await show({ pose: { layer: 1 } })
  characters.setCharacterVisibility({ id: 'cy', visible: false })
  expect(controller.listCharacterPoseBoxes().map(({ id }) => id)).toEqual(['bob', 'ann'])
})

test('the projection tells how far a step of the base moves a bound character, and leaves it in place', async () => {
  const { show, controller, picture, sprite } = await setUp(true)
  await show({ id: 'bob', cameraBound: false })
  const before = picture()
  new Container({ scale: { x: 2, y: 3 } }).addChild(sprite('ann').rawSprite, sprite('bob').rawSprite)
  expect(['ann', 'bob'].map((id) => controller.measureCharacterPoseProjection(id))).toEqual([
    { xx: 2, xy: 0, yx: 0, yy: 3 },
    { xx: 1, xy: 0, yx: 0, yy: 1 },
  ])
  expect(picture()).toEqual(before)
})
