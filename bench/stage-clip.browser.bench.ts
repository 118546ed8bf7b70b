/*
 * Measures what the animation system adds when a clip moves twenty sprites and the camera, against
 * a second stage where the same places are written to the sprites directly. Both stages have the
 * same parts and are stepped by hand through their tickers. Rounds of the two alternate, and the
 * ratio of their medians is reported. At the end both sets of sprites must stand at the same
 * places, which proves that the two sides did the same work.
 */
import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { normalizeStageAnimationClip } from '@engine/content/stage/clip'
import { resolveStageMetrics } from '@engine/content/stage/design-scale'
import { QEVAnimationSystem } from '@engine/stage/animation/animation-system'
import { StageRenderSubsystem } from '@engine/stage/direction/projection/stage-render-subsystem'
import { StageDirector } from '@engine/stage/direction/stage-director'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { CAMERA, character, clipOf, track } from '@engine/testing/fixtures/clips'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { Texture } from 'pixi.js'
import { expect, test } from 'vitest'
import { median, msPerCall, report } from './figures'

const IDS = Array.from({ length: 20 }, (_, index) => `character-${index}`)
const ROUNDS = 41
const FRAMES_PER_ROUND = 50
const FRAME_MS = 16
/** Every value equals the clip's time, with a keyframe every 50 ms. */
const RAMP = Object.fromEntries(Array.from({ length: 21 }, (_, index) => [index * 50, index * 50]))

async function createStage() {
  const { engine, ticker, characters } = createTestStage({
    parts: {
      // The real animation system, director and projection replace the rig's own parts, since they
      // are what is measured.
      AnimationSystem: (owner) => new QEVAnimationSystem(owner),
      StageDirector: () => new StageDirector(),
      stageRender: (owner) => new StageRenderSubsystem(owner),
    },
  })
  await engine.initSubSystems()
  const sprites = IDS.map((id) => new QEVSprite(id, QEVObjectType.Character, Texture.WHITE))
  for (const sprite of sprites) await characters.addSprite(sprite, false)
  // The camera moves only bound characters, and the clip would ask the real character system to bind them.
  engine.getSubSystem(QEVEngineSubSystem.StageDirector).ensureVisibleCharactersCameraBound()
  return { engine, ticker, sprites }
}

async function frameMs(draw: (timeMs: number) => void): Promise<number> {
  // Lets the drawing catch up, so that the round measures script and no waiting.
  await new Promise(requestAnimationFrame)
  // The 50 frames of a round run from 16 to 800 ms, inside the 1,000 ms of the ramp. Each round
  // starts again at 16 ms.
  return msPerCall(FRAMES_PER_ROUND, (frame) => draw((frame + 1) * FRAME_MS))
}

test('a clip that moves twenty sprites and the camera', async () => {
  const played = await createStage()
  const clock = played.engine.getPerformanceAnimationClock()
  // With the clock paused, the clip moves only when drawClip seeks it, so real time has no say in
  // the places.
  clock.pause('bench')
  // Two tracks for each of the twenty sprites, with the camera's track added below, make 41.
  const moves = IDS.flatMap((id) => ['x', 'y'].map((property) => track(character(id), property, RAMP)))
  const clip = normalizeStageAnimationClip(clipOf(track(CAMERA, 'offsetX', RAMP), ...moves))
  void played.engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).playStageAnimation({ id: 'bench', clip })
  const [playback] = listPerformancePreviewAnimations(clock)
  let projections = 0
  // Subscribed after the clip has started, so projections made during the setup are not counted.
  played.engine.getSubSystem(QEVEngineSubSystem.StageDirector).onProjected(() => projections++)
  function drawClip(timeMs: number): void {
    // If no playback was listed, nothing would move, and the comparison of places at the end would
    // fail.
    playback?.seek(timeMs)
    played.ticker.step()
  }

  const straight = await createStage()
  const { designScale } = resolveStageMetrics(straight.engine.getConfig())
  function drawStraight(timeMs: number): void {
    for (const sprite of straight.sprites) {
      // The clip raises x and the camera's offset alike, and the camera pulls the sprite back by
      // its offset times the design scale. At 800 ms and a scale of 0.5 that leaves 400, while y
      // has no camera part and is 800.
      sprite.x = timeMs - timeMs * designScale
      sprite.y = timeMs
    }
    straight.ticker.step()
  }

  const clipMs: number[] = []
  const straightMs: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    // Alternating the two sides spreads a slow spell of the machine over both, so that it hardly
    // shifts the ratio.
    clipMs.push(await frameMs(drawClip))
    straightMs.push(await frameMs(drawStraight))
  }
  // Rounded to whole pixels, because the two ways of reckoning may differ in the last digits.
  const placesOf = (sprites: QEVSprite[]) => sprites.map(({ x, y }) => [x, y].map(Math.round))
  expect(placesOf(played.sprites)).toEqual(placesOf(straight.sprites))
  // Divided by the 2,050 frames of all rounds, so 1 means a single projection per frame.
  report('clip: projections per frame', 'projections', projections / (ROUNDS * FRAMES_PER_ROUND))
  report('clip: script per frame', 'ms', ...clipMs)
  report('clip: over the same moves written straight', 'x', median(clipMs) / median(straightMs))
})
