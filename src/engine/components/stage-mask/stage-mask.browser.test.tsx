/*
 * Mounts a game view in a browser and judges the masks by what the page shows, either by the
 * brightness of screenshot pixels or by the elements present. The scene is white and everything
 * behind it black, so for a clip the mean brightness is the share of the scene left visible.
 * Overlays reach the page through React and may come later than the call that shows them, so the
 * tests wait for an element before they take a picture or count.
 */
import { DomPresentationFreezer } from '@engine/application/render/dom-presentation-freezer'
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { captureElementAsCanvas } from '@engine/application/thumbnail/html-capture'
import { DEFAULT_GRAPHICS_RENDERING_SETTINGS } from '@engine/content/display/graphics'
import { StageDirector } from '@engine/stage/direction/stage-director'
import { StageMaskSystem } from '@engine/stage/mask/stage-mask-system'
import { fakeSprite } from '@engine/testing/fakes/fake-sprite'
import { loadImage, paint } from '@engine/testing/probes/pictures'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { STAGE_MASK_PLANES, type StageMaskDefinition } from '@engine/types/stage-mask'
import { Sprite, Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { gradientVector } from './sheet-fill'

const SIZE = { width: 320, height: 180 }

/** Square: white on the left, opaque black at the top right, clear at the bottom right. */
const picture = paint(200, 200, (pen) => {
  // Drawn with the canvas's initial black, so it has to come before the fill style changes.
  pen.fillRect(100, 0, 100, 100)
  pen.fillStyle = 'white'
  pen.fillRect(0, 0, 100, 200)
})

const pictureURL = URL.createObjectURL(await (await fetch(picture.toDataURL())).blob())

/** A white scene in a black view. */
async function setUp() {
  const { engine, root, ticker, assets } = await mountTestGameView({
    config: {
      ...SIZE,
      background_color: 'black',
      graphicsRendering: { ...DEFAULT_GRAPHICS_RENDERING_SETTINGS, mode: 'fixed' },
    },
    parts: {
      Scene: (owner) => new QEVSceneLayer(owner),
      StageDirector: () => new StageDirector(),
      StageMaskSystem: (owner) => new StageMaskSystem(owner),
    },
  })
  // A screenshot is scaled, and takes in a little of the page around the view.
  root.style.boxShadow = '0 0 0 8px black'
  assets.provide('picture.png', Texture.from(picture, true))
  // Any other name leads to an address without image data, so loading it fails. The test of broken
  // images relies on this.
  Object.assign(assets.api, { getURL: (uri: string) => (uri === 'picture.png' ? pictureURL : 'data:,') })
  const rawSprite = new Sprite({ texture: Texture.WHITE, ...SIZE })
  void engine.getRenderLayer('Scene').addSprite(fakeSprite('white', { rawSprite }))
  const masks = engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem)
  return {
    root,
    masks,
    ticker,
    drawn: (selector: string) => expect.poll(() => root.querySelector(selector)).toBeTruthy(),
    /** The brightness, 0 to 1, of every pixel that the page shows. */
    async photograph() {
      // Steps the ticker first, so that the scene is up to date with the mask when the screenshot
      // is taken.
      ticker.step()
      const shot = await loadImage(`data:image/png;base64,${await page.screenshot({ element: root, save: false })}`)
      const canvas = paint(SIZE.width, SIZE.height, (pen) => pen.drawImage(shot, 0, 0, SIZE.width, SIZE.height))
      const data = canvas.getContext('2d')?.getImageData(0, 0, SIZE.width, SIZE.height).data ?? []
      // Four bytes make a pixel, and red alone stands for the brightness, which is enough because
      // the photographed tests use only greys. The result runs row by row, 320 values to a row.
      return Array.from({ length: data.length / 4 }, (_, index) => (data[index * 4] ?? 0) / 255)
    },
  }
}

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length
const IMAGE = { shape: 'image', image: 'picture.png' } as const
/** A square of the stage's half height. */
const SQUARE = (0.25 * 9) / 16

// The shares follow from a box half as wide and half as high as the stage, a quarter of its area.
// An ellipse fills π/4 of that, which is π/16. At half strength the box takes away 0.125 and
// leaves 0.875. A radius of 5000 is held to 45, half the height of the 160 by 90 box, so the
// corners cost what a 90 by 90 square loses to its circle. Three quarters of the picture are
// opaque, and half of it is white.
test.each<[string, Partial<StageMaskDefinition>, number]>([
  ['an ellipse', { shape: 'ellipse', centerX: 30, centerY: 60 }, Math.PI / 16],
  ['a turned box', { rotation: 30, height: 20 }, 0.1],
  ['a box at half strength, turned inside out', { visibility: 'outside', opacity: 0.5 }, 0.875],
  ['corners too round for their box', { shape: 'rounded-rect', radius: 5000 }, 0.25 - SQUARE * (1 - Math.PI / 4)],
  ['a feathered box', { feather: 12 }, 0.25],
  ['the alpha of an image', IMAGE, 0.25 * 0.75],
  ['the luma of a contained image', { ...IMAGE, imageChannel: 'luma', imageFit: 'contain' }, SQUARE / 2],
  ['the outside of a covering image', { ...IMAGE, imageFit: 'cover', visibility: 'outside' }, 1 - 0.25 * 0.75],
])('a clip and an overlay show the same pixels: %s', async (_, shape, visibleShare) => {
  const { masks, drawn, photograph } = await setUp()
  await masks.showMask({ ...shape, mode: 'clip' })
  const clipped = await photograph()
  await masks.showMask({ ...shape, mode: 'overlay' })
  await drawn('[data-stage-mask-fill]')
  const covered = await photograph()
  // The black that a scaled screenshot takes in around the view darkens it by up to one part in a hundred.
  expect(Math.abs(mean(clipped) - visibleShare)).toBeLessThan(0.005 + 0.01 * visibleShare)
  // Along the outline the two differ: an overlay's feather is a Gaussian blur, a clip's a smooth step.
  expect(mean(clipped.map((value, index) => Math.abs(value - (covered[index] ?? 0))))).toBeLessThan(0.012)
})

