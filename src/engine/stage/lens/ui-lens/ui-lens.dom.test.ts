/*
 * Runs the subsystem with a real snapshot bus and a hand-driven ticker, and reads the outcome from
 * the attributes of the SVG primitives. `setUp` publishes the first camera, attaches an element
 * and waits for the lazily imported filter. The tests cover the numbers in the chain, when frames
 * are asked for, the pace of the animation, and the change of size or element up to destruction.
 */
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { ManualTicker } from '@engine/testing/fakes/manual-ticker'
import type { CameraPatch } from '@engine/types/camera'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SnapshotBus } from '../../direction/snapshot-bus'
import { UILensEffectSubsystem } from './ui-lens-subsystem'

async function setUp(values: CameraPatch) {
  // Without a 2D context the tiles are not painted; the tests look at places and amounts, not at
  // pixels.
  const noCanvas = vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  onTestFinished(() => noCanvas.mockRestore())
  const view = document.createElement('div')
  const target = view.appendChild(document.createElement('div'))
  const bus = new SnapshotBus()
  const ticker = new ManualTicker()
  const lens = new UILensEffectSubsystem({
    bus,
    frames: (listener) => ticker.addBeforeRenderListener(listener),
    size: { width: 1920, height: 1080 },
  })
  // Every patch starts again from the defaults, so values of an earlier `set` do not carry over.
  // The patch comes last and can turn `uiEffects` off.
  const set = (patch: CameraPatch) => bus.publish({ camera: { ...DEFAULT_CAMERA, uiEffects: true, ...patch } })
  set(values)
  lens.initialize()
  lens.attachTarget(target)
  await vi.dynamicImportSettled()
  const primitive = (result: string) => view.querySelector(`[result="${result}"]`)
  // "red.dx" reads `dx` of the primitive whose result is "red"; a primitive that is not in the
  // chain gives undefined.
  const read = (path: string) => {
    const [result = '', name = ''] = path.split('.')
    return primitive(result)?.getAttribute(name)
  }
  return { lens, view, target, ticker, set, primitive, read, isAnimating: () => ticker.getTicker().count > 0 }
}

// Values beyond their range are held to it: an aberration of 30 shifts by 20, and a grain size of
// 10 counts as 4, hence a tile of 128 × 4 = 512.
test.each<[CameraPatch, Record<string, string | undefined>]>([
  [{ chromaticAberration: 30 }, { 'red.dx': '20', 'blue.dx': '-20', 'output.in': 'split', 'jittered.in': undefined }],
  [
    { vhsIntensity: 1 },
    { 'red.dx': '-6.336', 'vhs-scan-tile.height': '8', 'vhs-noise-tile.width': '384', 'jitter.height': '3840' },
  ],
  [
    { vhsIntensity: 1, chromaticAberration: 10 },
    { 'coverage-red.dx': '3.664', 'coverage-base.in': 'jittered', 'jittered.scale': '51.84' },
  ],
  [
    { filmGrainIntensity: 1, filmGrainSize: 10 },
    { 'grain-tile.width': '512', 'grain-color.in2': 'flat', 'grain-color.k4': '-0.119', 'red.dx': undefined },
  ],
])('%j', async (values, expected) => {
  const { view, target, read } = await setUp(values)
  expect(Object.fromEntries(Object.keys(expected).map((path) => [path, read(path)]))).toEqual(expected)
  expect(target.style.filter).toContain(`#${view.querySelector('filter')?.id}`)
})

test('only grain and VHS ask for frames, and a lens that is off leaves the UI alone', async () => {
  const { view, target, set, isAnimating } = await setUp({ uiEffects: false, vhsIntensity: 1 })
  expect(view.querySelector('svg')).toBeNull()
  set({ chromaticAberration: 3 })
  // The lens is wanted for the first time here, so its code is fetched only now.
  await vi.dynamicImportSettled()
  expect([target.style.filter !== '', isAnimating()]).toEqual([true, false])
  set({ filmGrainIntensity: 1 })
  expect(isAnimating()).toBe(true)
  set({ uiEffects: false, filmGrainIntensity: 1 })
  expect([target.style.filter, isAnimating()]).toEqual(['', false])
})

test('the picture moves at most 24 times a second and its tears 7 times, in the same elements', async () => {
  const { ticker, primitive, read } = await setUp({ vhsIntensity: 1 })
  const strip = primitive('jitter')
  const noise = new Set<string>()
  const tears = new Set<number>()
  // Frames 4 ms apart pass the 41.67 ms interval after 44 ms, which makes 23 steps in the second.
  // Tears are checked on those steps alone, so they move every 176 ms, 6 times.
  for (let frame = 0; frame < 250; frame++) {
    ticker.step(4)
    noise.add(`${read('vhs-noise-tile.x')} ${read('vhs-noise-tile.y')}`)
    tears.add(Number(read('jitter.y')))
  }
  expect(noise.size).toSatisfy((steps: number) => steps > 12 && steps <= 24)
  expect(tears.size).toSatisfy((steps: number) => steps > 2 && steps <= 7)
  // The strip is 3840 high over a UI of 1080, so its origin lies between −2759 and 0.
  expect([...tears].filter((y) => y > 0 || y < -2759)).toEqual([])
  expect(primitive('jitter')).toBe(strip)
})

test('the lens follows the size and the element, and leaves nothing behind', async () => {
  const { lens, view, target, read, set, isAnimating } = await setUp({ vhsIntensity: 1 })
  lens.setSize(960, 540)
  // Refused, so the width read next is still 960.
  lens.setSize(0, 100)
  expect(read('black.width')).toBe('960')
  const next = view.appendChild(document.createElement('div'))
  lens.attachTarget(next)
  expect([target.style.filter, next.style.filter !== '', view.querySelectorAll('svg').length]).toEqual(['', true, 1])
  lens.destroy()
  // A camera published after `destroy` must not bring the filter back.
  set({ vhsIntensity: 0.5 })
  expect([next.style.filter, view.querySelector('svg'), isAnimating()]).toEqual(['', null, false])
})
