/*
 * Counts what a stage uses and holds: frame requests, decoded pictures, WebGL contexts and looping
 * sounds. The watchers are set up before a game is opened, because they see only what is made
 * after them. Counts that may take a while to settle are polled, while those that must already
 * hold are read once.
 */
import { getEngineRootElement } from '@engine/application/input/root-element'
import { OPAddScene } from '@engine/scripting/operations/stage/add-scene'
import { block } from '@engine/testing/fixtures/blocks'
import { expect, test, vi } from 'vitest'
import { watchAudioGraph } from './audio-graph'
import { countFrameRequests } from './frames'
import { openGame, PATIENCE, SCARCE_MEMORY } from './game'
import { compile, say, scene, show, sound, speak } from './sample'
import { countDifferingPixels } from './screen'

const SKY = 'images/scenes/station-sky.webp'

test('an idle stage requests no frames, although its wait cursor moves and music plays', async () => {
  const game = await openGame()
  const station = scene({ sceneId: 'station', mouseParallaxEnabled: 'true' })
  void game.engine.run(compile([[station, sound('BGM', 'bgm/theme.wav'), speak('tang', 'calm', 'left', 'idle')]]))
  await game.restAt('idle')

  const endless = () =>
    game.holder.getAnimations({ subtree: true }).filter(({ effect }) => effect?.getTiming().iterations === Infinity)
  // Some animation without an end has to be running, or the absence of frame requests would say
  // nothing about a moving cursor.
  await expect.poll(() => endless().length, PATIENCE).toBeGreaterThan(0)
  expect(await countFrameRequests(1000)).toBe(0)
})

test('a preview engine draws its scene beside a running game, which notices neither its coming nor its going', async () => {
  const audio = await watchAudioGraph()
  const game = await openGame({ config: { title: 'Game' } })
  const sky = (props?: object) => scene({ uri: SKY, transitionMode: 'iris', ...props })
  void game.engine.run(
    compile([
      [
        sky(),
        sound('BGM', 'bgm/theme.wav'),
        say('sky'),
        show('mio', 'calm', 'left'),
        say('beside'),
        sky({ transitionDuration: '400' }),
        say('after'),
      ],
    ]),
  )
  await game.restAt('sky')
  const skyAlone = await game.picture()
  // These belong to the whole page and not to one engine, so a second engine could overwrite them.
  // They are read once before the preview opens and again after it has closed.
  const page = () => [document.title, document.activeElement, getEngineRootElement(), Reflect.get(window, 'QEV')]
  const pageBefore = page()

  const preview = await openGame({ preview: true, config: { title: 'Preview' } })
  await preview.engine.run([new OPAddScene({ layers: { uri: SKY }, animated: false })])
  expect(preview.canvases()).toHaveLength(1)
  expect(countDifferingPixels(await preview.picture(), skyAlone)).toBe(0)
  await game.advanceTo('beside')
  const beside = await game.picture()
  expect(countDifferingPixels(beside, skyAlone)).toBeGreaterThan(0)

  // The preview is closed while the game is in mid-transition, when a teardown that touched
  // anything shared would show. The transition leads to the same sky, so 'after' must look like
  // 'beside'.
  await game.advanceIntoTransition()
  preview.close()
  await game.restAt('after')
  expect(countDifferingPixels(await game.picture(), beside)).toBe(0)
  // Compared by identity, so another element or object that merely looks alike does not pass.
  for (const [index, value] of page().entries()) expect(value).toBe(pageBefore[index])
  // One start at full gain over the whole test also shows that the game's music was not begun
  // again.
  expect([audio.loops(), audio.takeStarted()]).toEqual([[['theme', 1]], ['theme']])
})

/** The decoded pictures and the WebGL contexts that are made from now on and not given back. */
function watchMemory() {
  const decodes = vi.spyOn(window, 'createImageBitmap')
  const contexts = vi.spyOn(HTMLCanvasElement.prototype, 'getContext')
  return {
    // A decode still under way counts as held. A closed ImageBitmap has width 0, so a picture
    // drops out once it is given back.
    pictures: () =>
      decodes.mock.settledResults.filter(({ type, value }) => type === 'incomplete' || value.width > 0).length,
    contexts: () =>
      new Set(
        contexts.mock.results
          .map(({ value }) => value)
          .filter((context) => context instanceof WebGL2RenderingContext && !context.isContextLost()),
      ).size,
  }
}

test('where memory is scarce, only the pictures on stage stay after a play and after a load', async () => {
  const memory = watchMemory()
  const game = await openGame({ config: SCARCE_MEMORY })
  void game.engine.run(
    compile([
      [
        scene({ sceneId: 'station' }),
        show('mio', 'calm', 'left'),
        show('tang', 'calm', 'right'),
        say('full'),
        scene({ uri: SKY, transitionMode: 'rule' }),
        show('mio', 'sad', 'left'),
        block('removeCharacter', { characterId: 'tang', motionPreset: 'classic' }),
        say('two'),
      ],
    ]),
  )
  await game.restAt('full')
  await game.advanceTo('two')
  // The two are the sky and mio's sad picture. The station, her calm picture and tang must have
  // been let go.
  await expect.poll(memory.pictures, PATIENCE).toBe(2)
  await game.archive.save(1)
  await game.archive.load(1)
  await game.restAt('two')
  await expect.poll(memory.pictures, PATIENCE).toBe(2)
})

test('destroying in mid-transition leaves no picture, context, sound or frame request', async () => {
  const memory = watchMemory()
  const audio = await watchAudioGraph()
  const errors = vi.spyOn(console, 'error')
  const game = await openGame()
  void game.engine.run(
    compile([
      [
        scene({ uri: SKY }),
        sound('SE', 'se/sea.wav'),
        speak('tang', 'calm', 'left', 'last'),
        scene({ sceneId: 'post-office', transitionMode: 'iris', transitionDuration: '60000' }),
        scene({ sceneId: 'lighthouse' }),
        say('never'),
      ],
    ]),
  )
  await game.restAt('last')
  void game.engine.continue()
  await expect.poll(() => game.engine.getRenderLayer('Scene').getSpriteList().length, PATIENCE).toBe(4)
  const held = () => [memory.pictures(), memory.contexts(), audio.loops().length]
  // Each count has to be above zero first, or its fall to zero would prove nothing.
  expect(held()).not.toContain(0)

  game.engine.destroy()
  await expect.poll(held, PATIENCE).toEqual([0, 0, 0])
  await expect.poll(() => countFrameRequests(100), PATIENCE).toBe(0)
  expect([game.holder.childElementCount, errors.mock.calls]).toEqual([0, []])
})
