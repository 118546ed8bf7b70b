/*
 * Checks the style resolvers of the visual UI by feeding them authored records and comparing the
 * CSS values that come out. Most cases are tables, in which a row holds the input and the part of
 * the result that matters. Partial matches leave the other fields free to change, while the strict
 * comparison also proves which keys are absent. The tests share no state, so their order does not
 * matter.
 */
import { expect, test } from 'vitest'
import { resolveVisualUITransform } from './element-style'
import { alignParagraphFollowTarget } from './paragraph-follow'
import { resolveVisualUIParagraphReadPresentation } from './paragraph-read-presentation'
import { overrideVisualUIParagraphReadBehavior, resolveParagraphReadRowPresentation } from './paragraph-row'
import { resolveParagraphStateStyle } from './paragraph-state-style'
import { resolveVisualUIParagraphSurface, visualUIParagraphSurfaceStyle } from './paragraph-surface'

// The first two cases show that a text takes its flips from style and ignores props. The last two
// show that an image falls back to props, but not for a field that style holds: there even the
// unusable rotation "no" hides the 30 degrees in props.
test.each([
  [{ type: 'text', style: { rotation: 0 }, props: { flipX: true } }, undefined],
  [{ type: 'text', style: { flipX: true } }, 'rotate(0deg) scale(-1, 1)'],
  [{ type: 'image', props: { rotation: 30, flipY: true } }, 'rotate(30deg) scale(1, -1)'],
  [{ type: 'image', style: { rotation: 'no', flipY: false }, props: { rotation: 30, flipY: true } }, undefined],
])('the transform of %j', (element, css) => expect(resolveVisualUITransform(element).cssTransform).toBe(css))

test('a surface is capped before it is scaled, and drops what is unsafe or incomplete', () => {
  // The first shadow lacks a blur and is dropped. The second has a numeric string, a negative blur
  // and a blank colour, all of which are repaired.
  const props = {
    frameDecoration: { borderTop: '4px solid red', boxShadow: 'none; top: 0' },
    textShadows: [
      { offsetX: 1, offsetY: 1 },
      { offsetX: 2, offsetY: '4', blur: -1, color: ' ' },
    ],
  }
  // At scale 0.5 the blur of 300 gives 128 and not 150, which proves that the cap comes first.
  expect(resolveVisualUIParagraphSurface({ style: { backdropBlur: 300 }, props }, 0.5)).toMatchObject({
    backdropBlur: 128,
    frameDecoration: { borderTop: '2px solid red', boxShadow: '' },
    textShadows: [{ offsetX: 1, offsetY: 2, blur: 0, color: 'transparent' }],
  })
})

test('a state style holds only what was authored, with its lengths scaled', () => {
  const style = {
    opacity: 40,
    italic: false,
    radius: null,
    padding: { left: 3 },
    filter: { blur: 100, brightness: 50 },
    transform: { y: -2, scale: 90 },
  }
  // The strict comparison matters here, since a looser one would accept keys that are present with
  // the value undefined. The null radius has to leave no key at all.
  expect(resolveParagraphStateStyle(style, 2)).toStrictEqual({
    opacity: 0.4,
    fontStyle: 'normal',
    padding: '0px 0px 0px 6px',
    filter: 'blur(128px) brightness(50%)',
    transform: 'translate3d(0px, -4px, 0) scale(0.9)',
  })
})

// An empty transition gets the legacy preset of 500 ms. A fade without a duration takes 240 ms,
// one of 5000 ms is cut to 3000, and "none" forces 0 over an authored 100. In the last case
// missing lengths count as 0, unlike in a surface's shadows.
test.each([
  [{ transition: {} }, { color: 'gray', transition: { preset: 'legacy', durationMs: 500, properties: ['color'] } }],
  [{ transition: { preset: 'fade' } }, { transition: { durationMs: 240 } }],
  [{ transition: { preset: 'fade', durationMs: 5000 } }, { transition: { durationMs: 3000 } }],
  [{ transition: { preset: 'none', durationMs: 100 } }, { transition: { durationMs: 0, properties: [] } }],
  [{ textShadows: [] }, { textShadow: 'none' }],
  [{ textShadows: [{ blur: 2 }, { offsetX: 1, color: 'red' }] }, { textShadow: '1px 0px 0px red' }],
])('the read style %j', (readStyle, expected) => {
  expect(resolveVisualUIParagraphReadPresentation({ readStyle }).style).toMatchObject(expected)
})

