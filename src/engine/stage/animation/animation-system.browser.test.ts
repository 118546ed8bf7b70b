import { RenderTickerCoordinator } from '@engine/application/render/render-ticker'
import { sleep } from '@engine/base/signals'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { StageDirector } from '../direction/stage-director'
import { QEVSprite } from '../sprite/qev-sprite'
import { QEVAnimationSystem } from './animation-system'

async function passFrames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame += 1) await new Promise(requestAnimationFrame)
}

test('every step of an animation is drawn, and a paused one requests no frames', async () => {
  const { engine, characters } = createTestStage({
    parts: {
      renderTicker: () => new RenderTickerCoordinator(),
      AnimationSystem: (engine) => new QEVAnimationSystem(engine),
      StageDirector: () => new StageDirector(),
    },
  })
  characters.setMaxFPS(1000)
  const hero = new QEVSprite('hero', QEVObjectType.Character, Texture.from(document.createElement('canvas')))
  await characters.addSprite(hero, false)
  await characters.waitForRenderCommit()
  const drawn = new Set<number>()
  hero.rawSprite.onRender = () => drawn.add(hero.x)

  const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
  await animations.animate('hero', { to: { duration: 1e6, properties: { x: 100 } } }, {}, QEVObjectType.Character)
  await passFrames(4)
  const steps: number[] = []
  while (steps.length < 10) {
    await passFrames(1)
    steps.push(hero.x)
  }
  await passFrames(1)
  expect(steps.filter((x) => !drawn.has(x))).toEqual([])

  engine.getPerformanceAnimationClock().pause('test')
  await passFrames(4)
  const requestFrame = vi.spyOn(window, 'requestAnimationFrame')
  await sleep(100)
  expect(requestFrame).not.toHaveBeenCalled()
})
