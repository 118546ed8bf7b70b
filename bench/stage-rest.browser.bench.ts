import { sleep } from '@engine/base/signals'
import { OPRealCamera } from '@engine/scripting/operations/camera/real-camera'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { countFrameRequests } from '../tests/stage/frames'
import { openGame, PATIENCE } from '../tests/stage/game'
import { compile, say, scene, show } from '../tests/stage/sample'
import { report } from './figures'

const CLOSE_UP = { subjectId: 'mio', size: 1.6, aperture: 2 }
/** For the entrance, the move and the line to end. Fixed, so that a camera that never sleeps gets a figure too. */
const SETTLE_MS = 6000

test('the real camera on and at rest', async () => {
  const { engine } = await openGame()
  const shot = new OPRealCamera({
    configure: { enabled: true, depths: { mio: 1 } },
    shot: { source: 'auto', shot: CLOSE_UP },
  })
  void engine.run(compile([[scene({ sceneId: 'station' }), show('mio', 'calm', 'left')], shot, [say('close')]]))
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  await expect.poll(() => director.getRealCamera().zoom, PATIENCE).toBeGreaterThan(1)
  await sleep(SETTLE_MS)
  expect(director.getRealCamera()).toEqual(engine.getRealCameraController().previewShot(CLOSE_UP))
  report('stage: frames in a second, real camera at rest', 'frames', await countFrameRequests(1000))
})
