import { waitForPaint } from '@engine/base/paint'
import { fakeSprite } from '@engine/testing/fakes/fake-sprite'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { Sprite, Texture } from 'pixi.js'
import { expect, test } from 'vitest'
import { QEVSceneLayer } from '../scene-layer'

const RED = [255, 0, 0, 255]
const BLUE = [0, 0, 255, 255]
/** Long enough never to end by itself: the tests move the fade by hand. */
const FADE_MS = 1_000_000

/** A red scene has just been replaced by a blue one, and its still is half faded. */
function startCrossfade() {
  const stage = createTestStage()
  const { scene, ticker, host } = stage
  if (!(scene instanceof QEVSceneLayer)) throw new Error('The scene layer was replaced.')
  const box = new Sprite({ texture: Texture.WHITE, tint: 0xff0000, width: 160, height: 90 })
  void scene.addSprite(fakeSprite('box', { rawSprite: box }))
  ticker.step()

  const faded = scene.createDisplayRefreshCrossfade()?.fadeOut(FADE_MS)
  box.tint = 0x0000ff
  scene.requestRender()
  ticker.step()
  const [animation] = host.getAnimations({ subtree: true })
  if (!animation) throw new Error('Nothing fades.')
  animation.currentTime = FADE_MS / 2

  const overlays = () =>
    [...host.querySelectorAll<HTMLCanvasElement>('[data-qev-scene-crossfade-overlay]')].map((overlay) => ({
      colour: [...(overlay.getContext('2d')?.getImageData(5, 5, 1, 1).data ?? [])],
      opacity: Number(Number(getComputedStyle(overlay).opacity).toFixed(1)),
    }))
  return { ...stage, scene, faded, animation, overlays }
}

const HALF_RED = { colour: RED, opacity: 0.5 }

test('the old scene fades over the new one while the ticker idles, and pauses with the clock', async () => {
  const { engine, scene, ticker, faded, animation, overlays } = startCrossfade()
  expect([overlays(), pixelAt(scene, 5, 5)]).toEqual([[HALF_RED], BLUE])
  expect(scene.view()?.nextElementSibling?.getAnimations()).toEqual([animation])
  expect(ticker.getTicker().count).toBe(0)

  engine.getPerformanceAnimationClock().pause('menu')
  scene.setRenderPaused(true)
  scene.setRenderPaused(false)
  expect(animation.playState).toBe('paused')
  engine.getPerformanceAnimationClock().resume('menu')
  expect(animation.playState).toBe('running')

  animation.currentTime = FADE_MS - 1
  await faded
  expect(overlays()).toEqual([])
})

test('the old scene covers a lost context, and fades on once the new one is drawn again', async () => {
  muteConsole('error')
  muteConsole('warn')
  const { scene, host, ticker, animation, overlays } = startCrossfade()
  const canvas = scene.view()
  const control = canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')
  const covered = [HALF_RED, { colour: RED, opacity: 1 }]

  control?.loseContext()
  await expect.poll(overlays).toEqual(covered)
  const restored = new Promise((resolve) => canvas?.addEventListener('webglcontextrestored', resolve))
  control?.restoreContext()
  await restored
  await waitForPaint(host)
  expect([overlays(), animation.playState]).toEqual([covered, 'paused'])

  ticker.step()
  await expect.poll(overlays).toEqual([HALF_RED])
  expect([pixelAt(scene, 5, 5), animation.playState]).toEqual([BLUE, 'running'])
})

test('a fade ended by a seek leaves only after a new picture, and a pause calls that off', async () => {
  const { scene, host, ticker, faded, overlays } = startCrossfade()
  scene.startOffscreenRendering()
  scene.setSeekMode(true)
  await faded
  expect(scene.createDisplayRefreshCrossfade()).toBeUndefined()
  scene.setSeekMode(false)
  scene.stopOffscreenRendering()
  ticker.step()
  scene.setRenderPaused(true)
  await waitForPaint(host)
  await waitForPaint(host)
  expect(overlays()).toHaveLength(1)

  scene.setRenderPaused(false)
  ticker.step()
  await expect.poll(overlays).toEqual([])
})

test('a fault of the layer rejects the fade and leaves the still until the layer is cleared', async () => {
  muteConsole('error')
  const { scene, ticker, faded, overlays } = startCrossfade()
  const needsContinuousUpdates = () => true
  const onUpdate = () => {
    throw new Error('broken')
  }
  void scene.addSprite(fakeSprite('broken', { needsContinuousUpdates, onUpdate }))
  ticker.step()
  await expect(faded).rejects.toThrow('broken')
  expect(overlays()).toEqual([HALF_RED])
  scene.clearAllSprites()
  expect(overlays()).toEqual([])
})
