/*
 * Benchmarks for a heavy snow effect, with flakes that ignore the camera and with flakes that
 * follow it. The effect sits in a test stage whose camera frame comes from a variable here, which
 * is changed before every timed step. Moving the flakes and running the whole ticker step are
 * timed separately.
 */
import { IDENTITY_PARTICLE_CAMERA_FRAME } from '@engine/content/stage/follow-camera'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import { createStageParticles } from '@engine/stage/effect/particles/particle-displays'
import { fake } from '@engine/testing/fakes/fake'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import { Texture } from 'pixi.js'
import { expect, test } from 'vitest'
import { msPerCall, report } from './figures'

const FLAKES = 3000
const ROUNDS = 21
const FRAMES_PER_ROUND = 30

test.each([
  ['still', false],
  ['under a moving camera', true],
])('3,000 flakes, %s', async (name, followsCamera) => {
  let camera = IDENTITY_PARTICLE_CAMERA_FRAME
  // The getter reads the variable at each call, so replacing camera later is enough to move it.
  const { engine, scene, ticker } = createTestStage({
    parts: { stageRender: () => fake({ getParticleCameraFrame: () => camera }) },
  })
  const options = resolveParticleEffectOptions('HEAVY_SNOW', JSON.stringify({ camera_follow: followsCamera }))
  const create = () => createStageParticles(engine, { id: 'snow', texture: Texture.WHITE, options })
  // Making the effect is measured in one of the two cases, so that the report has this figure
  // once.
  if (!followsCamera)
    report(
      'particles: make and dispose 3,000 flakes',
      'ms',
      msPerCall(10, () => create().dispose()),
    )

  const effect = create()
  scene.addEffect(effect, false)
  let frames = 0
  function moveCamera(): void {
    // Swings smoothly with the frame number: the offset between -40 and 40, the zoom between 1.0
    // and 1.8, starting at 0 and 1.4.
    const angle = frames++ / 40
    camera = { ...camera, offsetX: 40 * Math.sin(angle), zoom: 1.4 + 0.4 * Math.sin(angle) }
  }
  const stepMs: number[] = []
  const frameMs: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    // Lets the drawing catch up, so that the round measures script and no waiting.
    await new Promise(requestAnimationFrame)
    const timeFrames = (run: () => void) =>
      msPerCall(FRAMES_PER_ROUND, () => {
        // Runs in the still case too, so its small cost is in both sets of figures and does not
        // distort their comparison.
        moveCamera()
        run()
      })
    stepMs.push(timeFrames(() => effect.onUpdate(1)))
    frameMs.push(timeFrames(() => ticker.step()))
  }
  // The sum is finite just when neither coordinate is NaN or infinite, so this confirms that all
  // 3,000 flakes exist and still have usable positions after the run.
  expect(effect.particleObjects.filter(({ sprite }) => Number.isFinite(sprite.x + sprite.y))).toHaveLength(FLAKES)
  report(`particles: move 3,000 flakes, ${name}`, 'ms', ...stepMs)
  report(`particles: script per frame, ${name}`, 'ms', ...frameMs)
})
