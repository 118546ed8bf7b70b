/*
 * Draws real frames in a browser and checks sprites by the colour of single pixels. Most tests go
 * through setUp, which puts a 40 by 40 character on a test stage and returns helpers to step time,
 * read pixels, add filters and run a crossfade. Painted canvases give flat colours, so an expected
 * value can be worked out by hand from the blend. Time moves only when a test calls step, and a
 * change has to be stepped before its pixels are read.
 */
import { registerTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { keysOf } from '@engine/base/records'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { QEVObjectType, QEVSpriteFilterType } from '@engine/types/kinds'
import type { PortraitRevealEffect } from '@engine/types/portrait-motion'
import type { SpriteFilterOptions, SpriteFilterRecord } from '@engine/types/sprite'
import { Container, Sprite, Texture, type TextureSource } from 'pixi.js'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { QEVFilterSystem } from '../filter/filter-system'
import { QEVSprite } from './qev-sprite'

const RED = [255, 0, 0, 255]
const GREEN = [0, 255, 0, 255]
const BLUE = [0, 0, 255, 255]
const NOTHING = [0, 0, 0, 0]

/** Upright stripes of equal width. */
function painted(colors: string[], size = 40): Texture {
  // With two colours and a size of 40, each stripe is 20 wide, so on the stage the colours meet at
  // x 40.
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size })
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No 2D context.')
  for (const [index, color] of colors.entries()) {
    context.fillStyle = color
    context.fillRect((index * size) / colors.length, 0, size / colors.length, size)
  }
  return Texture.from(canvas)
}

/** A character of 40 by 40 that covers (20, 20) to (60, 60), drawn once. */
function setUp(texture: Texture) {
  const { engine, characters, ticker } = createTestStage()
  const sprite = new QEVSprite('hero', QEVObjectType.Character, texture)
  Object.assign(sprite, { anchor: 'center', x: 40, y: 40 })
  void characters.addSprite(sprite, false)
  // The first drawing matters: a crossfade is refused for a picture that has not been drawn yet.
  ticker.step()
  const filters = new QEVFilterSystem(engine)
  return {
    sprite,
    characters,
    step: (ms?: number) => ticker.step(ms),
    pixel: (x: number, y = 40) => pixelAt(characters, x, y),
    loadSpecialFilters: () => filters.loadSpecialFilters(),
    addFilter(record: Omit<SpriteFilterRecord, 'sprite_type'>) {
      filters.addFilter('hero', { sprite_type: QEVObjectType.Character, ...record })
      ticker.step()
    },
    // Runs the three phases in their required order, with the change between begin and commit, and
    // returns whether a fade really started.
    crossfade(change: () => void) {
      sprite.beginExpressionCrossfade(200)
      sprite.updateCharacterBaseLayout(change)
      return sprite.commitExpressionCrossfade()
    },
  }
}

/**
 * Blending rounds, so each channel may be off by 3. The matchers stand in an array and work inside
 * toEqual.
 */
function near(color: number[]) {
  return color.map((channel) => expect.toSatisfy((value: number) => Math.abs(value - channel) <= 3, `near ${channel}`))
}

/**
 * Several textures lie on top of each other at the same place, which lets a test see whether lower
 * parts show through. The bounds are fixed at 40 by 40, whatever the children are.
 */
function displayOf(...textures: Texture[]) {
  const displayObject = new Container({ children: textures.map((texture) => new Sprite(texture)) })
  return fakeDisplay({ displayObject, bounds: { x: 0, y: 0, width: 40, height: 40 }, compositeAlpha: true })
}

