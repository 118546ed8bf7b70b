/*
 * Exercises the prepare-then-commit path of `SpeakerPortraits` in a browser, where pictures decode
 * and canvases can be read back. `setUp` gives a test its own instance with two records, the
 * changes published and the addresses assigned to images, so that a new load can be told from a
 * reuse. Several cases go through `show`; those about overtaking, aborting and stalling call
 * `prepare` directly, to act while it is pending. The last cases check the render key and the
 * surface plan as plain functions.
 */
import { dialogueSpeakerPortraitRenderKey } from '@engine/content/portrait/speaker-portrait'
import { prepareDialoguePortraitImage } from '@engine/portraits/prepared-images'
import { fake } from '@engine/testing/fakes/fake'
import { createTestEngine } from '@engine/testing/test-engine'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { planSpeakerPortraitSurface } from './portrait-surface'
import { SPEAKER_PORTRAIT_FAILURE_COOLDOWN_MS, SpeakerPortraits } from './speaker-portraits'

const BROKEN_PICTURE = 'data:image/png;base64,AAAA'

/** Red on the left, the given colour on the right. */
function picture(color: string): DialogueSpeakerPortrait {
  // The red path fills the full 40 by 20 units and the second paints over x 20 to 40, so a crop
  // that starts at 0.5 contains no red.
  const shapes = `<path d="M0 0h40v20H0z" fill="red"/><path d="M20 0h20v20H20z" fill="${color}"/>`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20">${shapes}</svg>`
  return { uri: `data:image/svg+xml,${encodeURIComponent(svg)}`, expression: color }
}

/**
 * With no files it has no still picture either, and `prepare` then finishes without asking for an
 * address.
 */
function live2D(fileAssetPaths: Record<string, string>): DialogueSpeakerPortrait {
  const live2d = { coreAssetPath: 'core.js', modelAssetPath: 'model.json', fileAssetPaths, loop: true }
  return { uri: 'model.json', expression: '', live2d }
}

function setUp() {
  const assets = fake<AssetsServerSystemApi>({ getURL: (uri) => uri })
  const { engine } = createTestEngine({ parts: { AssetsServerSystem: () => assets } })
  const changes: (string | undefined)[] = []
  // An unchanged publish is left out, and a null portrait is recorded as undefined.
  const portraits = new SpeakerPortraits(engine, (portrait, changed) => changed && changes.push(portrait?.expression))
  // The spied setter still runs, so pictures do load. A cancelled load uses `removeAttribute` and
  // adds no call here.
  const loads = vi.spyOn(HTMLImageElement.prototype, 'src', 'set')
  onTestFinished(() => {
    portraits.destroy()
    vi.restoreAllMocks()
  })
  const show = async (portrait: DialogueSpeakerPortrait | null) => {
    const prepared = await portraits.prepare(portrait)
    portraits.commit(prepared)
    return prepared
  }
  return { assets, portraits, changes, loads, show }
}

test('a portrait is drawn with its crop before it shows, and repeating it costs nothing', async () => {
  const { portraits, changes, loads, show } = setUp()
  const portrait = { ...picture('blue'), crop: { x: 0.5, y: 0, w: 0.5, h: 1 } }
  await show(portrait)
  const { snapshot } = portraits
  // The crop covers the right half, x 20 to 40 of the picture, scaled up to 1024 by 1024, so a
  // pixel near its left edge is already blue.
  const pixel = snapshot.preparedSurface?.source.getContext('2d')?.getImageData(200, 200, 1, 1).data
  expect([...(pixel ?? [])]).toEqual([0, 0, 255, 255])

  await show(portrait)
  portraits.set(portrait)
  // Identity matters: a repeat finds the kept surface under the same key, and `apply` replaces the
  // snapshot only when the portrait or the surface differs.
  expect(portraits.snapshot).toBe(snapshot)
  await show(null)
  expect([changes, loads.mock.calls.length]).toEqual([['blue', undefined], 1])
  expect(portraits.snapshot).toEqual({ portrait: null, preparedSurface: null })
})

test('a picture that a reset of the graphics card has emptied is given up, and drawn anew for the next line', async () => {
  const { portraits, show } = setUp()
  await show(picture('blue'))
  const emptied = portraits.snapshot.preparedSurface
  // The listener added in `prepare` drops the surface from what is kept and publishes the same
  // portrait without it. With nothing kept, the next `prepare` has to load and draw again.
  emptied?.source.dispatchEvent(new Event('contextlost'))
  expect(portraits.snapshot).toMatchObject({ portrait: { expression: 'blue' }, preparedSurface: null })
  expect((await show(picture('blue'))).surface).not.toBe(emptied)
  expect(portraits.snapshot.preparedSurface).not.toBeNull()
})

// Blue has another address, so the second call cancels its load and the first gets null. Green
// shares one pending load, which the overtaken call must leave running for its successor. In both
// cases the generation has moved on, so the first result is refused.
test.each(['blue', 'green'])('only the newest preparation commits, when the one before was %s', async (color) => {
  const { portraits, changes } = setUp()
  const prepared = await Promise.all([portraits.prepare(picture(color)), portraits.prepare(picture('green'))])
  expect(prepared.map(({ decoded }) => decoded)).toEqual([false, true])
  expect(prepared.map((each) => portraits.commit(each))).toEqual([false, true])
  expect(changes).toEqual(['green'])
})

