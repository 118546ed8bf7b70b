import { createMovingCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterShowData } from '@engine/types/character'
import { describe, expect, test, vi } from 'vitest'

type Stage = Awaited<ReturnType<typeof createMovingCharacterStage>>

const GLIDE = { enabled: true, durationMs: 320, easing: 'linear', waitForComplete: false } as const

describe.each([true, false])('camera-bound: %s', (cameraBound) => {
  const ANN = { id: 'ann', uri: 'calm.png', heightRatio: 0.5, animated: false, cameraBound }
  const show =
    (data: CharacterShowData) =>
    ({ characters }: Stage) =>
      characters.showCharacter({ ...ANN, ...data })

  /** At (600, 200), halfway to (1000, 400). */
  async function midway(): Promise<Stage> {
    const stage = await createMovingCharacterStage()
    await show({ position: '(200,0)' })(stage)
    await show({ position: '(1000,400)', placementTransition: GLIDE })(stage)
    await stage.pass(160)
    return stage
  }

  test.each<[string, (stage: Stage) => unknown, number[], number[]]>([
    ['nothing', () => {}, [800, 300], [1000, 400]],
    ['a show at its target', show({ position: '(1000,400)', uri: 'sad.png' }), [800, 300], [1000, 400]],
    ['a jump elsewhere', show({ position: '(0,0)' }), [0, 0], [0, 0]],
    ['a glide back', show({ position: '(200,0)', placementTransition: GLIDE }), [500, 150], [200, 0]],
    ['a pose with an x', show({ pose: { x: 10 } }), [192, 300], [192, 400]],
    ['a pose with both', show({ pose: { x: 10, y: 10 } }), [192, 108], [192, 108]],
    [
      'a previewed y',
      ({ characters }) => characters.controller.poses.preview('ann', { y: 10 }),
      [800, 108],
      [1000, 108],
    ],
    ['being bound', ({ director }) => director.ensureVisibleCharactersCameraBound(), [800, 300], [1000, 400]],
    ['a seek', ({ characters }) => characters.beginSeekCharacterTransaction(), [1000, 400], [1000, 400]],
    ['a reset', ({ characters }) => characters.cancelAllPortraitMotionAnimations(), [600, 200], [600, 200]],
    ['a pause', ({ engine }) => engine.getPerformanceClock().pause('menu'), [600, 200], [600, 200]],
  ])('a glide meets %s', async (_, meet, soon, inTheEnd) => {
    const stage = await midway()
    const place = () => [stage.picture().ann?.x, stage.picture().ann?.y]
    await meet(stage)
    await stage.pass(80)
    expect(place()).toEqual(soon)
    await stage.pass(400)
    stage.director.renderNow()
    expect(place()).toEqual(inTheEnd)
    expect(vi.getTimerCount()).toBe(0)
  })

  test('an expression keeps its size and flip through the rest of a glide', async () => {
    const { characters, picture, pass } = await midway()
    await characters.changeCharacterExpression({ id: 'ann', uri: 'sad.png', heightRatio: 1, flipX: true })
    await pass(160)
    expect(picture().ann).toMatchObject({ uri: 'sad.png', x: 1000, scaleX: -10.8, scaleY: 10.8 })
  })
})

test('a glide goes on to the same place on screen when a show binds the character under a pan', async () => {
  const { characters, director, picture, pass } = await createMovingCharacterStage()
  const ann = { id: 'ann', uri: 'calm.png', animated: false }
  await characters.showCharacter({ ...ann, position: '(200,0)' })
  await director.applyCamera({ offsetX: 100, zoom: 1.5 })
  await characters.showCharacter({ ...ann, position: '(1000,0)', placementTransition: GLIDE })
  await pass(160)
  await characters.showCharacter({ ...ann, cameraBound: true })
  expect(picture().ann?.x).toBe(600)
  await pass(80)
  expect(picture().ann?.x).toBe(800)
  await pass(160)
  expect(picture().ann?.x).toBe(1000)
})

test('a character that is bound under a turned focus camera glides into its view', async () => {
  const { characters, director, picture, pass } = await createMovingCharacterStage()
  const ann = { id: 'ann', uri: 'calm.png', position: '(600,0)', animated: false }
  await characters.showCharacter(ann)
  director.applyPortraitCamera({ offsetX: 200 })
  await characters.showCharacter({ ...ann, cameraBound: true })
  director.renderNow()
  expect(picture().ann?.x).toBe(600)
  await pass(400)
  director.renderNow()
  expect(picture().ann?.x).toBe(400)
})
