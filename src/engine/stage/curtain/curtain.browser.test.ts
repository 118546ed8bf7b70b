/*
 * Mounts the curtain system and its layer in a real view of 160 by 100 and checks what a player
 * would see: drawn pixels for the bands, computed or inline style for the full-screen page
 * element. The tests share one setup that returns the parts and two helpers, one that steps a
 * frame and measures the bands, one that moves the element's animation to a given time. Bands
 * advance with the test ticker, while the element's fade is a browser animation, so the two kinds
 * are driven differently. A move started here has to be stepped, seeked or interrupted before its
 * promise is awaited, or the test would hang.
 */
import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { DEFAULT_GRAPHICS_RENDERING_SETTINGS } from '@engine/content/display/graphics'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, onTestFinished, test, vi } from 'vitest'
import { QEVCurtainLayer } from './curtain-layer'
import { QEVCurtainSystem } from './curtain-system'

const RED = [255, 0, 0, 255]
/**
 * Ten minutes, far longer than a test runs, so a move of this length that settles was ended by
 * something other than its own arrival.
 */
const LONG_MS = 600_000

async function setUp() {
  const { engine, ticker, root } = await mountTestGameView({
    config: { width: 160, height: 100, graphicsRendering: { ...DEFAULT_GRAPHICS_RENDERING_SETTINGS, mode: 'fixed' } },
    parts: { Curtain: (owner) => new QEVCurtainLayer(owner), CurtainSystem: (owner) => new QEVCurtainSystem(owner) },
  })
  // Only `performance` is faked, so ordinary timeouts and promises still run for real.
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const layer = engine.getRenderLayer('Curtain')
  const element = root.querySelector<HTMLElement>('[data-qev-curtain-full-overlay]')
  if (!element) throw new Error('The view has no compositor.')
  const clock = engine.getPerformanceAnimationClock()
  return {
    engine,
    ticker,
    layer,
    element,
    clock,
    curtain: engine.getSubSystem(QEVEngineSubSystem.CurtainSystem),
    /** Draws a frame that much later, and tells how many drawn pixels lie along the middle lines, from the top, bottom, left and right edge. */
    bands(afterMs?: number) {
      // The step comes first, because it both advances the moves and draws the picture that is
      // captured next.
      ticker.step(afterMs)
      const picture = layer.captureScreenshotCanvas({ width: 160, height: 100 })?.getContext('2d')
      const drawnIn = (x: number, y: number, width: number, height: number) =>
        picture?.getImageData(x, y, width, height).data.filter((value, index) => index % 4 === 3 && value > 127).length
      // Column 80 is split at row 50 and row 50 at column 80. Of each pixel's four values only
      // alpha counts, and only above 127. A letterbox 21 deep therefore gives 21, 21, 0, 0, since
      // row 50 runs through the open middle.
      return [drawnIn(80, 0, 1, 50), drawnIn(80, 50, 1, 50), drawnIn(0, 50, 80, 1), drawnIn(80, 50, 80, 1)]
    },
    seekFade: (ms: number) => listPerformancePreviewAnimations(clock).at(-1)?.seek(ms),
  }
}

// Size 20 makes bands 21 pixels deep here. Two of them cover 42 of 100 rows or 42 of 160 columns.
// A windowbox leaves 58 rows by 118 columns open and so covers 1 - 0.58 * 0.7375, about 0.572.
test.each([
  ['letterbox', [21, 21, 0, 0], 0.42],
  ['pillarbox', [0, 0, 21, 21], 42 / 160],
  ['windowbox', [21, 21, 21, 21], 1 - 0.58 * (118 / 160)],
] as const)('a %s slides in and out', async (mode, depths, coverage) => {
  const { curtain, layer, ticker, bands } = await setUp()
  const covering = curtain.start({ mode, color: 0xff0000, curtain_size: 20, duration: 300 })
  // The move is linear, so 100 of 300 ms bring a band of 21 to 7.
  expect(bands(100)).toEqual(depths.map((depth) => depth / 3))
  ticker.step(200)
  await covering
  expect(bands()).toEqual(depths)
  expect(pixelAt(layer, 0, 0)).toEqual(RED)
  expect(layer.getInspectionSnapshot()).toMatchObject({ mode, color: '#ff0000', coverage: expect.closeTo(coverage) })

  // No duration is given: the default lift is still under way at 1900 ms and done at 2000.
  const lifting = curtain.close({ mode })
  ticker.step(1900)
  expect(layer.getInspectionSnapshot().opened).toBe(false)
  ticker.step(100)
  await lifting
  expect(bands()).toEqual([0, 0, 0, 0])
  // One more step after the last change, after which no listener may be left on the ticker, or an
  // idle curtain would keep asking for frames.
  ticker.step()
  expect(ticker.getTicker().count).toBe(0)
})

