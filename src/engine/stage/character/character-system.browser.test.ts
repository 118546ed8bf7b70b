import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { Texture } from 'pixi.js'
import { expect, test } from 'vitest'
import { StageRenderSubsystem } from '../direction/projection/stage-render-subsystem'
import { StageDirector } from '../direction/stage-director'
import { QEVCharacterSystem } from './character-system'

function solid(color: string): Texture {
  const canvas = Object.assign(document.createElement('canvas'), { width: 10, height: 20 })
  const context = canvas.getContext('2d')
  if (context) context.fillStyle = color
  context?.fillRect(0, 0, canvas.width, canvas.height)
  return Texture.from(canvas)
}

test('a character is drawn through the camera and crossfades to a new picture, except in skip mode', async () => {
  const {
    engine,
    assets,
    ticker,
    scripting,
    characters: layer,
  } = createTestStage({
    parts: {
      CharacterSystem: (engine) => new QEVCharacterSystem(engine),
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
    },
  })
  const drawFrames = (count: number) => {
    for (let frame = 0; frame < count; frame++) ticker.step()
  }
  await engine.initSubSystems()
  for (const color of ['red', 'blue']) assets.provide(color, solid(color))
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  const ann = {
    id: 'ann',
    position: '(100,0)',
    cameraBound: true,
    animated: false,
    expressionTransition: { durationMs: 200 },
  }

  await characters.showCharacter({ ...ann, uri: 'red' })
  await engine.getSubSystem(QEVEngineSubSystem.StageDirector).applyCamera({ offsetX: 960 })
  drawFrames(2)
  expect([pixelAt(layer, 40, 45), pixelAt(layer, 120, 45)]).toEqual([
    [255, 0, 0, 255],
    [0, 0, 0, 0],
  ])

  await characters.showCharacter({ ...ann, uri: 'blue' })
  drawFrames(6)
  const [red = 0, , blue = 0] = pixelAt(layer, 40, 45)
  expect(Math.min(red, blue)).toBeGreaterThan(20)
  drawFrames(20)
  expect(pixelAt(layer, 40, 45)).toEqual([0, 0, 255, 255])

  scripting.skipMode = true
  await characters.changeCharacterExpression({ ...ann, uri: 'red' })
  drawFrames(2)
  expect(pixelAt(layer, 40, 45)).toEqual([255, 0, 0, 255])
})
