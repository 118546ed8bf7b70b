/*
 * Renders particles on a test stage and reads single pixels back, to check the drawing order of
 * scene layers and the reach of a particle mask. Plain coloured pictures stand for the layers, and
 * the particles are large and numerous enough that a pixel's colour or alpha tells which layer is
 * on top there.
 */
import { IDENTITY_PARTICLE_CAMERA_FRAME } from '@engine/content/stage/follow-camera'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import { fake } from '@engine/testing/fakes/fake'
import { fakeSprite } from '@engine/testing/fakes/fake-sprite'
import { paint } from '@engine/testing/probes/pictures'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { CharacterDepthSlot } from '@engine/types/stage'
import { Sprite, Texture } from 'pixi.js'
import { expect, test } from 'vitest'
import { StageRenderSubsystem } from '../../direction/projection/stage-render-subsystem'
import { StageDirector } from '../../direction/stage-director'
import { StageMaskSystem } from '../../mask/stage-mask-system'
import { QEVSceneSystem } from '../../scene/scene-system'
import { QEVEffectSystem } from '../effect-system'

/**
 * A `filledWidth` below 160 leaves the right part unpainted, so that lower layers show through
 * there.
 */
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
  // Covers the left half only, so one frame can show both what lies above the leaves and what lies
  // below them.
  assets.provide('wall', picture('#0f0', 80))
  // So many and so large that they cover the sky.
  const particle = { preset: 'FALLEN_LEAVES', optionsJson: '{ "depth_min": 1, "depth_max": 1, "scale_percent": 300 }' }
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const leaves = { uri: 'leaf', kind: 'particle', particle } as const
  await scenes.changeScene({ transition_duration: 0, layers: [{ uri: 'sky' }, leaves, { uri: 'wall' }] })
  ticker.step()
  // Green at 40 puts the wall above the leaves, and red at 120 puts the leaves above the sky. A
  // single leaf is at most 0.7 opaque, so pure red takes several on top of each other.
  expect(pixelAt(scene, 40, 45)).toEqual([0, 255, 0, 255])
  expect(pixelAt(scene, 120, 45)).toEqual([255, 0, 0, 255])

  await scenes.changeScene({ transition_duration: 0, layers: [{ uri: 'sky' }] })
  ticker.step()
  expect(pixelAt(scene, 120, 45)).toEqual([0, 0, 255, 255])
  // No listener is left on the ticker, so the removed layer is no longer updated.
  expect(ticker.getTicker().count).toBe(0)
})

test('a mask on the particles also cuts those that fall in front of a character who enters later', async () => {
  // The faked camera frame hands out this same array every time, so a slot pushed later counts as
  // a character who enters.
  const slots: CharacterDepthSlot[] = []
  const { engine, assets, ticker, characters } = createTestStage({
    parts: {
      EffectSystem: (owner) => new QEVEffectSystem(owner),
      StageDirector: () => new StageDirector(),
      StageMaskSystem: (owner) => new StageMaskSystem(owner),
      stageRender: () =>
        fake({ getParticleCameraFrame: () => ({ ...IDENTITY_PARTICLE_CAMERA_FRAME, characters: slots }) }),
    },
  })
  await engine.initSubSystems()
  assets.provide('leaf', picture('#f00'))
  const covering = { depth_min: 1, depth_max: 1, scale_percent: 300, camera_follow: true, camera_interleave: true }
  const options = resolveParticleEffectOptions('FALLEN_LEAVES', JSON.stringify(covering))
  await engine.getSubSystem(QEVEngineSubSystem.EffectSystem).createParticleEffect('leaves', 'leaf', options)
  const masks = engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem)
  // The mask spans 0 to 50 across, which keeps the leaves at x 40 and cuts those at x 120.
  await masks.showMask({ mode: 'clip', scope: 'particles', centerX: 25, centerY: 50, width: 50, height: 100 }, 0)

  const figure = new Sprite()
  void characters.addSprite(fakeSprite('mio', { rawSprite: figure }))
  // The slot needs the figure's parent, which therefore has to be set as soon as `addSprite`
  // returns, without waiting for its promise.
  if (figure.parent) slots.push({ displayObject: figure, parent: figure.parent, distance: 100 })
  const alphas = () => {
    ticker.step()
    ticker.step()
    // Reads the alpha of the character layer alone. The figure has no picture, so anything opaque
    // there is leaves.
    return [40, 120].map((x) => pixelAt(characters, x, 45)[3])
  }
  expect(alphas()).toEqual([255, 0])
  await masks.hideMask()
  // Leaves at x 120 show that the 0 before came from the mask and not from a gap between them.
  expect(alphas()).toEqual([255, 255])
})
