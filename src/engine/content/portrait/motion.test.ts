/*
 * Checks how stored records and block props become a full motion, how a motion becomes a tween
 * between two sprite states, and how a tween is re-anchored to another pose. Most tween cases go
 * through tweenOf with one sprite and one layout, so their expected numbers are offsets from x 400
 * and y 1000. An entrance starts on the displaced side and an exit ends there; the other side must
 * match the sprite at rest.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import { describe, expect, test } from 'vitest'
import { defaultPortraitMotionForPreset, normalizePortraitMotion, resolvePortraitMotionFromBlock } from './motion'
import { anchorPortraitMotionTween } from './motion-anchor'
import { resolveOffscreenPortraitFrame } from './motion-offscreen'
import { resolvePortraitMotionTween } from './motion-tween'

/**
 * x 400 lies left of the viewport's middle at 960, so an auto direction in the table below picks
 * the left side.
 */
const sprite = { x: 400, y: 1000, scaleX: 1, scaleY: 1, alpha: 1 }
/**
 * With anchorX 0.25 the portrait reaches 100 left and 300 right of x; with anchorY 1 it stands on
 * y.
 */
const layout = { viewportWidth: 1920, viewportHeight: 1080, width: 400, height: 900, anchorX: 0.25, anchorY: 1 }

const tweenOf = (phase: PortraitMotionPhase, motion: Partial<PortraitMotion>, pose = sprite) =>
  resolvePortraitMotionTween({ phase, motion, sprite: pose, layout })

describe('reading a motion', () => {
  test('an empty record gives the defaults, and only leaving is waited for', () => {
    // toStrictEqual tells a missing key from an undefined one, so optional members such as timing
    // and grainSize must be absent.
    expect(normalizePortraitMotion({}, 'enter')).toStrictEqual({
      version: 1,
      preset: 'classic',
      durationMs: 300,
      intensity: 1,
      direction: 'auto',
      waitForComplete: false,
    })
    expect(normalizePortraitMotion(null, 'exit').waitForComplete).toBe(true)
  })

  test('normalising twice changes nothing', () => {
    const motion = defaultPortraitMotionForPreset('exit', 'dissolve')
    expect(motion).toMatchObject({ durationMs: 440, fadeEnabled: false, timing: 'preset' })
    expect(normalizePortraitMotion(motion, 'exit')).toStrictEqual(motion)
  })

  test('wrong types and hostile keys do no harm', () => {
    expect(
      hostileInputFaults(
        (value) => normalizePortraitMotion(value, 'exit'),
        defaultPortraitMotionForPreset('exit', 'dissolve'),
      ),
    ).toEqual([])
  })

  // A preset alone keeps 300 ms, not the 520 offered for a dissolve entrance. Numeric text counts,
  // so '5' is read and cut to 2, while 'soft' falls back to 0.04. An inherited object key such as
  // constructor must not pass as a preset.
  test.each([
    [{ preset: 'dissolve' }, { durationMs: 300 }],
    [
      { intensity: '5', durationMs: -40 },
      { intensity: 2, durationMs: 0 },
    ],
    [
      { edgeSoftness: 'soft', grainSize: 900 },
      { edgeSoftness: 0.04, grainSize: 64 },
    ],
    [
      { preset: 'constructor', direction: 3 },
      { preset: 'classic', direction: 'auto' },
    ],
  ])('%j', (record, expected) => expect(normalizePortraitMotion(record, 'enter')).toMatchObject(expected))

  test('a block without a preset inherits; one with a preset is read by its prefix', () => {
    const inherited = defaultPortraitMotionForPreset('enter', 'pop')
    // toBe asks for the very same object: the duration 9 is ignored, not merged into the inherited
    // motion.
    expect(resolvePortraitMotionFromBlock({ motionPreset: '', motionDuration: 9 }, 'enter', inherited)).toBe(inherited)
    // A softness of -1 is dropped, not raised to 0, so the result has no edgeSoftness.
    const props = {
      entryMotionPreset: 'wipe',
      entryMotionDuration: '',
      entryMotionIntensity: '1.5',
      entryMotionEdgeSoftness: -1,
      entryMotionWait: 'true',
    }
    expect(resolvePortraitMotionFromBlock(props, 'enter', inherited, 'entryMotion')).toStrictEqual({
      version: 1,
      preset: 'wipe',
      durationMs: 300,
      intensity: 1.5,
      direction: 'auto',
      waitForComplete: true,
    })
  })
})

