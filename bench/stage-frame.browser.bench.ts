/*
 * Compares the script time of a frame of the engine's stage with that of a bare renderer drawing
 * as many sprites, both under a camera that moves in each frame. engineFrame and bareFrame do
 * their setup once and return a function that draws one frame for a camera position, so only that
 * function is timed. Rounds of the two alternate, and the medians give the ratio.
 */
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { StageRenderSubsystem } from '@engine/stage/direction/projection/stage-render-subsystem'
import { StageDirector } from '@engine/stage/direction/stage-director'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { Container, RenderTexture, Sprite, Texture } from 'pixi.js'
import { onTestFinished, test } from 'vitest'
import { median, msPerCall, report } from './figures'

const LAYER_DISTANCES = [8, 4, 2, 1]
/**
 * Sixteen distances from 2 down to 1.0625, no two alike. With the four scene layers they make
 * twenty sprites.
 */
const CHARACTER_DISTANCES = Array.from({ length: 16 }, (_, index) => 2 - index / 16)
const ROUNDS = 41
const FRAMES_PER_ROUND = 50

type DrawFrame = (cameraX: number) => void

async function engineFrame(): Promise<DrawFrame> {
  const { engine, ticker, scene, characters } = createTestStage({
    parts: { StageDirector: () => new StageDirector(), stageRender: (owner) => new StageRenderSubsystem(owner) },
  })
  await engine.initSubSystems()
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const layers = LAYER_DISTANCES.map((distance) => ({ id: `layer-${distance}`, assetPath: '', distance }))
  for (const { id } of layers) {
    // The sprite's id joins the scene's name and the layer's id, the same two that applyScene
    // receives below. The texture is added by hand, so the empty assetPath is enough.
    const sprite = new QEVSprite(QEV_SPRITE_ID_WITH_SCENE('bench', id), QEVObjectType.SceneLayer, Texture.WHITE)
    await scene.addSprite(sprite, false)
  }
  director.applyScene('bench', layers)
  for (const [index, cameraDistance] of CHARACTER_DISTANCES.entries()) {
    const id = `character-${index}`
    await characters.addSprite(new QEVSprite(id, QEVObjectType.Character, Texture.WHITE), false)
    // cameraBound makes the character follow the camera; an unbound one would leave the engine
    // with less to do in each frame.
    director.stageCharacter.showCharacter({ id, assetPath: '', cameraBound: true, cameraDistance })
  }
  return (offsetX) => {
    // The promise is not awaited: the frame is drawn by the ticker's step right after the call,
    // within the measured time.
    void director.applyCamera({ offsetX })
    ticker.step()
  }
}

/** What the stage's design asks of the renderer: a canvas for each layer, drawn into a texture and then presented. */
function bareLayer(distances: number[]): DrawFrame {
  const renderer = createSyncRenderer({ width: 160, height: 90 })
  onTestFinished(() => renderer.destroy())
  const content = new Container()
  const target = RenderTexture.create({ width: 160, height: 90 })
  const stage = new Container({ children: [new Sprite(target)] })
  const planes = distances.map((distance) => ({ distance, sprite: content.addChild(new Sprite(Texture.WHITE)) }))
  return (offsetX) => {
    // A near plane moves further than a far one: at an offset of -40, distance 8 gives 5 and
    // distance 1 gives 40.
    for (const { sprite, distance } of planes) sprite.x = -offsetX / distance
    // Clears the texture first, since the last frame's sprites would otherwise stay in it. The
    // next call then draws the texture to the canvas.
    renderer.render({ container: content, target, clear: true })
    renderer.render(stage)
  }
}

function bareFrame(): DrawFrame {
  // One renderer for the scene layers and one for the characters, so a bare frame makes four
  // render calls.
  const layers = [LAYER_DISTANCES, CHARACTER_DISTANCES].map(bareLayer)
  return (offsetX) => {
    for (const draw of layers) draw(offsetX)
  }
}

async function frameMs(draw: DrawFrame): Promise<number> {
  // Lets the drawing catch up, so that the round measures script and no waiting.
  await new Promise(requestAnimationFrame)
  // The camera goes from 0 to -49 within a round, so each frame has a new position to work out.
  return msPerCall(FRAMES_PER_ROUND, (frame) => draw(-frame))
}

test('four scene layers, twenty sprites in all, under a moving camera', async () => {
  const drawEngine = await engineFrame()
  const drawBare = bareFrame()
  const engineMs: number[] = []
  const bareMs: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    engineMs.push(await frameMs(drawEngine))
    bareMs.push(await frameMs(drawBare))
  }
  report('stage: script per frame, engine', 'ms', ...engineMs)
  report('stage: script per frame, bare renderer', 'ms', ...bareMs)
  // Medians keep a few slow rounds, such as one hit by garbage collection, from deciding the
  // ratio.
  report('stage: engine over bare renderer', 'x', median(engineMs) / median(bareMs))
})
