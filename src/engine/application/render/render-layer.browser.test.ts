/*
 * Runs render layers on real WebGL contexts and checks what they draw, when they draw and how
 * their waits settle. A test stage supplies the engine, its layers and, in most tests, a ticker
 * that is stepped by hand. Sprites are added, frames are stepped, and pixels are then read from
 * the presented canvas or through the stage's probe. Lost contexts, holds, seeks, faults and a
 * second initialisation are forced on the layers, whose picture and waits must come out right
 * afterwards.
 */
import { sleep } from '@engine/base/signals'
import { createTween } from '@engine/base/tweens'
import { fakeSprite } from '@engine/testing/fakes/fake-sprite'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import type { RenderLayerApi } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import { AlphaFilter, Sprite, Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { attachFilter, detachFilter, filtersOf } from './filter-list'
import { registerContinuousRender } from './render-invalidation'
import { RenderTickerCoordinator } from './render-ticker'
import { getScreenshotCanvasProvider } from './screenshot-providers'
import { StageFilter } from './stage-filter'
import { createOffscreenCanvas, WebGLContextManager } from './webgl-context-manager'

const RED = [255, 0, 0, 255]
const BLUE = [0, 0, 255, 255]
const NOTHING = [0, 0, 0, 0]

/**
 * Adds a red box of 160 by 90 at the origin under the id 'box'. The given members override those
 * of the fake sprite, so a test can put in its own update or dispose hook.
 */
function addBox(layer: RenderLayerApi, members: Partial<StageSprite> = {}): Sprite {
  const box = new Sprite({ texture: Texture.WHITE, tint: 0xff0000, width: 160, height: 90 })
  void layer.addSprite(fakeSprite('box', { rawSprite: box, ...members }))
  return box
}

/** What the page sees; readable only in the task that presented it. */
function canvasPixel(layer: RenderLayerApi, x: number, y: number): number[] {
  const view = layer.view()
  const context = new OffscreenCanvas(1, 1).getContext('2d')
  // Drawing the canvas shifted by minus x and minus y puts the wanted pixel on the single pixel of
  // the probe. Without a canvas the probe stays blank and reads as NOTHING.
  if (view) context?.drawImage(view, -x, -y)
  return [...(context?.getImageData(0, 0, 1, 1).data ?? [])]
}

/**
 * Without a target the promise never settles, so a missing canvas shows as a timeout and not as a
 * pass.
 */
function nextEvent(target: EventTarget | undefined, name: string): Promise<unknown> {
  return new Promise((resolve) => target?.addEventListener(name, resolve, { once: true }))
}

test('a layer draws in the very task that made it, and follows a change of resolution', () => {
  const { engine, scene, ticker } = createTestStage()
  const box = addBox(scene)
  ticker.step()
  expect(canvasPixel(scene, 150, 80)).toEqual(RED)

  engine.setResolution(320, 180)
  // On the stage of 320 by 180 the box now fills the lower right quarter, so the old sample point
  // is empty and the one near the far corner is red.
  box.position.set(160, 90)
  ticker.step()
  expect([canvasPixel(scene, 150, 80), canvasPixel(scene, 310, 170)]).toEqual([NOTHING, RED])
})

test('an idle stage requests no frames; a tween wakes it and is drawn to its end', async () => {
  const { engine, scene, characters } = createTestStage({
    parts: { renderTicker: () => new RenderTickerCoordinator() },
  })
  const box = addBox(scene)
  // Both layers must have their first picture before the spy is set, or the request for that frame
  // would be counted.
  await Promise.all([scene.waitForRenderCommit(), characters.waitForRenderCommit()])
  const requestFrame = vi.spyOn(window, 'requestAnimationFrame')
  await sleep(200)
  expect(requestFrame).not.toHaveBeenCalled()

  await new Promise((resolve) => createTween(box, engine.sceneTweenGroup).to({ x: 80 }, 50).onComplete(resolve).start())
  await sleep(0)
  // Requests made up to the end of the tween are expected; only later ones would show that the
  // stage does not go back to sleep.
  requestFrame.mockClear()
  await sleep(200)
  expect(requestFrame).not.toHaveBeenCalled()
  // The box ends with its left edge at 80, so 79 is empty and 80 is red. A layer that stopped one
  // frame early would show an earlier position.
  expect([pixelAt(scene, 79, 10), pixelAt(scene, 80, 10)]).toEqual([NOTHING, RED])
})

test('a lost context comes back with its picture, and only stable waits outlast it', async () => {
  const { scene, ticker } = createTestStage()
  addBox(scene)
  ticker.step()
  const canvas = scene.view()
  const control = canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')
  // Both waits are filed before the loss. The plain one is answered by the loss itself, the stable
  // one stays open until the restored context has presented.
  const [plain, stable] = [scene.waitForRenderCommit(), scene.waitForStableRenderCommit()]

  control?.loseContext()
  await nextEvent(canvas, 'webglcontextlost')
  expect(await plain).toBe('skipped')
  // The await above resumes while the loss event is still being dispatched; this lets the dispatch
  // end before a restore is asked for.
  await sleep(0)
  control?.restoreContext()
  await nextEvent(canvas, 'webglcontextrestored')

  ticker.step()
  expect(canvasPixel(scene, 10, 10)).toEqual(RED)
  expect(await stable).toBe('committed')
})

test.each([
  ['knows', undefined],
  ['does not know yet', false],
])('a layer that was first drawn on a context that %s its loss has its picture once it is back', async (_, answer) => {
  for (const method of ['warn', 'error'] as const) muteConsole(method)
  const { scene, ticker } = createTestStage()
  addBox(scene)
  const canvas = scene.view()
  const control = canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')
  control?.loseContext()
  const inquiry = vi.spyOn(WebGL2RenderingContext.prototype, 'isContextLost')
  // The spy alone passes the real answer through. The second case makes the context deny its loss,
  // so drawing goes ahead on a context that no longer works.
  if (answer !== undefined) inquiry.mockReturnValue(answer)
  ticker.step()
  inquiry.mockRestore()

  await nextEvent(canvas, 'webglcontextlost')
  await sleep(0)
  control?.restoreContext()
  await nextEvent(canvas, 'webglcontextrestored')
  // If the draw on the lost context raised a fault, the restore has cleared it and marked the
  // layer dirty, so one step is enough.
  ticker.step()
  expect(canvasPixel(scene, 10, 10)).toEqual(RED)
})

test('a context that is lost while its layer is being made draws once it is back', async () => {
  const { getContext } = HTMLCanvasElement.prototype
  const controls: (WEBGL_lose_context | null)[] = []
  // Passes each request on to the browser and then loses the WebGL2 context whose control was
  // noted last, before its layer can be finished.
  const making = vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(function (
    this: HTMLCanvasElement,
    ...request: Parameters<typeof getContext>
  ) {
    const context = getContext.apply(this, request)
    if (context instanceof WebGL2RenderingContext) controls.push(context.getExtension('WEBGL_lose_context'))
    controls.at(-1)?.loseContext()
    return context
  })
  let trials = 0
  // Reports each shader as not compiled. The count turns an endless retry into an error, because a
  // page that hangs could not even fail the test.
  const compiling = vi.spyOn(WebGL2RenderingContext.prototype, 'getShaderParameter').mockImplementation(() => {
    if (++trials > 1000) throw new Error('The page would hang.')
    return false
  })
  const { scene, ticker } = createTestStage()
  // Only the making is to be disturbed; left in place, the mocks would lose the context again and
  // fail its shaders after the restore.
  making.mockRestore()
  compiling.mockRestore()

  await nextEvent(scene.view(), 'webglcontextlost')
  await sleep(0)
  // The events awaited are those of the scene, so this relies on the scene's context being the
  // first one made.
  controls[0]?.restoreContext()
  await nextEvent(scene.view(), 'webglcontextrestored')
  addBox(scene)
  ticker.step()
  expect(canvasPixel(scene, 10, 10)).toEqual(RED)
})

type Stage = ReturnType<typeof createTestStage>

// Each entry starts an interruption and returns the function that ends it, so one test body serves
// all three.
test.each<[string, (stage: Stage) => () => unknown]>([
  ['a presentation hold', ({ engine }) => engine.holdPresentation()],
  [
    'offscreen rendering',
    ({ scene }) => {
      scene.startOffscreenRendering()
      return () => scene.stopOffscreenRendering()
    },
  ],
  [
    'a render pause',
    ({ scene }) => {
      scene.setRenderPaused(true)
      return () => scene.setRenderPaused(false)
    },
  ],
])('%s keeps the old picture until it ends', async (_, interrupt) => {
  const stage = createTestStage()
  const { scene, ticker } = stage
  const box = addBox(scene)
  ticker.step()
  const end = interrupt(stage)
  // The box turns blue during the interruption, which tells the old picture from a new one.
  box.tint = 0x0000ff
  const committed = vi.fn()
  const stable = scene.waitForStableRenderCommit().then(committed)
  ticker.step()
  // A plain wait is answered at once during an interruption, while the stable one filed before it
  // stays open.
  expect(await scene.waitForRenderCommit()).toBe('skipped')
  expect(committed).not.toHaveBeenCalled()
  expect(pixelAt(scene, 10, 10)).toEqual(RED)

  end()
  // The stable wait left the layer dirty, so a single step after the end draws the blue box and
  // answers it.
  ticker.step()
  await stable
  expect(committed).toHaveBeenCalledWith('committed')
  expect(pixelAt(scene, 10, 10)).toEqual(BLUE)
})

test('a seek answers every wait, and what it added is drawn when it ends', async () => {
  const { scene, ticker } = createTestStage()
  const stable = scene.waitForStableRenderCommit()
  scene.setSeekMode(true)
  addBox(scene)
  ticker.step()
  // One wait was open when the seek began and the other is made during it. Unlike the
  // interruptions above, a seek skips stable waits too.
  expect(await Promise.all([stable, scene.waitForStableRenderCommit()])).toEqual(['skipped', 'skipped'])
  scene.setSeekMode(false)
  ticker.step()
  expect(pixelAt(scene, 10, 10)).toEqual(RED)
})

test('a faulted layer fails its waits and ends its tweens while the others draw on', async () => {
  const { engine, scene, characters, ticker } = createTestStage()
  const fault = new Error('broken')
  // A tween of 1e9 ms cannot run out during the test, so its completion proves that the fault has
  // ended it.
  const startTween = () =>
    new Promise((resolve) => createTween({ x: 0 }, engine.uiTweenGroup).to({ x: 1 }, 1e9).onComplete(resolve).start())
  addBox(scene, {
    onUpdate() {
      throw fault
    },
  })
  addBox(characters)
  const [wait, tween] = [scene.waitForStableRenderCommit(), startTween()]
  ticker.step()

  await expect(wait).rejects.toBe(fault)
  await expect(scene.waitForRenderCommit()).rejects.toBe(fault)
  // The listener is added after the fault and must still be told of it.
  expect(await new Promise((resolve) => scene.onRenderFault(resolve))).toBe(fault)
  // One tween was running when the fault came, the other starts afterwards. Both must reach their
  // end value, or code that awaits them would hang.
  expect([await tween, await startTween()]).toEqual([{ x: 1 }, { x: 1 }])
  expect(pixelAt(characters, 10, 10)).toEqual(RED)
  // The faulted layer was detached, and the other has drawn its picture and is idle, so nothing is
  // left on the ticker.
  expect(ticker.getTicker().count).toBe(0)
})

test('a display that reports no change is updated but not drawn; a continuous filter always is', () => {
  const { scene, ticker } = createTestStage()
  const onUpdate = vi.fn(() => false)
  const box = addBox(scene, { needsContinuousUpdates: () => true, onUpdate })
  const drawn = vi.fn()
  // Pixi calls this hook whenever it renders the box, which makes it a counter of drawings.
  box.onRender = drawn
  const drawingsInTwoFrames = () => {
    // The first step pays off any redraw still owed from the setup; only the two steps after it
    // are counted.
    ticker.step()
    drawn.mockClear()
    ticker.step()
    ticker.step()
    return drawn.mock.calls.length
  }
  expect(drawingsInTwoFrames()).toBe(0)
  onUpdate.mockReturnValue(true)
  expect(drawingsInTwoFrames()).toBe(2)

  // With the sprite quiet again, the filter alone has to keep the layer drawing.
  onUpdate.mockReturnValue(false)
  const filter = new AlphaFilter()
  registerContinuousRender(filter)
  attachFilter(scene.getFilterContainer() ?? box, filter)
  expect(drawingsInTwoFrames()).toBe(2)
})

test('a filter of the whole layer cuts nothing off a shifted picture, and soft pixels keep their colour', () => {
  const { scene, ticker } = createTestStage()
  const box = addBox(scene)
  box.x = -30
  // The two shifts cancel out on screen. The sample at x 5 shows what lies at x -25 inside the
  // container, which a filter area starting at zero there would cut off.
  scene.getOffscreenContainer()?.position.set(30, 0)
  attachFilter(scene.getFilterContainer() ?? box, new AlphaFilter({ alpha: 0.6 }))
  ticker.step()
  // An alpha of 0.6 gives 153 out of 255, while red stays at 255 and is not darkened by the alpha.
  expect(pixelAt(scene, 5, 10)).toEqual([255, 0, 0, 153])
})

test('own filters know their place in the world and in their frame, chained and nested', () => {
  const { scene, ticker } = createTestStage()
  const box = addBox(scene)
  box.setSize(50, 50)
  box.position.set(100, 20)
  // Red and green carry the world position in whole pixels, and blue is full in the right half of
  // the frame.
  const fragment =
    'void main() { finalColor = vec4(floor(worldPosition()) / 255.0, step(0.5, framePosition().x), 1.0); }'
  const [place, foreign] = [new StageFilter({ name: 'place', fragment }), new AlphaFilter()]
  attachFilter(box, place)
  attachFilter(box, foreign)
  attachFilter(scene.getFilterContainer() ?? box, new AlphaFilter())
  ticker.step()
  // The box runs from x 100 to 150, so its middle is 125: blue is 0 at 123 and 255 at 126, while
  // red and green repeat the sampled coordinates.
  expect([pixelAt(scene, 123, 30), pixelAt(scene, 126, 60)]).toEqual([
    [123, 30, 0, 255],
    [126, 60, 255, 255],
  ])

  detachFilter(box, place)
  expect(filtersOf(box)).toEqual([foreign])
  ticker.step()
  expect(pixelAt(scene, 123, 30)).toEqual(RED)
  // Cleanup may reach a filter after its object is gone, so detaching must tolerate a destroyed
  // one.
  box.destroy()
  expect(() => detachFilter(box, foreign)).not.toThrow()
})

test('prepared textures are uploaded once, unusable ones never', async () => {
  const { scene } = createTestStage()
  const picture = () => Texture.from(document.createElement('canvas'))
  const [fresh, destroyed] = [picture(), picture()]
  destroyed.destroy(true)
  const upload = vi.spyOn(WebGL2RenderingContext.prototype, 'createTexture')
  // One usable texture is given twice here and once more below, next to an absent, an empty and a
  // destroyed one; a single upload may result.
  await scene.prepareTextures([fresh, undefined, Texture.EMPTY, destroyed, fresh])
  await scene.prepareTextures([fresh])
  expect(upload).toHaveBeenCalledOnce()
  fresh.destroy(true)
})

test('a layer takes part in the page only while it has a picture, which its last sprite takes along', () => {
  const { scene, characters, ticker } = createTestStage()
  const draw = vi.spyOn(WebGL2RenderingContext.prototype, 'drawElements')
  const isSeen = (layer: RenderLayerApi) => layer.view()?.checkVisibility({ visibilityProperty: true })
  ticker.step()
  expect([draw.mock.calls.length, isSeen(scene), isSeen(characters)]).toEqual([0, false, false])
  expect(pixelAt(scene, 10, 10)).toEqual(NOTHING)

  addBox(scene)
  ticker.step()
  expect([isSeen(scene), isSeen(characters)]).toEqual([true, false])

  void scene.removeSprite('box', false)
  ticker.step()
  // The canvas must be emptied as well as hidden, because old pixels could still be read from a
  // hidden canvas.
  expect([isSeen(scene), canvasPixel(scene, 10, 10), pixelAt(scene, 10, 10)]).toEqual([false, NOTHING, NOTHING])
})

test('initialising again gives back all that the old canvas held', async () => {
  const { scene, host, ticker } = createTestStage()
  const contexts = WebGLContextManager.getInstance().getContextCount()
  const dispose = vi.fn()
  addBox(scene, { dispose })
  const old = scene.view()
  const wait = scene.waitForStableRenderCommit()

  // The layer still has a surface, so this call destroys it first, which skips the open wait and
  // disposes of the sprite.
  scene.initLayer(createOffscreenCanvas(host))
  expect(await wait).toBe('skipped')
  expect(dispose).toHaveBeenCalledOnce()
  expect([old?.isConnected, old && getScreenshotCanvasProvider(old)]).toEqual([false, undefined])
  // The old context is given back before the new one counts, so the total stays the same.
  expect(WebGLContextManager.getInstance().getContextCount()).toBe(contexts)
  addBox(scene)
  ticker.step()
  expect(pixelAt(scene, 10, 10)).toEqual(RED)
  // Sizes below one pixel still give a canvas of 1 by 1, not an empty one.
  expect(scene.captureScreenshotCanvas({ width: 0.4, height: 0.4 })).toMatchObject({ width: 1, height: 1 })
})