describe('crossfades', () => {
  test('the old picture fades where it stood, whatever size and flip the new one has, then moves along', () => {
    const old = painted(['#f00', '#0f0'])
    let holders = 0
    // Counts who keeps the old texture resident: 1 while it fades and 0 once the fade is over.
    registerTextureResidency(old, { retain: () => holders++, release: () => holders-- })
    const { sprite, step, pixel, crossfade } = setUp(old)
    crossfade(() => {
      sprite.texture = painted(['#00f'], 80)
      // A viewport 20 high scales the 80 pixel picture by 0.25, so the new one covers 30 to 50
      // while the old one still covers 20 to 60.
      sprite.setHeightRatio(1, 20)
      sprite.setHorizontalFlip(true)
    })
    // Half of the 200 ms has passed. At 22 only the old red is left, at half alpha; at 35 it lies
    // over the new blue, and at 45 the old green does. Had the old picture taken on the flip, red
    // and green would have changed sides.
    step(100)
    expect([pixel(22), pixel(35), pixel(45)]).toEqual(
      [
        [255, 0, 0, 128],
        [128, 0, 128, 255],
        [0, 128, 128, 255],
      ].map(near),
    )
    expect([sprite.width, holders]).toEqual([20, 1])

    sprite.x += 80
    // Now 150 of 200 ms are over, so a quarter of the old picture remains, an alpha of about 64.
    // It moved along to cover 100 to 140, and 138 lies beyond the new picture, which ends at 130.
    step(50)
    expect([pixel(22), pixel(138)]).toEqual([NOTHING, near([0, 255, 0, 64])])
    step(60)
    expect([pixel(138), pixel(120), holders, sprite.needsContinuousUpdates()]).toEqual([NOTHING, BLUE, 0, false])
  })

  test('a tint colours the picture, not the ghost above it', () => {
    const { sprite, step, pixel, crossfade } = setUp(painted(['#fff']))
    sprite.tint = 0xff0000
    crossfade(() => {
      sprite.texture = painted(['#fff'])
    })
    // The ghost keeps the red it had when it was replaced, so halfway the white pictures mix to
    // equal parts of red and blue.
    sprite.tint = 0x0000ff
    step(100)
    expect(pixel(40)).toEqual(near([128, 0, 128, 255]))
  })

  test('replaced displays fade too, three at most, and each is destroyed once', () => {
    const { sprite, step, pixel, crossfade } = setUp(painted(['#fff']))
    const displays = ['#fff', '#f00', '#0f0', '#0f0', '#00f'].map((color) => displayOf(painted([color])))
    const destructions = () => displays.map(({ destroy }) => vi.mocked(destroy).mock.calls.length)
    for (const display of displays) {
      expect(crossfade(() => sprite.setDynamicDisplay(display))).toBe(true)
      step(20)
    }
    // Five pictures were replaced, the still one included. With three ghosts at most, the oldest
    // two had to go, and the first display is one of them.
    expect(destructions()).toEqual([1, 0, 0, 0, 0])
    // The red display was replaced 60 ms ago and has 0.7 left, about 178. That much red is seen
    // only if it lies above the younger ghosts. At 61 the sprite has already ended.
    expect([pixel(21)[0], pixel(61)]).toEqual([expect.toSatisfy((red: number) => red > 160), NOTHING])
    step(100)
    step(100)
    // The last display is the one shown, so it must not be destroyed with the ghosts.
    expect([pixel(21), destructions()]).toEqual([BLUE, [1, 1, 1, 1, 0]])
  })

  test('parts of a fading picture do not show through each other', () => {
    const { sprite, step, pixel, crossfade } = setUp(painted(['#fff']))
    sprite.setDynamicDisplay(displayOf(painted(['#f00']), painted(['#00f'])))
    // Draws the two-part display once, or there would be nothing to fade from.
    step()
    crossfade(() => sprite.setDynamicDisplay(displayOf(painted(['#0f0']))))
    step(100)
    // The ghost counts as its top part, blue, at half over green. Parts faded one by one would let
    // red through, at about 64.
    expect(pixel(40)).toEqual(near([0, 128, 128, 255]))
  })

  test('there is none without a change, before the first drawing or in a seek, and a cancel frees the old display', () => {
    const { sprite, step, crossfade } = setUp(painted(['#fff']))
    expect(crossfade(() => {})).toBe(false)
    const [first, second] = [displayOf(), displayOf()]
    sprite.setDynamicDisplay(first)
    // The display was only just set and not yet drawn, so begin itself refuses.
    expect(sprite.beginExpressionCrossfade(200)).toBe(false)
    step()
    expect(crossfade(() => {})).toBe(false)
    expect(first.destroy).not.toHaveBeenCalled()

    sprite.beginExpressionCrossfade(200)
    sprite.setDynamicDisplay(second)
    // Seeking starts between begin and commit, so the commit must give up a fade that was already
    // prepared.
    sprite.setSeekMode(true)
    expect(sprite.commitExpressionCrossfade()).toBe(false)
    sprite.cancelExpressionCrossfade()
    // Exactly once: the abandoned fade must neither leak the replaced display nor free it twice.
    expect(first.destroy).toHaveBeenCalledOnce()
  })
})

test('a sequence runs on the layer to its last frame', () => {
  const { sprite, step, pixel } = setUp(painted(['#fff']))
  sprite.setPortraitSequence([painted(['#f00']), painted(['#0f0']), painted(['#00f'])], { fps: 10, loop: false })
  // At 10 frames a second a frame lasts 100 ms. The samples fall at 50, 150, 250 and 350 ms, in
  // the middle of a frame, and the last one lies past the end and finds the third picture still
  // there.
  const shown = [50, 100, 100, 100].map((ms) => {
    step(ms)
    return pixel(40)
  })
  expect(shown).toEqual([RED, GREEN, BLUE, BLUE])
})

