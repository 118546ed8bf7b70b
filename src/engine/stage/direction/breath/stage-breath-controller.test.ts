/*
 * Drives the breath controller on a camera stage with simulated time and reads the result from the
 * containers of the scene and the characters. Each test starts with the breath fully faded in and
 * a second of sway behind it. From there the tests cover fading, the frame rate of the writes,
 * speaking, the ways the sway can be halted, and how it combines with another pose on the same
 * containers. Besides the pose they check whether frames are still asked for, since a still stage
 * should cost nothing.
 */
import { createCameraStage } from '@engine/testing/rigs/camera-stage'
import { afterEach, expect, test, vi } from 'vitest'
import { setStageContainerPoses } from '../stage-container-transform'
import { DEFAULT_STAGE_BREATH_CONFIG } from './config'
import { sampleStageBreathPose } from './sway'

/**
 * A container without any pose: no shift, no turn, and the pivot back in the corner instead of the
 * centre.
 */
const STILL = { x: 0, y: 0, rotation: 0, scale: { x: 1 }, pivot: { x: 0 } }

async function setUp() {
  const stage = await createCameraStage()
  const breath = stage.engine.getStageBreath()
  // The immediate flag skips the fade, so intensity is 1 from the start.
  breath.configure({ enabled: true }, true)
  stage.pass(1000)
  return { ...stage, breath }
}

afterEach(() => {
  vi.unstubAllGlobals()
})

test('it fades out over 1.2 seconds and then asks for no frames, and fades in the same way', async () => {
  const { breath, pass, containers, asksForFrames } = await setUp()
  breath.configure({ enabled: false })
  pass(600)
  expect(breath.getState().intensity).toBeCloseTo(0.5, 1)
  // Together 1240 ms, a little over the fade, so that rounding to whole frames cannot leave a
  // remainder.
  pass(640)
  expect(containers.characters).toMatchObject(STILL)
  expect(asksForFrames()).toBe(false)

  // The time spent asleep must not count towards the next fade, which would otherwise be complete
  // on its first frame.
  pass(5000)
  breath.configure({ enabled: true })
  pass(600)
  expect(breath.getState().intensity).toBeCloseTo(0.5, 1)
})

test('the scene sways less than the characters, but turns alike, about thirty times a second', async () => {
  const { engine, pass, containers, exposure } = await setUp()
  const { scene, characters } = containers
  const redraw = vi.spyOn(engine.getRenderLayer('Scene'), 'requestRender')
  pass(1000)
  // Writes are at least 32 ms apart, which allows no more than about 31 in a second.
  expect(redraw.mock.calls.length).toBeGreaterThan(28)
  expect(redraw.mock.calls.length).toBeLessThan(33)
  // The container rests at the centre of a stage 1920 wide, so 960 comes off before the sways are
  // compared.
  expect((scene.x - 960) / (characters.x - 960)).toBeCloseTo(0.65)
  expect([scene.rotation, scene.scale.x, exposure()]).toEqual([characters.rotation, characters.scale.x, 0])
})

test('it calms down to half while someone speaks', async () => {
  const { engine, breath, pass, containers } = await setUp()
  const clock = engine.getPerformanceClock()
  // Pausing the clock makes the controller write its pose for exactly the moment sampled here;
  // otherwise the last write could be up to 32 ms old.
  function shareOfFullSway(): number {
    clock.pause('look')
    pass(16)
    const moment = { seconds: clock.now() / 1000, intensity: 1, steady: 0 }
    const full = sampleStageBreathPose(DEFAULT_STAGE_BREATH_CONFIG, engine.getConfig(), moment)
    clock.resume('look')
    return (containers.characters.x - 960) / full.x
  }
  breath.setSpeaking(true)
  pass(800)
  // 800 ms is one time constant, so the steadiness has covered 1 - 1/e of its way to 0.5, and a
  // share of about 0.684 is left.
  expect(shareOfFullSway()).toBeCloseTo(0.5 + 0.5 / Math.E)
  pass(8000)
  expect(shareOfFullSway()).toBeCloseTo(0.5)
})

test('a held clock takes the sway away at once, and it fades in again afterwards', async () => {
  const { engine, breath, pass, containers, asksForFrames } = await setUp()
  engine.getPerformanceAnimationClock().pause('preview')
  pass(16)
  expect(containers.scene).toMatchObject(STILL)
  expect(asksForFrames()).toBe(false)
  engine.getPerformanceAnimationClock().resume('preview')
  pass(600)
  expect(breath.getState().intensity).toBeCloseTo(0.5, 1)
})

type Stage = Awaited<ReturnType<typeof setUp>>

// The last column tells whether the loop goes on asking for frames: it does during a seek and
// sleeps in the other two cases.
test.each<[string, (stage: Stage, isOn: boolean) => unknown, boolean]>([
  ['the clock is paused', ({ engine }, isOn) => engine.getPerformanceClock()[isOn ? 'pause' : 'resume']('menu'), false],
  ['rendering is paused', ({ engine }, isOn) => engine.setRenderPaused(isOn), false],
  ['the script seeks', ({ scripting }, inSeek) => Object.assign(scripting, { inSeek }), true],
])('the sway freezes while %s', async (_, toggle, staysAwake) => {
  const stage = await setUp()
  toggle(stage, true)
  // Gives the halt one frame to take effect before the position is noted.
  stage.pass(16)
  const { x } = stage.containers.scene
  stage.pass(500)
  expect([stage.containers.scene.x, stage.asksForFrames()]).toEqual([x, staysAwake])
  toggle(stage, false)
  stage.pass(100)
  expect(stage.containers.scene.x).not.toBe(x)
})

test('under reduced motion it fades out and stays off', async () => {
  const { breath, pass, containers, asksForFrames } = await setUp()
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  pass(1300)
  // Even an immediate start gives intensity 0 here, because reduced motion sets the target.
  breath.configure({ enabled: true }, true)
  expect(containers.scene).toMatchObject(STILL)
  expect(asksForFrames()).toBe(false)
})

test('the tilt of the camera adds to it, and outlasts its reset', async () => {
  const { engine, breath, containers } = await setUp()
  const { scene } = containers
  const [rotation, scale] = [scene.rotation, scene.scale.x]
  const tilt = { x: 0, y: 0, scale: 2, rotation: 0.5 }
  setStageContainerPoses(engine, 'cameraTilt', { Scene: tilt, NormalCharacter: tilt })
  // Poses from different sources combine: rotations add up and scales multiply.
  expect([scene.rotation, scene.scale.x]).toEqual([rotation + 0.5, scale * 2])
  // Only the breath's own pose goes, so the container stays centred on its pivot with the tilt's
  // rotation.
  breath.reset()
  expect(scene).toMatchObject({ x: 960, y: 540, rotation: 0.5, pivot: { x: 960, y: 540 } })
})
