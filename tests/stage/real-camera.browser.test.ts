/*
 * Photographs the stage before a camera shot, during it and after the camera is disabled. The
 * first and last pictures must be identical. The shot is saved at 'close' but loaded from 'home',
 * where the camera is off, so the load has to set up the shot by itself.
 */
import { OPRealCamera } from '@engine/scripting/operations/camera/real-camera'
import { expect, test } from 'vitest'
import { openGame } from './game'
import { compile, say, scene, show } from './sample'
import { countDifferingPixels } from './screen'

const story = () =>
  compile([
    [scene({ sceneId: 'post-office' }), show('mio', 'calm', 'left'), show('tang', 'calm', 'right'), say('wide')],
    new OPRealCamera({
      configure: { enabled: true, depths: { mio: 1, tang: 1.4 }, motion: { duration: 0.1, arc: 0.3, roll: 8 } },
      shot: { source: 'auto', shot: { subjectId: 'tang', size: 1.6, aperture: 4 } },
    }),
    [say('close')],
    new OPRealCamera({ configure: { enabled: false, motion: { duration: 0.1 } } }),
    [say('home')],
  ])

test('a shot comes to rest, looks the same after a load, and leaves the stage as it found it', async () => {
  const { engine, archive, picture, restAt, advanceTo } = await openGame()
  void engine.run(story())
  await restAt('wide')
  const wide = await picture()
  await advanceTo('close')
  const close = await picture()
  // Asking for more than 10,000 changed pixels keeps a slight flicker from passing for a camera
  // move.
  expect(countDifferingPixels(close, wide)).toBeGreaterThan(10_000)

  await archive.save(1)
  await advanceTo('home')
  expect(countDifferingPixels(await picture(), wide)).toBe(0)

  await archive.load(1)
  await restAt('close')
  expect(countDifferingPixels(await picture(), close)).toBe(0)
})