test('parts of a half-transparent composite display do not show through each other', () => {
  const { sprite, step, pixel } = setUp(painted(['#fff']))
  sprite.setDynamicDisplay(displayOf(painted(['#f00']), painted(['#00f'])))
  sprite.alpha = 0.5
  step()
  // The stack fades as one blue picture. Halving each part by itself would give an alpha of about
  // 191 with red mixed in.
  expect(pixel(40)).toEqual(near([0, 0, 255, 128]))
})

test('a picture uploaded for pixel art is smoothed when another sprite shrinks it', async () => {
  const { sprite, characters, step, pixel } = setUp(painted(['#fff']))
  const stripes = painted(
    Array.from({ length: 64 }, (_, index) => (index % 8 ? '#000' : '#fff')),
    64,
  )
  // Both sprites share one texture source, and sampling is set on the source. This one asks for
  // hard pixels before the upload, so the later sprite has to change an image already uploaded.
  new QEVSprite('other', QEVObjectType.Normal, stripes, 'pixel')
  await characters.prepareTextures([stripes])
  sprite.texture = stripes
  sprite.setHeightRatio(1, 8)
  step()
  // Shrunk from 64 to 8, each screen pixel covers eight columns, one of them white: 255 / 8 is
  // about 32. Picking the nearest column would give pure black or white.
  expect(pixel(40)).toEqual(near([32, 32, 32, 255]))
})

describe('reveals', () => {
  function reveal(revealEffect: PortraitRevealEffect) {
    const stage = setUp(painted(['#f00']))
    // Starts at half progress with full alpha and scale, so what is missing from the picture is
    // the work of the reveal alone.
    stage.sprite.beginPortraitMotion({ alpha: 1, scaleX: 1, scaleY: 1 }, { revealEffect, initialRevealProgress: 0.5 })
    stage.step()
    return stage
  }

  test('a wipe starts at its edge and mirrors with the portrait', () => {
    const { sprite, step, pixel } = reveal({ kind: 'wipe', direction: 'left', edgeSoftness: 0 })
    // Half of 40 pixels is revealed from the left, up to x 40. Without softness the edge is hard,
    // so two neighbouring pixels can tell the sides apart.
    expect([pixel(39), pixel(40)]).toEqual([RED, NOTHING])
    sprite.setHorizontalFlip(true)
    step()
    expect([pixel(39), pixel(40)]).toEqual([NOTHING, RED])
  })

  test('a dissolve goes grain by grain', () => {
    const { pixel } = reveal({ kind: 'dissolve', edgeSoftness: 0, grainSize: 10, seed: 3 })
    // The first pixel of each of the 16 grains, which are 10 wide and start at the sprite's
    // corner.
    const corners = [20, 30, 40, 50].flatMap((x) => [20, 30, 40, 50].map((y) => ({ x, y })))
    const alphas = corners.map(({ x, y }) => pixel(x, y)[3])
    // Nine pixels further on is the opposite corner of the same grain, so equal alphas show that a
    // grain appears or stays away as a whole.
    expect(corners.map(({ x, y }) => pixel(x + 9, y + 9)[3])).toEqual(alphas)
    // Without softness no grain is half visible, and at half progress both kinds must occur.
    expect(new Set(alphas)).toEqual(new Set([0, 255]))
  })
})

