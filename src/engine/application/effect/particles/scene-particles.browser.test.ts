import { QEVSceneSystem } from '@engine/components/scene/scene-system'
import { StageRenderSubsystem } from '@engine/components/stage-direction/projection/stage-render-subsystem'
import { StageDirector } from '@engine/components/stage-direction/stage-director'
import { paint } from '@engine/testing/probes/pictures'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { Texture } from 'pixi.js'
import { expect, test } from 'vitest'
import { QEVEffectSystem } from '../effect-system'

function picture(colour: string, filledWidth = 160): Texture {
  return Texture.from(
    paint(160, 90, (pen) => {
      pen.fillStyle = colour
      pen.fillRect(0, 0, filledWidth, 90)
    }),
  )
}

test('in a preview engine a particle layer is drawn between its neighbours, and goes with its scene', async () => {
  const { engine, assets, ticker, scene } = createTestStage({
    preview: true,
    parts: {
      SceneSystem: (owner) => new QEVSceneSystem(owner),
      EffectSystem: (owner) => new QEVEffectSystem(owner),
      StageDirector: () => new StageDirector(),
      stageRender: (owner) => new StageRenderSubsystem(owner),
    },
  })
  await engine.initSubSystems()
  assets.provide('sky', picture('#00f'))
  assets.provide('leaf', picture('#f00'))
  assets.provide('wall', picture('#0f0', 80))
  // So many and so large that they cover the sky.
  const particle = { preset: 'FALLEN_LEAVES', optionsJson: '{ "depth_min": 1, "depth_max": 1, "scale_percent": 300 }' }
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const leaves = { uri: 'leaf', kind: 'particle', particle } as const
  await scenes.changeScene({ transition_duration: 0, layers: [{ uri: 'sky' }, leaves, { uri: 'wall' }] })
  ticker.step()
  expect(pixelAt(scene, 40, 45)).toEqual([0, 255, 0, 255])
  expect(pixelAt(scene, 120, 45)).toEqual([255, 0, 0, 255])

  await scenes.changeScene({ transition_duration: 0, layers: [{ uri: 'sky' }] })
  ticker.step()
  expect(pixelAt(scene, 120, 45)).toEqual([0, 0, 255, 255])
  expect(ticker.getTicker().count).toBe(0)
})