test('each plane is drawn last in its own UI layer, and only while it has a mask', async () => {
  const { masks, root, drawn } = await setUp()
  for (const plane of STAGE_MASK_PLANES) {
    await masks.showMask({ plane })
    await drawn(`.${plane}-ui > svg[data-stage-mask-plane="${plane}"]:last-child`)
    // The mask moves to the next plane with each call, so the overlay of the plane before must be
    // gone.
    expect(root.querySelectorAll('[data-stage-mask-plane]')).toHaveLength(1)
  }
})

test('a broken image draws no sheet, and a broken texture falls back to the colour', async () => {
  const { masks, root, drawn } = await setUp()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  await masks.showMask({ id: 'image', shape: 'image', image: 'lost.png' })
  await masks.showMask({ id: 'fill', fillMode: 'texture', texture: 'lost.png' })
  // One warning for each lost file. Waiting for both makes sure that the two failures have been
  // handled before the sheets are counted.
  await expect.poll(() => warn).toHaveBeenCalledTimes(2)
  expect(root.querySelectorAll('[data-stage-mask-fill]')).toHaveLength(1)
  await drawn('[data-stage-mask-texture-fallback]')
  // The same mask now gets a picture that loads. The two fits cover both ways of loading: through
  // the pattern, and through the invisible image.
  for (const textureFit of ['tile', 'contain'] as const) {
    await masks.showMask({ id: 'fill', fillMode: 'texture', texture: 'picture.png', textureFit })
    await drawn(`[data-stage-mask-texture-fit="${textureFit}"]`)
  }
})

test('a blurred, darkened sheet has no pale border and keeps the edge of its hole', async () => {
  const { masks, drawn, photograph } = await setUp()
  const off = { enabled: false, amount: 0, size: 50 }
  const color = { enabled: true, hue: 0, saturation: 100, brightness: 25 }
  const effects = { blur: { enabled: true, amount: 40 }, color, vignette: off, noise: off }
  await masks.showMask({ color: 'white', effects })
  await drawn('[data-stage-mask-effects="true"]')
  const middleRow = (await photograph()).slice(90 * SIZE.width)
  // In the middle row the hole runs from 80 to 240. Pixel 1 lies at the border and 76 on the
  // sheet, where white at a brightness of 25 gives 0.25; 84 is inside the hole and shows the white
  // scene. A blur of 40 applied after the cut would smear 76 and 84 into each other.
  expect([1, 76, 84].map((x) => middleRow[x])).toEqual([0.25, 0.25, 1].map((value) => expect.closeTo(value, 1)))
})

test('a held picture keeps the hole of a mask that goes meanwhile', async () => {
  const { masks, root, drawn, photograph } = await setUp()
  await masks.showMask({})
  await drawn('[data-stage-mask-fill]')
  // The hold has to begin while the mask is still drawn. With the mask then hidden, the whole
  // scene would show and the mean would be near 1 instead of 0.25.
  new DomPresentationFreezer(() => root).onPresentationHoldChanged(true)
  await masks.hideMask()
  expect(mean(await photograph())).toBeCloseTo(0.25, 1)
})

test('a save thumbnail shows the hole that an image cuts', async () => {
  const { masks, root, ticker, drawn } = await setUp()
  await masks.showMask({ ...IMAGE, color: 'blue' })
  await drawn('[data-stage-mask-fill]')
  ticker.step()
  const thumbnail = (await captureElementAsCanvas(root, SIZE, 1)).getContext('2d')
  const colorAt = (x: number) => thumbnail?.getImageData(x, 90, 1, 1).data.slice(0, 3).join()
  // Pixel 20 lies on the blue sheet, left of the box that begins at 80. Pixel 120 falls on the
  // opaque left half of the picture, which cuts the sheet, so the white scene shows.
  expect([colorAt(20), colorAt(120)]).toEqual(['0,0,255', '255,255,255'])
})

test.each([
  ['top-bottom', '50% 0% 50% 100%'],
  ['left-right', '0% 50% 100% 50%'],
  ['diag-down', '0% 0% 100% 100%'],
  ['diag-up', '0% 100% 100% 0%'],
  [180, '50% 100% 50% 0%'],
  [30, '21.1325% 0% 78.8675% 100%'],
] as const)('a gradient towards %s runs %s', (direction, points) => {
  // The points read x1, y1, x2, y2, the order in which `gradientVector` builds its object;
  // reordering the keys there would fail this test.
  expect(Object.values(gradientVector(direction)).join(' ')).toBe(points)
})
