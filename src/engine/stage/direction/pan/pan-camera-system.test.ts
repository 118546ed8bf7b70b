import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { muteConsole } from '@engine/testing/probes/console'
import { createCameraStage } from '@engine/testing/rigs/camera-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'

const TO_THE_RIGHT = { duration: 1000, properties: { x: 400 } }

/** The clock is paused, so a move goes on only when the test positions it. */
async function setUp() {
  const stage = await createCameraStage()
  const clock = stage.engine.getPerformanceAnimationClock()
  clock.pause('test')
  const moves = () => listPerformancePreviewAnimations(clock)
  return { ...stage, moves, pan: stage.engine.getSubSystem(QEVEngineSubSystem.PanCameraSystem) }
}

test('a layer twice as far goes half the way, and stays there', async () => {
  const { pan, moves, near, far } = await setUp()
  await pan.moveScene(['near', 'far'], TO_THE_RIGHT)
  for (const move of moves()) move.seek(500)
  expect([near.x, far.x]).toEqual([200, 100])
  for (const move of moves()) move.settle()
  expect([near.x, far.x]).toEqual([400, 200])
})

test('a layer that recedes slows down, and what is not moved keeps its base under the camera', async () => {
  const { pan, moves, near, director } = await setUp()
  await director.applyCamera({ offsetY: 50 })
  const ended = pan.moveSceneElement('near', {
    ...TO_THE_RIGHT,
    endDistanceMap: new Map([[near.id, 2]]),
    waitForComplete: true,
  })
  for (const move of moves()) move.settle()
  await ended
  expect(near.x).toBeCloseTo(400 * Math.LN2)
  expect(near.y).toBe(-50)
})

test('a layer that is missing is logged, and the others move', async () => {
  const warn = muteConsole('warn')
  const { pan, moves } = await setUp()
  await pan.moveScene(['gone', 'near'], TO_THE_RIGHT)
  expect(warn).toHaveBeenCalledOnce()
  expect(moves()).toHaveLength(1)
})

test('a move that cannot be made fails before it starts', async () => {
  const { pan, moves, near } = await setUp()
  await expect(pan.moveScene([], TO_THE_RIGHT)).rejects.toThrow('sceneId is empty')
  await expect(pan.moveSceneElement('near', TO_THE_RIGHT, 'other')).rejects.toThrow('Scene sprite not found')
  const atTheLens = { ...TO_THE_RIGHT, startDistanceMap: new Map([[near.id, 0]]) }
  await expect(pan.moveSceneElement('near', atTheLens)).rejects.toThrow('must be greater than 0')
  expect(moves()).toEqual([])
})
