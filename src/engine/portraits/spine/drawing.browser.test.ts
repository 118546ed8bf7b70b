/*
 * Renders Spine portraits off screen in a browser and judges them by the pixels read back. `load`
 * builds a display from fixture assets and a page picture, and `draw` renders it into the one
 * shared target, cleared each time so that no earlier picture shows through. One test holds the
 * two runtime versions against each other on the same cat; the others run per version on a plain
 * square, where the expected colours can be worked out by hand.
 */
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { catConfig, SPINE_PAGE, type SpineFiles, spineAssets } from '@engine/testing/fixtures/spine'
import { loadImage, paint } from '@engine/testing/probes/pictures'
import type { SpinePortraitConfig, SpinePortraitRuntimeVersion } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { Container, RenderTexture, Texture } from 'pixi.js'
import { afterAll, describe, expect, onTestFinished, test } from 'vitest'
import catPageUrl from '../../../../scripts/sample/showcase/media/spine-cat.webp?url'
import { loadSpinePortraitDisplay } from '../runtimes'

const SIDE = 128
// Made before the runtimes are fetched, as the stage's are.
const renderer = createSyncRenderer({ width: SIDE, height: SIDE })
const target = RenderTexture.create({ width: SIDE, height: SIDE })
afterAll(() => renderer.destroy())

async function load(config: SpinePortraitConfig, page: HTMLImageElement | HTMLCanvasElement, files?: SpineFiles) {
  const assets = spineAssets(config.runtimeVersion, files)
  assets.pictures.provide(SPINE_PAGE, Texture.from(page))
  const display = await loadSpinePortraitDisplay(config, assets.api)
  onTestFinished(() => display.destroy())
  // `draw` renders this parent, with the display as its child.
  new Container().addChild(display.displayObject)
  return display
}

function draw({ displayObject }: PortraitDisplay): Uint8ClampedArray {
  renderer.render({ container: displayObject.parent ?? displayObject, target, clear: true })
  return renderer.extract.pixels(target).pixels
}

test('both versions draw the same cat, with its mesh, clipping, blending and packed regions', async () => {
  const page = await loadImage(catPageUrl)
  const film = async (version: SpinePortraitRuntimeVersion) => {
    const display = await load(catConfig(version), page)
    display.displayObject.updateTransform({ x: SIDE / 2, y: SIDE, scaleX: 0.2, scaleY: 0.2 })
    display.update(0.4)
    const idle = draw(display)
    display.updateSpinePresentation?.(catConfig(version, { animationName: 'wave', skinName: 'red' }))
    display.update(0.3)
    display.setTint(0x8080ff)
    return [idle, draw(display)]
  }
  // Counts colour bytes, not pixels: one pixel can add up to four, and a picture has 128 × 128 × 4
  // = 65536. Differences of up to 16 are tolerated.
  const differing = (a: ArrayLike<number> = [], b: ArrayLike<number> = []) =>
    Array.from(a).filter((value, index) => Math.abs(value - (b[index] ?? 0)) > 16).length
  const [old, current] = [await film('3.8'), await film('4.3')]
  // Two blank pictures would pass the comparisons between versions, so the two poses must first
  // differ clearly from each other.
  expect(differing(current[0], current[1])).toBeGreaterThan(5000)
  expect(differing(old[0], current[0])).toBeLessThan(20)
  expect(differing(old[1], current[1])).toBeLessThan(20)
})

describe.each(['3.8', '4.3'] as const)('version %s', (version) => {
  /** A square that fills the picture, black on the left and white on the right. Its atlas states no page size. */
  async function loadSquare(slot: object, skins: object[]) {
    const page = paint(16, 16, (pen) => {
      pen.fillRect(0, 0, 8, 16)
      pen.fillStyle = '#fff'
      pen.fillRect(8, 0, 8, 16)
    })
    // Spine's y axis points up and Pixi's down, so the root at (64, -64) lands in the middle of
    // the picture, and a square of side 128 around it fills the whole.
    const bones = [{ name: 'root', x: SIDE / 2, y: -SIDE / 2 }]
    const config = catConfig(version, { animationName: '', textureAssetPaths: { page: SPINE_PAGE } })
    const display = await load(config, page, {
      'cat.atlas': 'page\nfilter: Linear,Linear\nsquare\nxy: 0,0\nsize: 16,16\n',
      'cat.json': { bones, slots: [{ name: 'square', bone: 'root', attachment: 'square', ...slot }], skins },
    })
    // Reads one RGBA pixel from each half, on row 64. For x = 16 the first byte is at (128 × 64 +
    // 16) × 4 = 32832.
    const halves = () =>
      [16, 112].map((x) => [
        ...draw(display)
          .slice((SIDE * 64 + x) * 4)
          .slice(0, 4),
      ])
    return { config, display, halves }
  }
  const skin = (name: string, square: object) => ({ name, attachments: { square: { square } } })
  const QUAD = { width: SIDE, height: SIDE }

  test('a two-colour slot turns black into its dark colour and white into its light one', async () => {
    const { display, halves } = await loadSquare({ color: 'ffff00ff', dark: '0000ff' }, [skin('blue', QUAD)])
    expect(halves()).toEqual([
      [0, 0, 255, 255],
      [255, 255, 0, 255],
    ])
    display.setTint(0x00ffff)
    // The tint multiplies the light colour: (255, 255, 0) by (0, 255, 255) leaves only green.
    expect(halves()[1]).toEqual([0, 255, 0, 255])
  })

  test('attachments of one name keep their own shapes in two skins', async () => {
    // On the picture its corners are (64, 64), (128, 0) and (128, 128), so it covers the right
    // sample point but not the left. Its uvs stay in the white part of the page.
    const rightHalf = {
      type: 'mesh',
      uvs: [0.9, 0, 1, 0, 1, 1],
      vertices: [0, 0, 64, 64, 64, -64],
      triangles: [0, 1, 2],
    }
    const { config, display, halves } = await loadSquare({}, [skin('blue', rightHalf), skin('red', QUAD)])
    expect(halves().map((pixel) => pixel[3])).toEqual([0, 255])
    display.updateSpinePresentation?.({ ...config, skinName: 'red' })
    // Triangles kept from the first skin would leave the left sample empty.
    expect(halves().map((pixel) => pixel[3])).toEqual([255, 255])
  })
})
