/*
 * Puts the stage through two mishaps, picture files that are not there and lost WebGL contexts,
 * and expects it to carry on. The first test plays, saves and closes one game, then resumes the
 * save in another. Pictures that should agree may not differ in a single pixel.
 */
import { uuid } from '@engine/base/uuid'
import { block } from '@engine/testing/fixtures/blocks'
import { expect, test, vi } from 'vitest'
import { openGame, PATIENCE } from './game'
import { animate, compile, sampleMeta, say, scene, show } from './sample'
import { countDifferingPixels, expectStoredPictures } from './screen'

/** The sample with the platform of its station and the smile of its heroine missing from the server. */
function damagedMeta() {
  // Replacing in the serialised text reaches the names in whatever field they stand. `$&` puts the
  // match back, so `smile.webp` becomes `gone-smile.webp`.
  return JSON.parse(JSON.stringify(sampleMeta()).replace(/station-platform\.webp|smile\.webp/g, 'gone-$&'))
}

test('a missing picture leaves a hole and a warning, live and after a load', async () => {
  const story = () =>
    compile(
      [
        [scene({ sceneId: 'station', transitionMode: 'cut' }), show('mio', 'sad', 'left')],
        animate('station-2', { y: 0 }, 'station'),
        [show('mio', 'smile', 'right'), say('hole')],
      ],
      damagedMeta(),
    )
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  function takeComplaints(): string {
    // Splicing empties the spies' records, so the complaints of the live play do not turn up again
    // among those of the load.
    const calls = [warnings, errors].flatMap(({ mock }) => mock.calls.splice(0))
    return calls.flat().join('\n')
  }
  // The second engine finds the save only because it is opened with the same id.
  const gameId = uuid()
  const played = await openGame({ gameId })
  void played.engine.run(story())
  await played.restAt('hole')
  const picture = await played.picture()
  await played.archive.save(1)
  played.close()
  const live = takeComplaints()
  expect(live).toContain('[QEVSceneController] 场景纹理加载失败: images/scenes/gone-station-platform.webp')
  expect(live).toContain('images/mio/gone-smile.webp')

  const loaded = await openGame({ gameId })
  await loaded.resume(story(), 1)
  await loaded.restAt('hole')
  const replayed = takeComplaints()
  // The same missing file is reported by QEVSceneController in live play, but by QEVSceneSystem
  // after a load.
  expect(replayed).toContain('[QEVSceneSystem] 场景纹理加载失败: images/scenes/gone-station-platform.webp')
  expect(replayed).toContain('[QEVCharacterSystem] 角色纹理加载失败: images/mio/gone-smile.webp')
  expect(countDifferingPixels(await loaded.picture(), picture)).toBe(0)
  await expectStoredPictures('hole', [['hole', picture]])
})

/** Returns the function that brings them back. */
async function loseContexts(canvases: readonly HTMLCanvasElement[]): Promise<() => Promise<void>> {
  // Fetched while the contexts are alive, because `getExtension` returns null on a lost one and
  // the same objects are needed to restore it.
  const switches = canvases.map((canvas) => canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context'))
  async function everyCanvasHears(event: string, cause: 'loseContext' | 'restoreContext'): Promise<void> {
    // The listeners are in place before the contexts are switched, and the wait ends only when
    // every canvas has had its event.
    const heard = canvases.map((canvas) => new Promise((resolve) => canvas.addEventListener(event, resolve)))
    for (const contextSwitch of switches) contextSwitch?.[cause]()
    await Promise.all(heard)
  }
  await everyCanvasHears('webglcontextlost', 'loseContext')
  return () => everyCanvasHears('webglcontextrestored', 'restoreContext')
}

test('lost contexts come back with the picture that stood, and with what the story did meanwhile', async () => {
  const station = [scene({ sceneId: 'station', transitionMode: 'iris' }), show('mio', 'calm', 'left')]
  const game = await openGame()
  void game.engine.run(
    compile([
      [
        ...station,
        say('before'),
        scene({ sceneId: 'post-office', transitionMode: 'cut' }),
        block('removeCharacter', { characterId: 'mio', motionPreset: 'classic' }),
        ...station,
        say('after'),
      ],
    ]),
  )
  await game.restAt('before')
  const before = await game.picture()

  let restore = await loseContexts(game.canvases())
  // Shows that the loss is visible at all. Without it, the equality after restoring would prove
  // nothing.
  expect(countDifferingPixels(await game.picture(), before)).toBeGreaterThan(0)
  await restore()
  await game.rest()
  expect(countDifferingPixels(await game.picture(), before)).toBe(0)

  restore = await loseContexts(game.canvases())
  void game.engine.continue()
  // By now the story has made a new scene while the contexts are gone. It then returns to the same
  // station and character, which is why 'after' can be compared with `before`.
  await expect.poll(() => game.scenes.getScene('post-office'), PATIENCE).toBeDefined()
  await restore()
  await game.restAt('after')
  expect(countDifferingPixels(await game.picture(), before)).toBe(0)
})