describe('the tween', () => {
  // The last column holds the displaced side. A slide shifts by 84, so 400 becomes 316; pop at
  // intensity 2 shrinks by 2 times 0.16 to 0.68. Off screen to the left, x is -316: the 300 right
  // of the anchor plus a gap of 16. The fade preset moves alpha even with fadeEnabled false.
  test.each<[PortraitMotionPhase, Partial<PortraitMotion>, Record<string, number>]>([
    ['enter', { preset: 'classic', direction: 'right' }, { x: 350, alpha: 0 }],
    ['exit', { preset: 'classic' }, { x: 250, alpha: 0 }],
    ['enter', { preset: 'fade', fadeEnabled: false }, { alpha: 0 }],
    ['enter', { preset: 'slide', fadeEnabled: false }, { x: 316, y: 1000 }],
    ['exit', { preset: 'slide', distanceMode: 'offscreen' }, { x: -316, y: 1000, alpha: 0 }],
    ['enter', { preset: 'rise' }, { y: 1044, alpha: 0 }],
    ['enter', { preset: 'drop' }, { y: 936, alpha: 0 }],
    ['enter', { preset: 'pop', intensity: 2 }, { scaleX: 0.68, scaleY: 0.68, alpha: 0 }],
    ['exit', { preset: 'zoom' }, { scaleX: 1.12, scaleY: 1.12, alpha: 0 }],
    ['exit', { preset: 'swoop', intensity: 2 }, { x: 176, y: 940, scaleX: 0.84, scaleY: 0.84, alpha: 0 }],
    ['enter', { preset: 'swoop', direction: 'up' }, { x: 400, y: 888, scaleX: 0.92, scaleY: 0.92, alpha: 0 }],
    ['enter', { preset: 'float', intensity: 4 }, { y: 1064, scaleX: 0.9, scaleY: 0.9, alpha: 0 }],
    ['exit', { preset: 'float', intensity: 4 }, { y: 936, scaleX: 1.1, scaleY: 1.1, alpha: 0 }],
    ['exit', { preset: 'wipe' }, { revealProgress: 0 }],
    ['enter', { preset: 'dissolve', fadeEnabled: true }, { revealProgress: 0, alpha: 0 }],
  ])('%s %j', (phase, motion, away) => {
    const { start, end, duration } = tweenOf(phase, motion)
    const [moving, resting] = phase === 'enter' ? [start, end] : [end, start]
    // closeTo absorbs floating-point error in the computed scales.
    expect(moving).toEqual(Object.fromEntries(Object.entries(away).map(([key, value]) => [key, expect.closeTo(value)])))
    expect({ ...sprite, revealProgress: 1 }).toMatchObject(resting)
    // Both sides must name the same channels, or one would have a start without an end.
    expect(Object.keys(resting).sort()).toEqual(Object.keys(away).sort())
    expect(duration).toBe(300)
  })

  test('a motion that moves nothing takes no time', () => {
    expect(tweenOf('enter', { preset: 'none' })).toEqual({ duration: 0, easing: 'linear', start: {}, end: {} })
    expect(tweenOf('enter', { preset: 'fade' }, { ...sprite, alpha: 0 }).duration).toBe(0)
  })

  test('"auto" takes the nearer side', () => {
    // 960 is the exact middle and counts as the left side, so the entrance travels right.
    expect(tweenOf('enter', { preset: 'wipe' }, { ...sprite, x: 960 }).revealEffect).toEqual({
      kind: 'wipe',
      direction: 'right',
      edgeSoftness: 0.04,
    })
    expect(
      resolvePortraitMotionTween({ phase: 'enter', motion: { preset: 'slide' }, sprite: { ...sprite, x: 960 } }).start
        .x,
    ).toBe(876)
  })

  // Back easings overshoot, which would push alpha outside 0 to 1, so alpha gets a quadratic
  // easing of its own. It needs none when the main easing stays in range, as with smooth, or when
  // alpha is not animated, as in the drop case.
  test.each<[PortraitMotionPhase, Partial<PortraitMotion>, string, string | undefined]>([
    ['enter', { preset: 'pop' }, 'outBack', 'outQuad'],
    ['exit', { preset: 'slide', timing: 'bounce' }, 'inBack', 'inQuad'],
    ['exit', { preset: 'drop', fadeEnabled: false }, 'inBack', undefined],
    ['enter', { preset: 'pop', timing: 'smooth' }, 'inOutQuad', undefined],
  ])('alpha never overshoots: %s %j', (phase, motion, geometry, alpha) => {
    const tween = tweenOf(phase, motion)
    expect([tween.easing, tween.channelEasings?.alpha]).toEqual([geometry, alpha])
  })

  test('off screen respects anchor, mirroring and origin, and needs a whole layout', () => {
    const mirrored = { ...sprite, scaleX: -1 }
    // The right edge is 10 + 1920 = 1930. At half width the mirrored portrait reaches 0.75 × 200 =
    // 150 left of x, and the gap adds 16, which makes 2096.
    expect(
      resolveOffscreenPortraitFrame({
        sprite: mirrored,
        layout: { ...layout, viewportX: 10 },
        direction: 'right',
        scaleRatioX: 0.5,
      }),
    ).toEqual({ x: 2096, y: 1000 })
    expect(resolveOffscreenPortraitFrame({ sprite, layout, direction: 'down' })).toEqual({ x: 400, y: 1996 })
    expect(
      resolveOffscreenPortraitFrame({ sprite, layout: { ...layout, anchorX: undefined }, direction: 'left' }),
    ).toBeUndefined()
  })

  test('anchoring moves the resting side to the new pose and keeps a mirrored portrait mirrored', () => {
    // For an entrance the end is the resting side. The start keeps its own x and rotation, gains
    // the y it lacked, and takes the mirrored sign in scaleX.
    const tween = { duration: 200, start: { x: 0, scaleX: 0.84, rotation: 1 }, end: { x: 50, y: 7, scaleX: 1 } }
    expect(anchorPortraitMotionTween({ phase: 'enter', reference: { ...sprite, scaleX: -1 }, tween })).toEqual({
      duration: 200,
      start: { x: 0, y: 1000, scaleX: -0.84, rotation: 1 },
      end: { x: 400, y: 1000, scaleX: -1 },
    })
    // The tween passed in must stay unchanged.
    expect(tween.end.x).toBe(50)
  })
})