test('a band that is lifted during a seek stays away, and one of another size leaves the others alone', async () => {
  const { curtain, layer, bands } = await setUp()
  const running = curtain.start({ mode: 'letterbox', curtain_size: 30, duration: LONG_MS })
  // Entering seek mode settles the ten-minute move, otherwise the next await would never return.
  layer.setSeekMode(true)
  await running
  await curtain.start({ mode: 'pillarbox', curtain_size: 10, duration: 0 })
  layer.setSeekMode(false)
  expect(bands()).toEqual([31, 31, 11, 11])

  layer.setSeekMode(true)
  await curtain.close({ mode: 'letterbox', duration: 0 })
  // Closing a mode that is not shown must leave the pillarbox as it is.
  await curtain.close({ mode: 'full-screen', duration: 0 })
  layer.setSeekMode(false)
  expect(bands()).toEqual([0, 0, 11, 11])
  layer.clearAllSprites()
  expect(bands()).toEqual([0, 0, 0, 0])
})

test('bands stand still with the clock, and a newer move lets the older caller go', async () => {
  const { curtain, ticker, clock, bands } = await setUp()
  // Size 39 gives a depth of 40, so 100 of 400 ms make 10.
  const first = curtain.start({ mode: 'letterbox', curtain_size: 39, duration: 400 })
  ticker.step(100)
  clock.pause('menu')
  ticker.step(5000)
  expect(bands()).toEqual([10, 10, 0, 0])
  clock.resume('menu')
  // The lift starts from the 10 reached so far, not from 40, and half of its 100 ms leaves 5.
  // Taking over also resolves the first promise.
  void curtain.close({ mode: 'letterbox', duration: 100 })
  await first
  expect(bands(50)).toEqual([5, 5, 0, 0])
})

test('the full-screen curtain is the page element: a fade goes on from what is shown, and bands remove it', async () => {
  const { curtain, element, clock, bands, seekFade } = await setUp()
  // With the clock paused the browser does not advance the fade by itself, so the opacity depends
  // on the seeks alone.
  clock.pause('preview')
  const covering = curtain.start({ color: 'red', duration: 1000 })
  seekFade(600)
  // The width is 160 plus an overscan of 4 on either side.
  expect(getComputedStyle(element)).toMatchObject({ opacity: '0.6', backgroundColor: 'rgb(255, 0, 0)', width: '168px' })
  expect(bands()).toEqual([0, 0, 0, 0])
  // The lift begins at the 0.6 on show, so half way through it stands at 0.3.
  const lifting = curtain.close({ duration: 1000 })
  await covering
  seekFade(500)
  expect(getComputedStyle(element).opacity).toBe('0.3')
  // The page rejects this text as a colour, which leaves the black that was set just before it.
  void curtain.start({ mode: 'letterbox', color: 'no colour', duration: 1000 })
  await lifting
  expect(getComputedStyle(element)).toMatchObject({ opacity: '0', backgroundColor: 'rgb(0, 0, 0)' })
})

test('the canvas takes the cover over from the element, and hands it back', async () => {
  const { curtain, layer, ticker, element } = await setUp()
  await curtain.start({ color: '#f00', duration: 0 })
  // The opacity of 1 moves to the canvas, which shows it from the next drawn frame.
  layer.detachFullScreenCompositor(element)
  ticker.step()
  expect(pixelAt(layer, 80, 50)).toEqual(RED)
  const other = document.createElement('div')
  layer.attachFullScreenCompositor(other)
  ticker.step()
  // The new element gets both the opacity and the last colour, while the canvas pixel is
  // transparent again.
  expect([pixelAt(layer, 80, 50)[3], other.style.opacity, other.style.backgroundColor]).toEqual([
    0,
    '1',
    'rgb(255, 0, 0)',
  ])
})

test('after a load a curtain without a colour is black again', async () => {
  const { curtain, layer, element } = await setUp()
  await curtain.start({ color: 'white', duration: 0 })
  layer.clearAllSprites()
  await curtain.start({ duration: 0 })
  expect(element.style).toMatchObject({ opacity: '1', backgroundColor: 'rgb(0, 0, 0)' })
})

test('after a seek the element changes only when the canvas has committed', async () => {
  const { curtain, layer, ticker, element } = await setUp()
  layer.startOffscreenRendering()
  layer.setSeekMode(true)
  await curtain.start({ color: 'white', duration: LONG_MS })
  layer.setSeekMode(false)
  layer.stopOffscreenRendering()
  // Lets pending promise callbacks run, to show that leaving the seek alone does not touch the
  // element.
  await Promise.resolve()
  expect(element.style).toMatchObject({ opacity: '0', backgroundColor: 'rgb(0, 0, 0)' })
  ticker.step()
  // The change follows the drawn frame asynchronously, hence the poll. An inline style keeps a
  // colour word as written, so this reads white and not rgb().
  await expect.poll(() => element.style).toMatchObject({ opacity: '1', backgroundColor: 'white' })
})

test.each(['letterbox', 'full-screen'] as const)('a render fault fails a running %s', async (mode) => {
  const { curtain, layer, ticker } = await setUp()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const covering = curtain.start({ mode, duration: LONG_MS })
  const container = layer.getFilterContainer()
  if (container) {
    // Pixi calls onRender while it draws, so the throw breaks the frame itself. Bands and cover
    // both listen for faults of the layer and reject with this error.
    container.onRender = () => {
      throw new Error('broken')
    }
  }
  ticker.step()
  await expect(covering).rejects.toThrow('broken')
})
