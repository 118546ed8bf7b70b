import { filtersOf } from '@engine/application/render/filter-list'
import { createDeferred } from '@engine/base/deferred'
import { muteConsole } from '@engine/testing/probes/console'
import { paint } from '@engine/testing/probes/pictures'
import { createLensStage } from '@engine/testing/rigs/lens-stage'
import { pixelAt } from '@engine/testing/rigs/test-stage'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type AssetReader, createLutEffect } from './lut-effect'

const FIGURE = [200, 50, 50, 255]
/**
 * 255 minus each colour channel of `FIGURE`: 200 becomes 55 and 50 becomes 205, with alpha kept.
 */
const INVERTED = [55, 205, 205, 255]
/**
 * Two samples that run from 1 down to 0, so interpolation gives 1 − x for an input x.
 */
const INVERTING_CUBE = new TextEncoder().encode('LUT_1D_SIZE 2\n1 1 1\n0 0 0').buffer

/** Within 2 of each value: tables have 8 bits, and drivers blend them differently. */
const about = (color: number[]) => color.map((value) => expect.closeTo(value, -0.7))

function setUp(readAsset: AssetReader = async () => INVERTING_CUBE) {
  const effect = createLutEffect(readAsset)
  const stage = createLensStage(effect)
  const figureColor = () => pixelAt(stage.characters, 80, 50)
  async function colorWhenLoaded(): Promise<number[]> {
    await effect.whenLoaded?.()
    stage.ticker.step()
    return figureColor()
  }
  return { ...stage, figureColor, colorWhenLoaded }
}

/**
 * Paints an inverting LUT: 64 levels in 8 tiles a row make 512 × 512 pixels, 8 levels in 8 tiles
 * make a strip of 64 × 8. The first is used as it is by the loader, the second is resampled, so
 * both routes are covered.
 */
async function invertingImage(levels: number, tiles: number): Promise<ArrayBuffer> {
  const canvas = paint(levels * tiles, (levels * levels) / tiles, (pen) => {
    const image = pen.createImageData(pen.canvas.width, pen.canvas.height)
    for (let index = 0; index < levels ** 3; index++) {
      const [x, y] = [index % image.width, Math.floor(index / image.width)]
      const input = [x % levels, y % levels, Math.floor(y / levels) * tiles + Math.floor(x / levels)]
      // Level 3 of 8 becomes 255 − 3 × 255 / 7 ≈ 146.
      image.data.set([...input.map((level) => 255 - (level * 255) / (levels - 1)), 255], index * 4)
    }
    pen.putImageData(image, 0, 0)
  })
  return (await fetch(canvas.toDataURL())).arrayBuffer()
}

test('a preset grades at once by its intensity, soft edges as their own colour and empty parts not at all', () => {
  const { show, figure, figureColor, characters } = setUp()
  // An intensity of 1.7 must look like 1, which gives the same 81 in a later test.
  show({ lutPreset: 'mono', lutIntensity: 1.7 })
  expect(figureColor()).toEqual(about([81, 81, 81, 255]))
  show({ lutPreset: 'mono', lutIntensity: 0.5 })
  // Halfway between the figure and its grey: (200 + 81) / 2 ≈ 140 and (50 + 81) / 2 ≈ 65.
  expect(figureColor()).toEqual(about([140, 65, 65, 255]))

  // This preset turns black into 31, so grading an empty pixel would show at (5, 5).
  show({ lutPreset: 'faded', lutIntensity: 1 })
  const opaque = figureColor()
  figure.alpha = 0.5
  show({ lutPreset: 'faded', lutIntensity: 1 })
  expect([figureColor(), pixelAt(characters, 5, 5)]).toEqual([about([...opaque.slice(0, 3), 128]), [0, 0, 0, 0]])
})

test.each([
  ['identity', 1],
  [' ', 1],
  [undefined, 1],
  ['mono', 0.001],
])('%j at %s needs no filter', (lutPreset, lutIntensity) => {
  const { show, scene, backdrop } = setUp()
  show({ lutPreset, lutIntensity })
  expect(filtersOf(scene.getFilterContainer() ?? backdrop)).toEqual([])
})

test.each([
  ['invert.CUBE', async () => INVERTING_CUBE],
  ['grid.png', () => invertingImage(64, 8)],
  ['strip.png', () => invertingImage(8, 8)],
])('%s is read once, and redraws the stage when it arrives', async (lutPreset, read) => {
  const readAsset = vi.fn(read)
  const { show, figureColor, colorWhenLoaded } = setUp(readAsset)
  show({ lutPreset: 'mono', lutIntensity: 1 })
  show({ lutPreset, lutIntensity: 1 })
  // While the file loads the figure has its own colour: the grey of the preset shown before must
  // not linger.
  expect(figureColor()).toEqual(FIGURE)
  expect(await colorWhenLoaded()).toEqual(about(INVERTED))
  expect(readAsset).toHaveBeenCalledOnce()
})

test.each([
  ['switched off', {}, FIGURE],
  ['changed for a preset', { lutPreset: 'mono', lutIntensity: 1 }, [81, 81, 81, 255]],
])('a file that is %s while it loads stays out of the picture, and is good later', async (_, meanwhile, color) => {
  const warnings = muteConsole('warn')
  const file = createDeferred<ArrayBuffer>()
  const { show, figureColor, colorWhenLoaded } = setUp(() => file.promise)
  show({ lutPreset: 'invert.cube', lutIntensity: 1 })
  show(meanwhile)
  file.resolve(INVERTING_CUBE)
  // A timer runs after the pending promise callbacks, so the file has had its chance to reach the
  // picture.
  await new Promise((resolve) => setTimeout(resolve))
  expect(await colorWhenLoaded()).toEqual(about(color))
  show({ lutPreset: 'invert.cube', lutIntensity: 1 })
  // No wait is needed here, because the file that came in unused was kept.
  expect(figureColor()).toEqual(about(INVERTED))
  expect(warnings).not.toHaveBeenCalled()
})

test('a broken file leaves the colours with one warning, and is tried again after three seconds', async () => {
  const warnings = muteConsole('warn')
  // The retry delay is measured by this clock, so the test can move time without waiting.
  const now = vi.spyOn(performance, 'now')
  onTestFinished(() => now.mockRestore())
  const files = [new ArrayBuffer(0), new ArrayBuffer(0), INVERTING_CUBE]
  const { show, colorWhenLoaded } = setUp(async () => files.shift() ?? new ArrayBuffer(0))
  const askAt = async (timeMs: number) => {
    now.mockReturnValue(timeMs)
    show({ lutPreset: 'broken.cube', lutIntensity: 1 })
    // The number of files left tells whether a read took place, which the colour alone cannot show
    // after a failure.
    return [await colorWhenLoaded(), files.length]
  }
  expect(await askAt(0)).toEqual([FIGURE, 2])
  // At exactly 3000 ms the file is not read again; at 3001 ms it is. That second failure starts a
  // new delay, over by 7000 ms, and adds no warning.
  expect(await askAt(3000)).toEqual([FIGURE, 2])
  expect(await askAt(3001)).toEqual([FIGURE, 1])
  expect(await askAt(7000)).toEqual([about(INVERTED), 0])
  expect(warnings.mock.calls.map((call) => call.join(' '))).toEqual([
    expect.stringContaining('[lutEffect] 无法读取 LUT「broken.cube」，画面保持原色'),
  ])
})