// The length of the expected list also sets how many rows are resolved. In the last case row 0 has
// age 1 and lies within the limit, so it is the mode that hides it.
test.each([
  [{}, { activeIndex: -1 }, ['pending', 'pending', 'pending', 'pending']],
  [{}, { activeIndex: 2 }, ['read', 'read', 'current', 'pending']],
  [{ historyLimit: 1 }, { activeIndex: 2 }, ['hidden', 'read', 'current', 'pending']],
  [{ mode: 'hide', historyLimit: 1 }, { activeIndex: 1 }, ['hidden', 'current', 'pending', 'pending']],
])('rows under %j with %j', (readBehavior, { activeIndex }, states) => {
  const presentation = resolveVisualUIParagraphReadPresentation({ readBehavior })
  const rows = states.map((_, index) => resolveParagraphReadRowPresentation(presentation, { index, activeIndex }))
  expect(rows.map(({ state }) => state)).toEqual(states)
})

test('a read row is dimmed, or kept like the current one when playback says so', () => {
  // The read style has no colour of its own, so the expected silver comes from inactiveColor. The
  // border is given to the unread style, to show later which of the two styles a row took.
  const dimmed = resolveVisualUIParagraphReadPresentation({
    inactiveColor: 'silver',
    unreadStyle: { borderWidth: 2 },
    readStyle: { opacity: 50, textShadows: [] },
  })
  // Row 0 with row 1 active is a read row of age 1.
  const styleOf = (presentation: typeof dimmed) =>
    resolveParagraphReadRowPresentation(presentation, { index: 0, activeIndex: 1 }).style
  expect(styleOf(dimmed)).toMatchObject({
    color: 'silver',
    opacity: 0.5,
    textShadow: 'none',
    '--paragraph-read-age': 1,
  })
  // A limit of -1 is unusable, so this override changes the mode alone.
  const kept = overrideVisualUIParagraphReadBehavior(dimmed, { readMode: 'keep', historyLimit: -1 })
  expect(styleOf(kept)).toMatchObject({ color: 'white', borderStyle: 'solid', borderColor: 'transparent' })
  // Compares identity: an override without a usable field must return the presentation itself.
  expect(overrideVisualUIParagraphReadBehavior(dimmed, { historyLimit: -1 })).toBe(dimmed)
})

test('the surface shows its gradient only without an image, and each side its own border', () => {
  const props = { linearGradient: { enabled: true }, frameDecoration: { borderTop: '1px dashed red' } }
  const styleOf = (image: string) =>
    visualUIParagraphSurfaceStyle(
      resolveVisualUIParagraphSurface({ style: { borderWidth: 2 }, props: { ...props, backgroundImage: image } }),
      (asset) => `game/${asset}`,
    )
  // The gradient has no angle or colours, so this also fixes the defaults of 180 degrees and
  // transparent.
  expect(styleOf('')).toMatchObject({
    backgroundImage: 'linear-gradient(180deg, transparent, transparent)',
    borderTop: '1px dashed red',
    borderLeft: '2px solid transparent',
  })
  expect(styleOf('a.png')).toMatchObject({ backgroundImage: 'url("game/a.png")', backgroundSize: '100% 100%' })
})

// In a viewport of 100, "overflow" scrolls just far enough to show the row's end: 90 + 40 - 100 =
// 30. "center" leaves (100 - 40) / 2 = 30 above the row, so it scrolls to 60, and "top" scrolls to
// 90. The padding is the room needed below the row: 30 and 60.
test.each([
  ['overflow', { top: 50, height: 40 }, { scrollTop: 0, padding: '0px' }],
  ['overflow', { top: 90, height: 40 }, { scrollTop: 30, padding: '0px' }],
  ['overflow', { top: 50, height: 150 }, { scrollTop: 100, padding: '0px' }],
  ['center', { top: 90, height: 40 }, { scrollTop: 60, padding: '30px' }],
  ['top', { top: 90, height: 40 }, { scrollTop: 90, padding: '60px' }],
] as const)('following "%s" to a row at %j', (followMode, { top, height }, { scrollTop, padding }) => {
  // Plain objects do not clamp scrollTop as a real element would, so the test sees the very number
  // that was written.
  const viewport = { clientHeight: 100, scrollTop: 0 }
  const content = { style: { paddingBottom: '' } }
  alignParagraphFollowTarget({ viewport, content, row: { offsetTop: top, offsetHeight: height } }, followMode)
  expect([viewport.scrollTop, content.style.paddingBottom]).toEqual([scrollTop, padding])
})
