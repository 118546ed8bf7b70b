/*
 * Runs the whole catalogue of lens effects on a small stage and judges them by the pixels they
 * draw. One set-up has flat colours for exact values; the other has a figure that matches its
 * backdrop, so that seams show up as differences. All tests share one stage, so each set-up has to
 * restore what an earlier test may have changed. Captures are kept until the next frame, which
 * makes repeated comparisons cheap.
 */
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { createLensStageUntil } from '@engine/testing/rigs/lens-stage'
import { pixelAt } from '@engine/testing/rigs/test-stage'
import type { CameraPatch } from '@engine/types/camera'
import type { RenderLayerApi } from '@engine/types/render'
import { Rectangle, Sprite, Texture } from 'pixi.js'
import { afterAll, afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { createLensCatalogue } from './lens-catalogue'

const STAGE = new Rectangle(0, 0, 160, 90)
const FIGURE = new Rectangle(60, 20, 40, 70)
/**
 * Lies at least 12 pixels within the figure's edges, so marks that an effect draws along the
 * outline stay out of it.
 */
const INSIDE_FIGURE = new Rectangle(74, 32, 12, 46)
/**
 * Ends 24 pixels left of the figure, which leaves room for effects that spread a little beyond the
 * object.
 */
const BESIDE_FIGURE = new Rectangle(0, 0, 36, 90)
/** Spares the tests that only look at the scene a second drawing of everything. */
const SCENE_ONLY: CameraPatch = { targets: ['scene'] }

/**
 * The function handed in always rejects, so an effect that calls it gets an error and no file.
 */
const createCatalogue = () => createLensCatalogue(() => Promise.reject(new Error('No files here.')))

/** "rim" is for effects that are meant to mark a character's outline; "own" for one that treats each object alone. */
const EFFECTS: [id: string, values: CameraPatch, outline?: 'rim' | 'own'][] = [
  ['distortion', { distortionStrength: -0.5 }],
  ['godray', { godrayIntensity: 1 }],
  ['vignette', { vignetteIntensity: 1, vignetteSize: 0.4 }],
  ['blur', { blurAmount: 3 }],
  ['colorTone', { colorBrightness: 0.2 }],
  ['lut', { lutPreset: 'moonlight', lutIntensity: 1 }],
  ['oldFilm', { oldFilmIntensity: 1 }],
  ['bloom', { bloomIntensity: 1 }, 'rim'],
  ['chromaticAberration', { chromaticAberration: -4 }, 'rim'],
  ['pixelate', { pixelateSize: 7 }],
  ['glitch', { glitchIntensity: 0.6 }, 'rim'],
  ['crt', { crtIntensity: 1 }, 'rim'],
  ['sharpen', { sharpenStrength: 1 }],
  ['radialBlur', { radialBlurStrength: 0.6 }],
  ['motionBlur', { motionBlurStrength: 1 }],
  ['zoomBlur', { zoomBlurStrength: 0.5 }],
  ['lightLeak', { lightLeakIntensity: 1 }],
  ['lensFlare', { lensFlareIntensity: 1 }],
  ['filmGrain', { filmGrainIntensity: 1 }],
  ['heatHaze', { heatHazeIntensity: 1 }],
  ['waterRipple', { waterRippleIntensity: 1 }],
  ['fog', { fogIntensity: 1 }],
  ['vhs', { vhsIntensity: 1 }, 'rim'],
  ['halftone', { halftoneIntensity: 1 }],
  ['dither', { ditherIntensity: 1 }],
  ['outline', { outlineIntensity: 1 }, 'rim'],
  ['dynamicShock', { shockIntensity: 1 }, 'rim'],
  ['speedLines', { speedLinesIntensity: 1 }],
  ['inkSplash', { inkSplashIntensity: 1 }],
  ['smokeOverlay', { smokeOverlayIntensity: 1 }],
  ['mirrorShatter', { mirrorShatterIntensity: 0.2 }, 'own'],
  ['eyelid', { eyelidOpenness: 0.5 }],
]

// Making rendering contexts and compiling the programs for them takes far longer than drawing, so all tests share one stage.
const tearDowns: (() => void)[] = []
const sharedCatalogue = createCatalogue()
/**
 * Tear-downs are put at the front of the list, so what was set up last is taken down first.
 */
const stage = createLensStageUntil((tearDown) => tearDowns.unshift(tearDown), sharedCatalogue)
const captures = new Map<RenderLayerApi, HTMLCanvasElement | undefined>()
// A capture holds for one frame only. Without this, a picture taken after a change could still
// show the state before it.
stage.engine.onBeforeRenderFrame(() => captures.clear())

afterEach(() => stage.show({}))
afterAll(() => {
  for (const tearDown of tearDowns) tearDown()
})

/** A grey backdrop and a red figure. */
function plainStage() {
  // In single channels the backdrop is 100 and the figure 200, 50, 50; the expected values below
  // are worked out from these numbers. Width and height come after the texture because Pixi
  // derives the scale from the texture's size.
  const { backdrop, figure } = stage
  Object.assign(backdrop, { texture: Texture.WHITE, tint: 0x646464, width: STAGE.width, height: STAGE.height })
  Object.assign(figure, { texture: Texture.WHITE, tint: 0xc83232, width: FIGURE.width, height: FIGURE.height })
  for (const layer of [stage.scene, stage.characters]) layer.requestRender()
  return stage
}

/** A gradient with bright bars. The figure is cut out of it, so it can only be seen where an effect breaks at its outline. */
function cutOutStage() {
  const canvas = Object.assign(document.createElement('canvas'), { width: STAGE.width, height: STAGE.height })
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No canvas.')
  const gradient = context.createLinearGradient(0, 0, STAGE.width, STAGE.height)
  gradient.addColorStop(0, '#304878')
  gradient.addColorStop(1, '#a06850')
  context.fillStyle = gradient
  context.fillRect(0, 0, STAGE.width, STAGE.height)
  context.fillStyle = '#d8d0c0'
  // The bar at 78 falls within INSIDE_FIGURE and those at 12 and 28 within BESIDE_FIGURE, so both
  // areas have hard edges for an effect to act on.
  for (const x of [12, 28, 78, 128, 144]) context.fillRect(x, 40, 4, 30)

  // Backdrop and figure share one source. The figure's frame is the very rectangle it covers on
  // the stage, so without an effect it cannot be told from what lies behind it.
  const { source } = Texture.from(canvas)
  Object.assign(stage.backdrop, { texture: new Texture({ source }), tint: 0xffffff })
  // Alpha is set as well, since another test leaves the shared figure at 0.5.
  Object.assign(stage.figure, { texture: new Texture({ source, frame: FIGURE }), tint: 0xffffff, alpha: 1 })
  // Undoes the stretching from `plainStage`, and that of the mirror test on the figure.
  stage.backdrop.scale.set(1)
  stage.figure.scale.set(1)
  for (const layer of [stage.scene, stage.characters]) layer.requestRender()

  /** The layers, one over the other. */
  function picture(area: Rectangle, ...layers: RenderLayerApi[]): Uint8ClampedArray {
    const sheet = new OffscreenCanvas(STAGE.width, STAGE.height).getContext('2d', { willReadFrequently: true })
    for (const layer of layers) {
      // Captures are the costly part, so a layer that was already captured in this frame is used
      // again.
      const capture = captures.get(layer) ?? layer.captureScreenshotCanvas(STAGE)
      captures.set(layer, capture)
      if (capture) sheet?.drawImage(capture, 0, 0)
    }
    return sheet?.getImageData(area.x, area.y, area.width, area.height).data ?? new Uint8ClampedArray()
  }

  async function showLoaded(values: CameraPatch): Promise<void> {
    // The order matters: showing the values makes the effects ask for their pictures, the wait
    // then covers those loads, and the step runs a frame with the textures in place.
    stage.show(values)
    await Promise.all(sharedCatalogue.map((entry) => entry.whenLoaded?.()))
    stage.ticker.step()
  }
  return { ...stage, picture, showLoaded }
}

function largestDifference(first: Uint8ClampedArray, second: Uint8ClampedArray): number {
  // Compares byte by byte, alpha included, and returns the largest gap, from 0 for equal pictures
  // to 255. A byte missing in the second picture counts as 0.
  return first.reduce((largest, value, index) => Math.max(largest, Math.abs(value - (second[index] ?? 0))), 0)
}

test('the effects are chained in their order, are off at rest, and each is switched on by its own fields alone', () => {
  const catalogue = createCatalogue()
  const activeUnder = (values: CameraPatch) =>
    catalogue.filter((entry) => entry.isActive({ ...DEFAULT_CAMERA, ...values })).map(({ id }) => id)
  // Each row of EFFECTS must switch on exactly one effect, and the rows must stand in the
  // catalogue's order. A new effect without a row, or one that reacts to another's field, fails
  // here.
  expect(catalogue.map(({ id }) => [id])).toEqual(EFFECTS.map(([, values]) => activeUnder(values)))
  expect(activeUnder({})).toEqual([])
  // Three near misses: a strength too small to matter, a tone mode without an intensity, and a
  // value that is not a number.
  expect(activeUnder({ distortionStrength: 0.001, colorToneMode: 'sepia', fogIntensity: NaN })).toEqual([])
  expect(activeUnder({ colorSaturation: 0.5 })).toEqual(['colorTone'])
})

test('each effect changes the picture, as one sheet over scene and characters', async () => {
  const { scene, characters, picture, show, showLoaded } = cutOutStage()
  show({})
  const plain = picture(STAGE, scene)
  for (const [id, values, outline] of EFFECTS) {
    await showLoaded(values)
    const changed = picture(STAGE, scene)
    // Every fourth byte is a pixel's alpha.
    const alphas = changed.filter((_, index) => index % 4 === 3)
    // Soft expectations let the loop go on, so one run reports all the effects that fail.
    expect.soft(largestDifference(changed, plain), `${id} changes the scene`).toBeGreaterThan(12)
    expect.soft(Math.min(...alphas), `${id} leaves the scene opaque`).toBeGreaterThan(240)
    expect.soft(Math.max(...picture(BESIDE_FIGURE, characters)), `${id} leaves the empty part empty`).toBe(0)
    expect.soft(picture(INSIDE_FIGURE, characters)[3], `${id} keeps the figure`).toBeGreaterThan(240)
    if (outline === 'own') continue
    // An effect that marks outlines is compared inside the figure only, the others over the whole
    // stage. The figure matches the backdrop, so drawing it on top should change next to nothing
    // if the effect runs on across both.
    const area = outline === 'rim' ? INSIDE_FIGURE : STAGE
    const seam = largestDifference(picture(area, scene, characters), picture(area, scene))
    expect.soft(seam, `${id} runs through the outline`).toBeLessThan(12)
  }
})

// Light without alpha is lost in a capture but shows on the page. It does show over a scene on the same canvas.
test('no effect puts light into the empty part of an object', async () => {
  const { scene, backdrop, lenses, show, ticker } = plainStage()
  // The glass is almost empty, so it should add nothing visible. An effect that ignores alpha
  // would brighten the grey behind it.
  const glass = new Sprite({ texture: Texture.WHITE, alpha: 0.001, width: 160, height: 90 })
  backdrop.parent?.addChild(glass)
  // The stage outlives this test, so the extra sprite has to go.
  onTestFinished(() => glass.destroy())
  show({})
  for (const values of [
    { colorBrightness: 0.2 },
    { oldFilmIntensity: 1 },
    { godrayIntensity: 1 },
    { crtIntensity: 1 },
  ]) {
    lenses.applyScopedPatch('glass', 'scene', () => glass, values)
    ticker.step()
    ticker.step()
    const greys = [20, 50, 80, 110].map((x) => pixelAt(scene, x, 10)[0])
    expect(greys, JSON.stringify(values)).toEqual([100, 100, 100, 100])
    lenses.clearScopedEffects()
  }
})

test('a half transparent figure gets the colour that a solid one would', () => {
  const { characters, figure, show } = plainStage()
  figure.alpha = 0.5
  // The colours are straight, not premultiplied. Brightness 0.2 adds 51 to 200 and 50, giving 251
  // and 101. An intensity of 9 still gives the plain grey of 82, and 2.4 levels act like two, so
  // each channel ends at 0 or 255. Alpha stays at half, 128.
  const cases: [CameraPatch, number[]][] = [
    [{ colorBrightness: 0.2 }, [251, 101, 101, 128]],
    [{ colorToneMode: 'sepia', colorToneIntensity: 1 }, [126, 112, 88, 128]],
    [{ colorToneMode: 'grayscale', colorToneIntensity: 9 }, [82, 82, 82, 128]],
    [{ ditherIntensity: 1, ditherLevels: 2.4 }, [255, 0, 0, 128]],
  ]
  for (const [values, expected] of cases) {
    show(values)
    expect
      .soft(pixelAt(characters, 82, 48), JSON.stringify(values))
      .toEqual(expected.map((value) => expect.closeTo(value, -1)))
  }
})

test('animated effects move while the camera stands still', async () => {
  let draws = 0
  // Gives a repeatable row of numbers, 0.618, 0.236 and so on, in which neighbours lie far apart,
  // so effects driven by the seed clearly change from frame to frame.
  vi.spyOn(Math, 'random').mockImplementation(() => (++draws * 0.618) % 1)
  const { scene, picture, showLoaded, ticker } = cutOutStage()
  for (const values of [
    { godrayIntensity: 1, godraySpeed: 3 },
    { oldFilmIntensity: 1 },
    { filmGrainIntensity: 1 },
    { waterRippleIntensity: 1 },
    { smokeOverlayIntensity: 1, smokeOverlaySpeed: 3 },
  ]) {
    await showLoaded({ ...values, ...SCENE_ONLY })
    const before = picture(STAGE, scene)
    // The filter clock passes on at most 100 ms per frame, so a longer step would move the effects
    // no further.
    ticker.step(100)
    expect.soft(largestDifference(picture(STAGE, scene), before), JSON.stringify(values)).toBeGreaterThan(4)
  }
})

test('effects that are placed on the right leave the left as it is', async () => {
  const { scene, picture, show, showLoaded } = cutOutStage()
  show({})
  // The whole stage is compared as well, to prove that the effect was drawn at all.
  const plain = [BESIDE_FIGURE, STAGE].map((area) => ({ area, pixels: picture(area, scene) }))
  const placed: CameraPatch[] = [
    { godrayIntensity: 1, godrayParallel: 'spotlight', godrayCenterX: 0.3, godrayAngle: -60 },
    { speedLinesIntensity: 1, speedLinesRegionMode: 'custom', speedLinesRegionX: 1, speedLinesRegionFeather: 0 },
    { smokeOverlayIntensity: 1, smokeOverlayVariant: 'right' },
    { inkSplashIntensity: 1, inkSplashCenterX: 0.75 },
  ]
  for (const values of placed) {
    await showLoaded({ ...values, ...SCENE_ONLY })
    const isChanged = plain.map(({ area, pixels }) => largestDifference(picture(area, scene), pixels) > 3)
    // The left strip may differ by up to 3; the stage must differ by more, and that change can
    // then only lie outside the strip.
    expect.soft(isChanged, JSON.stringify(values)).toEqual([false, true])
  }
})

test('every style and variant of smoke and ink has a picture, and no two look alike', async () => {
  const { scene, picture, show, showLoaded } = cutOutStage()
  show({})
  // The bare stage comes first, so a picture that fails to appear counts as looking like it and is
  // caught.
  const seen = [picture(STAGE, scene)]
  const smokes = (['warm', 'soft', 'dark'] as const).flatMap((smokeOverlayStyle) =>
    (['full', 'left', 'right'] as const).map((smokeOverlayVariant) => ({
      smokeOverlayIntensity: 1,
      smokeOverlayStyle,
      smokeOverlayVariant,
    })),
  )
  const inks = (['cluster', 'burst', 'slash'] as const).map((inkSplashVariant) => ({
    inkSplashIntensity: 1,
    inkSplashVariant,
  }))
  for (const values of [...smokes, ...inks]) {
    await showLoaded({ ...values, ...SCENE_ONLY })
    const pixels = picture(STAGE, scene)
    // The closest of all earlier pictures has to differ by more than 12 in some channel. With nine
    // smokes and three inks, the last one is compared with twelve.
    expect(Math.min(...seen.map((other) => largestDifference(pixels, other))), JSON.stringify(values)).toBeGreaterThan(
      12,
    )
    seen.push(pixels)
  }
})

test('eyelids close completely, and are out of sight before they rest', () => {
  const { scene, picture, show } = cutOutStage()
  show({})
  const plain = picture(STAGE, scene)
  // Just short of fully open the lids must hardly show, else they would jump when the effect
  // switches off.
  show({ eyelidOpenness: 0.998 })
  expect(largestDifference(picture(STAGE, scene), plain)).toBeLessThan(3)
  show({ eyelidOpenness: 0 })
  // Only two byte values are left: 0 for the black colours and 255 for alpha.
  expect(new Set(picture(STAGE, scene))).toEqual(new Set([0, 255]))
})

test('a mirror is whole at first, throws shards beyond the object, also under another lens, and is gone at the end', () => {
  const { scene, characters, figure, picture, show } = cutOutStage()
  show({})
  const plain = picture(STAGE, scene, characters)
  show({ mirrorShatterIntensity: 0.002 })
  expect(largestDifference(picture(STAGE, scene, characters), plain)).toBeLessThan(12)

  // The vignette puts a second lens on the same object, which must not cut off shards that fly
  // beyond it.
  const flying = { mirrorShatterIntensity: 0.7, mirrorShatterSpread: 2, vignetteIntensity: 0.1 }
  show(flying)
  const shards = picture(STAGE, characters)
  expect(Math.max(...picture(BESIDE_FIGURE, characters))).toBeGreaterThan(100)
  // The figure starts at x = 60 and ends 60 pixels before the right edge, so a padding of 60
  // reaches both sides of the stage, with 8 to spare.
  expect(figure.filters[0]?.padding, 'no further than to the edge of the stage').toBe(60 + 8)
  show({ ...flying, mirrorShatterSeed: 251 })
  expect(largestDifference(picture(STAGE, characters), shards)).toBeGreaterThan(100)

  show({ mirrorShatterIntensity: 1 })
  // Zero in every byte includes alpha, so scene and figure have both vanished.
  expect(Math.max(...picture(STAGE, scene, characters))).toBe(0)

  // The figure is now 7000 high. At a resolution of 1 its filter would need a texture of that
  // height, so the resolution has to fall below about 0.58.
  figure.scale.set(1, 100)
  show({ mirrorShatterIntensity: 1 })
  expect(Number(figure.filters[0]?.resolution) * figure.height, 'within a texture').toBeLessThan(4096)
})
