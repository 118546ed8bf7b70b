import { createDeferred } from '@engine/base/deferred'
import { createCharacterStage } from '@engine/testing/rigs/character-stage'
import { expect, test } from 'vitest'

test('a replay that is given up while a picture loads leaves the cameras to the story, and to the next replay', async () => {
  const { characters, director } = await createCharacterStage()
  const { stage } = characters.controller
  const zoom = () => stage.getBindingCameras().camera.zoom
  const replay = (cameraZoom: number, signal: AbortSignal) => {
    const { camera, portraitCamera } = director.getSnapshot()
    const { promise, resolve } = createDeferred()
    const step = stage.underCameras({ camera: { ...camera, zoom: cameraZoom }, portraitCamera }, signal, () => promise)
    return { step, finishLoading: resolve }
  }
  director.restoreCameraPatch({ zoom: 2 })
  const givenUp = new AbortController()
  const first = replay(3, givenUp.signal)
  expect(zoom()).toBe(3)
  givenUp.abort()
  expect(zoom()).toBe(2)

  const second = replay(4, new AbortController().signal)
  first.finishLoading()
  await first.step
  expect(zoom()).toBe(4)
  second.finishLoading()
  await second.step
  expect(zoom()).toBe(2)
})
