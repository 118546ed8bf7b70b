import { QEVCustomSlotSystem } from '@engine/components/slots/custom-slot-system'
import { normalizePortraitMotion } from '@engine/content/portrait/motion'
import { expectContactSheet, paint } from '@engine/testing/probes/pictures'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import type { CharacterShowData } from '@engine/types/character'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitMotion } from '@engine/types/portrait-motion'
import { Texture } from 'pixi.js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { StageRenderSubsystem } from '../direction/projection/stage-render-subsystem'
import { StageDirector } from '../direction/stage-director'
import { QEVCharacterSystem } from './character-system'

const WIDTH = 240
const HEIGHT = 135
const DURATION_MS = 160
const GLIDE = { enabled: true, durationMs: DURATION_MS, easing: 'linear', waitForComplete: false } as const

/** Holds a flag in one hand, so that a flip shows. */
function figure(coat: string, face: string): Texture {
  return Texture.from(
    paint(60, 120, (pen) => {
      pen.fillStyle = coat
      pen.fillRect(10, 40, 40, 80)
      pen.fillRect(50, 50, 10, 14)
      pen.fillStyle = face
      pen.arc(30, 22, 20, 0, 2 * Math.PI)
      pen.fill()
    }),
  )
}

function motion(changes: Partial<PortraitMotion>): PortraitMotion {
  return normalizePortraitMotion(
    { timing: 'linear', durationMs: DURATION_MS, waitForComplete: false, ...changes },
    'enter',
  )
}

test.each([true, false])('two characters enter, change, move and leave (camera-bound: %s)', async (cameraBound) => {
  vi.useFakeTimers({ toFake: ['performance', 'requestAnimationFrame', 'cancelAnimationFrame'] })
  onTestFinished(() => void vi.useRealTimers())
  const {
    engine,
    assets,
    ticker,
    characters: layer,
  } = createTestStage({
    config: { width: WIDTH, height: HEIGHT },
    parts: {
      CharacterSystem: (engine) => new QEVCharacterSystem(engine),
      CustomSlotSystem: (engine) => new QEVCustomSlotSystem(engine),
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
    },
  })
  await engine.initSubSystems()
  assets.provide('ann', figure('#e8442e', '#ffe0b8'))
  assets.provide('ann-glad', figure('#ffd21f', '#ff8fa8'))
  assets.provide('bob', figure('#3f9bf2', '#c8905a'))
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  const show = (data: CharacterShowData) =>
    characters.showCharacter({ cameraBound, heightRatio: 0.8, anchor: 'center', ...data })

  const sheet = new Map<string, HTMLCanvasElement>()
  /** One picture halfway through what was just begun, and one after its end. */
  async function watch(name: string): Promise<void> {
    for (const [moment, frames] of [
      ['halfway', 5],
      ['done', 6],
    ] as const) {
      for (let frame = 0; frame < frames; frame++) ticker.step()
      await vi.advanceTimersByTimeAsync(0)
      const shot = layer.captureScreenshotCanvas({ width: WIDTH, height: HEIGHT }) ?? expect.fail('No picture.')
      const onBackdrop = paint(WIDTH, HEIGHT, (pen) => {
        pen.fillStyle = '#16214d'
        pen.fillRect(1, 1, WIDTH - 2, HEIGHT - 2)
        pen.drawImage(shot, 0, 0)
      })
      sheet.set(`${name}, ${moment}`, onBackdrop)
    }
  }

  await show({
    id: 'ann',
    uri: 'ann',
    position: '(70,80)',
    entryMotion: motion({ preset: 'slide', distanceMode: 'offscreen' }),
  })
  await show({
    id: 'bob',
    uri: 'bob',
    position: '(170,80)',
    flipX: true,
    entryMotion: motion({ preset: 'wipe', direction: 'up' }),
  })
  await watch('entering')
  await characters.changeCharacterExpression({
    id: 'ann',
    uri: 'ann-glad',
    expressionTransition: { durationMs: DURATION_MS },
  })
  await watch('crossfading')
  await show({ id: 'ann', uri: 'ann-glad', position: '(130,80)', placementTransition: GLIDE })
  await show({ id: 'bob', uri: 'bob', pose: { x: 85, rotation: 20, scale: 0.7 }, placementTransition: GLIDE })
  await watch('moving')
  await characters.destroyCharacter({ id: 'ann', exitMotion: motion({ preset: 'dissolve' }) })
  await characters.destroyCharacter({ id: 'bob', exitMotion: motion({ preset: 'pop' }) })
  await watch('leaving')

  // One sheet for both: while the camera rests, being bound to it must not show.
  await expectContactSheet('src/engine/stage/character/pictures/two-characters.png', sheet, 4)
  expect([layer.getSpriteList(), assets.unreleased()]).toEqual([[], []])
})