test('a broken picture is not asked for on every line, but again after a while', async () => {
  const { portraits, loads, show } = setUp()
  const broken = { uri: BROKEN_PICTURE, expression: 'broken' }
  const now = vi.spyOn(Date, 'now')
  const loadsSoFar = []
  // With a cooldown of 10,000 ms the lines fall at 0, 6,000 and 12,000 ms. The second is held back
  // and must not renew the failure time: counted from 6,000, the third would still be inside the
  // pause and the count would stay at 1.
  for (const share of [0, 0.6, 1.2]) {
    now.mockReturnValue(SPEAKER_PORTRAIT_FAILURE_COOLDOWN_MS * share)
    expect((await show(broken)).decoded).toBe(false)
    loadsSoFar.push(loads.mock.calls.length)
  }
  expect(loadsSoFar).toEqual([1, 1, 2])
  // A failed portrait is committed all the same, so that the view can try its address.
  expect(portraits.snapshot.portrait).toEqual(broken)
})

test('an abort ends the wait for a picture', async () => {
  const { portraits } = setUp()
  const run = new AbortController()
  const preparing = portraits.prepare(picture('pink'), run.signal)
  // `prepare` runs synchronously up to its wait for the image, so the abort arrives while the load
  // is pending.
  run.abort()
  expect(await preparing).toMatchObject({ decoded: false, surface: null })
})

test('a preloaded picture is taken over, and a model without a still picture needs none', async () => {
  const { assets, loads, show } = setUp()
  // The preload accounts for the one load counted below. `show` takes its image over, and the
  // model returns before any address is resolved.
  await prepareDialoguePortraitImage(assets, picture('blue').uri, new AbortController().signal)
  expect((await show(picture('blue'))).surface?.cropBaked).toBe(false)
  expect(await show(live2D({}))).toMatchObject({ decoded: true, url: null })
  expect(loads).toHaveBeenCalledOnce()
})

test('a preload that stalls holds a line up no longer than any other picture', async () => {
  const { assets, portraits } = setUp()
  // Set before the preload starts, so that the timers of both the preload and the line are moved
  // by hand.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // A decode that never settles keeps the preload pending however far the clock moves.
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockReturnValue(new Promise(() => {}))
  const preload = new AbortController()
  const preloading = prepareDialoguePortraitImage(assets, picture('blue').uri, preload.signal).catch(() => {})
  const prepared = vi.fn()
  void portraits.prepare(picture('blue')).then(prepared)
  // Past the 4,000 ms a line waits for a portrait, at which point the wait gives null and the
  // portrait counts as not decoded.
  await vi.advanceTimersByTimeAsync(5000)
  expect(prepared).toHaveBeenCalledWith(expect.objectContaining({ decoded: false }))
  // Lets the preload run out as well, so that nothing of it is left pending when the test ends.
  await vi.runAllTimersAsync()
  await preloading
})

test("a replay's portrait shows nothing, and is forgotten when one is set", () => {
  const { portraits, changes } = setUp()
  portraits.defer(picture('blue'))
  expect([portraits.getDeferred()?.expression, changes]).toEqual(['blue', []])
  portraits.defer(null)
  // Null means the replay ends without a portrait, while undefined means that nothing is deferred.
  // Callers have to tell the two apart.
  expect(portraits.getDeferred()).toBeNull()
  portraits.set(null)
  expect(portraits.getDeferred()).toBeUndefined()
})

test("the order of a model's files does not change its key", () => {
  const keyOf = (files: Record<string, string>) => dialogueSpeakerPortraitRenderKey(live2D(files), '')
  expect(keyOf({ a: '1', b: '2' })).toBe(keyOf({ b: '2', a: '1' }))
  expect(keyOf({ a: '1', b: '2' })).not.toBe(keyOf({ a: '1', b: '3' }))
})

// The crop row gives x = 0.25 × 1000 = 250 and a width of 750 − 250 = 500. The large image is
// scaled by 1024 / 4000 = 0.256, and the small one is never enlarged. A region is at least one
// pixel wide, so the empty crop is rejected by its own `w`, and the last row by the check for
// finite numbers.
test.each([
  ['a crop', 1000, 800, { x: 0.25, y: 0, w: 0.5, h: 0.5 }, { region: { x: 250, y: 0, width: 500, height: 400 } }],
  ['a large image', 4000, 2000, undefined, { size: { width: 1024, height: 512 } }],
  ['a small image', 300, 200, undefined, { size: { width: 300, height: 200 } }],
  ['an empty crop', 300, 200, { x: 0, y: 0, w: 0, h: 1 }, null],
  ['a crop that is no number', 300, 200, { x: Number.NaN, y: 0, w: 1, h: 1 }, null],
])('the surface for %s', (_, width, height, crop, plan) => {
  // Wrapped in an object because `toMatchObject` cannot take a bare null. It also lets a row state
  // just the region or just the size.
  expect({ plan: planSpeakerPortraitSurface({ width, height }, crop) }).toMatchObject({ plan })
})