describe('filters', () => {
  // Takes red and green out, so white turns blue wherever the filter works.
  const blueOnly = { filter_type: QEVSpriteFilterType.Adjustment, config: { red: 0, green: 0 } }
  const WHITE = [255, 255, 255, 255]

  test('a masked filter works inside its rectangle and follows the sprite', () => {
    const { sprite, step, pixel, addFilter } = setUp(painted(['#fff']))
    addFilter({ ...blueOnly, mask_config: { rect: { position: '(50%, 0)', size: '(25%, 100%)' } } })
    // Percentages refer to the sprite: half of 40 puts the rectangle's left side at 40, and a
    // quarter makes it 10 wide. So 45 is inside, while 35 and 55 are not.
    expect([pixel(35), pixel(45), pixel(55)]).toEqual([WHITE, BLUE, WHITE])
    sprite.x += 80
    step()
    expect([pixel(45), pixel(125)]).toEqual([NOTHING, BLUE])
  })

  test.each<[string, (stage: ReturnType<typeof setUp>) => unknown, number[]]>([
    ['its removal', ({ sprite }) => sprite.removeFilter(QEVSpriteFilterType.Adjustment), WHITE],
    ['all filters', ({ sprite }) => sprite.clearFilters(), WHITE],
    ['its sprite', ({ characters }) => characters.removeSprite('hero', false), NOTHING],
    ['a hidden sprite', ({ sprite }) => Object.assign(sprite, { visible: false }), NOTHING],
  ])('the overlay goes with %s', async (_, remove, left) => {
    const stage = setUp(painted(['#fff']))
    stage.addFilter({ ...blueOnly, mask_config: { rect: {} } })
    expect(stage.pixel(40)).toEqual(BLUE)
    // Some removals may return a promise. Awaiting the others does no harm.
    await remove(stage)
    stage.step()
    expect(stage.pixel(40)).toEqual(left)
  })

  test('an outline of a higher quality reaches further into its corners', async () => {
    const { pixel, addFilter, loadSpecialFilters } = setUp(painted(['#fff']))
    await loadSpecialFilters()
    const corners = [0.04, 1].map((quality) => {
      addFilter({ filter_type: QEVSpriteFilterType.Outline, config: { thickness: 12, color: 0xff0000, quality } })
      // The point lies 4 pixels out from the corner in both directions, about 5.7 away and so well
      // within the thickness of 12. Only the quality decides whether it is reached.
      return pixel(64, 64)
    })
    expect(corners).toEqual([NOTHING, RED])
  })

  test('a blur with wide kernels of its own is not cut off beside the picture', () => {
    const { pixel, addFilter } = setUp(painted(['#fff']))
    addFilter({ filter_type: QEVSpriteFilterType.KawaseBlur, config: { blur: [12, 8] } })
    // This is 15 pixels beyond the sprite's edge at 60, so it can only be coloured if the filter
    // is given enough room around the picture.
    expect(pixel(75)[3]).toBeGreaterThan(0)
  })

  test("a removed bloom is not kept alive by the renderer's pooled textures", async () => {
    const { sprite, addFilter, loadSpecialFilters } = setUp(painted(['#fff']))
    await loadSpecialFilters()
    addFilter({ filter_type: QEVSpriteFilterType.AdvancedBloom })
    const pooled: TextureSource = sprite.getFilter(QEVSpriteFilterType.AdvancedBloom)?.rawFilter().resources.uMapTexture
    // Others may listen to the same source as well, so the count is compared with itself and not
    // with zero.
    const listeners = pooled.listenerCount('change')
    sprite.clearFilters()
    expect(pooled.listenerCount('change')).toBe(listeners - 1)
  })

  test('every type takes its options and changes the picture', async () => {
    // The record type asks for an entry for every filter type but 'None', so a new type without
    // options here fails to compile.
    const configs: Record<Exclude<keyof typeof QEVSpriteFilterType, 'None'>, SpriteFilterOptions> = {
      Adjustment: { gamma: 0 },
      KawaseBlur: { blur: [4, 2] },
      Bloom: { blur: 8, kernelSize: 7 },
      AdvancedBloom: { threshold: 0, blur: 4 },
      OldFilm: { sepia: 1 },
      Glitch: { slices: 3, red: [8, 0] },
      Godray: { gain: 1, center: [0, 0] },
      RGBSpliter: { red: [-8, 0] },
      SimpleLightmap: { color: 0x102030 },
      Outline: { thickness: 4, color: 0xff00ff },
      MotionBlur: { velocity: [20, 0] },
    }
    // The spy still lets warnings through and only records them. Restoring it when the test
    // finishes also covers a failed test.
    const warn = vi.spyOn(console, 'warn')
    onTestFinished(() => warn.mockRestore())
    const { sprite, pixel, addFilter, loadSpecialFilters } = setUp(painted(['#c84', '#48c']))
    await loadSpecialFilters()
    // Samples just outside the left edge, inside both stripes and on either side of their border,
    // so spreading and shifting are noticed as well as recolouring.
    const row = () => [18, 25, 39, 41, 55].map((x) => pixel(x)).join()
    const plain = row()
    // Collects the names of filters without effect, so a failure lists all of them at once.
    // Clearing first makes sure a change comes from the one filter under test.
    const unchanged = keysOf(configs).filter((name) => {
      sprite.clearFilters()
      addFilter({ filter_type: QEVSpriteFilterType[name], config: configs[name] })
      return row() === plain
    })
    expect(unchanged).toEqual([])
    expect(warn.mock.calls).toEqual([])
  })
})
