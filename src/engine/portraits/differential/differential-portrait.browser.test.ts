/*
 * Draws small portraits into a render texture and checks the pixels that come out, along with the
 * part found at a point. A test calls `create`, which builds the display on a 64 by 64 stage and
 * returns it with a pixel reader. Each read renders the stage again, so a change of tint or scale
 * shows in the next read.
 */
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { FakeAssets } from '@engine/testing/fakes/fake-assets'
import { paint } from '@engine/testing/probes/pictures'
import { Container, RenderTexture, Texture } from 'pixi.js'
import { expect, onTestFinished, test } from 'vitest'
import { createDifferentialPortraitDisplay } from './differential-portrait-runtime'

const SIDE = 64
const still = { points: Array(4).fill({ x: 0.25, y: 0 }) }
/**
 * Both keyframes hold the same points, so the picture stands still at 0.25 * 64 = 16 pixels to the
 * right.
 */
const SHIFT = {
  ...{ version: 1, width: SIDE, height: SIDE, columns: 2, rows: 2, rect: { x: 0, y: 0, width: 1, height: 1 } },
  ...{
    durationMs: 1000,
    keyframes: [
      { ...still, timeMs: 0 },
      { ...still, timeMs: 1000 },
    ],
  },
}

/** A red body, and over it a badge that is blue in its left half. Both are cut from one sheet. */
async function create(more = {}) {
  const assets = new FakeAssets()
  const sheet = paint(128, SIDE, (pen) => {
    pen.fillStyle = '#f00'
    pen.fillRect(0, 0, SIDE, SIDE)
    pen.fillStyle = '#00f'
    pen.fillRect(SIDE, 0, 32, SIDE)
  })
  assets.provide('sheet', Texture.from(sheet))
  const part = (id: string, x: number, rect?: object) => ({
    id,
    defaultOptionId: id,
    options: [{ id, assetPath: 'sheet', rect, sourceRect: { x, y: 0, width: SIDE, height: SIDE } }],
  })
  // The badge covers x 16 to 48. Its picture is blue up to x 32 and clear beyond, so the body
  // shows through at x 40.
  const layers = [part('body', 0), part('badge', SIDE, { x: 16, y: 16, width: 32, height: 32 })]
  const portrait = normalizeDifferentialPortrait({ id: 'ann', width: SIDE, height: SIDE, layers, ...more })
  if (!portrait) throw new Error('Not a portrait')
  const display = await createDifferentialPortraitDisplay(portrait, assets.api)
  const renderer = createSyncRenderer({ width: SIDE, height: SIDE })
  const stage = new Container({ children: [display.displayObject] })
  onTestFinished(() => {
    display.destroy()
    renderer.destroy()
  })

  function pixelAt(x: number, y = 32): number[] {
    const target = RenderTexture.create({ width: SIDE, height: SIDE })
    renderer.render({ container: stage, target, clear: true })
    const at = 4 * (y * SIDE + x)
    return [...renderer.extract.pixels(target).pixels.slice(at, at + 4)]
  }
  return { display, pixelAt }
}

test.each([
  ['flat', {}, 0],
  ['warped', { meshAnimation: SHIFT }, 16],
])('a %s portrait draws its cropped parts, and picks the one that is opaque at a point', async (_, more, shift) => {
  const { display, pixelAt } = await create(more)
  expect([pixelAt(24 + shift), pixelAt(40 + shift)]).toEqual([
    [0, 0, 255, 255],
    [255, 0, 0, 255],
  ])
  expect([24, 40, -4].map((x) => display.hitTestDifferentialPart(x + shift, 32))).toEqual(['badge', 'body', null])

  display.setTint(0x808080)
  expect(pixelAt(40 + shift)).toEqual([128, 0, 0, 255])
  display.displayObject.alpha = 0.05
  // The limit is exclusive, so an alpha of exactly 0.05 is already too faint.
  expect(display.hitTestDifferentialPart(24 + shift, 32)).toBeNull()
})

test("a feather fades the silhouette's edge by a radius that scales with it, and not the screen's edge", async () => {
  const { display, pixelAt } = await create({ feather: 8 })
  const alphaAt = (x: number, y?: number) => pixelAt(x, y)[3]
  // A precision of -2 accepts a difference below 50, so this asks for a faint edge and not for an
  // exact value.
  expect([alphaAt(0), alphaAt(40, 0), alphaAt(63), alphaAt(10)]).toEqual([
    expect.closeTo(16, -2),
    expect.closeTo(16, -2),
    expect.closeTo(16, -2),
    255,
  ])
  expect(pixelAt(24)).toEqual([0, 0, 255, 255])

  display.displayObject.scale.set(3)
  // Tripled, the radius covers 24 screen pixels, so the fade now reaches x 10. The silhouette ends
  // at 192, far from the screen's corner at 63, which stays opaque.
  expect(alphaAt(10)).toBeLessThan(230)
  expect(alphaAt(63, 63)).toBe(255)
})
