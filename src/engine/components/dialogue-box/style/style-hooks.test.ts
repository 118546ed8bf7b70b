/*
 * Follows extensions' style hooks from their answers to the finished V2 style, and checks the
 * difference and patch functions that they rest on. A hook answers in the flat form or with a text
 * patch, and only what it changed may reach the style. Where nothing changes, the checks use toBe,
 * because handing back the very same object is part of what callers rely on. Hooks are kept per
 * engine and the tests that add them build their own, so no hook carries over into the next test.
 */
import { deepMerge } from '@engine/base/records'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG } from '@engine/ui/built-in/default-styles'
import { afterEach, expect, test, vi } from 'vitest'
import { deepDifference, mergeDifference } from './deep-difference'
import { addDialogueStyleHook, addDialogueTextAppearanceHook, applyDialogueStyleHooksToV2 } from './style-hooks'
import { applyTextAppearancePatch } from './text-appearance'

const LINE = { characterId: 'mio', name: '澪', text: '灯亮了。' }
/**
 * The layer rect, the fill and the further CSS are not carried by the flat form that hooks see, so
 * getting them back shows that the way through that form loses nothing.
 */
const STYLE = deepMerge(DEFAULT_DIALOGUE_BOX_V2_CONFIG, {
  layout: { layer_rects: { text: { position: ['1px', '2px'], size: ['3px', '4px'] } } },
  appearance: { text: { text_fill: { type: 'solid' }, extra_css: 'text-decoration: none;' } },
})

afterEach(() => vi.restoreAllMocks())

test('only what a style hook changes reaches the style', () => {
  const { engine } = createTestEngine()
  addDialogueStyleHook(engine, (_, flat) => flat)
  addDialogueStyleHook(engine, () => null)
  expect(applyDialogueStyleHooksToV2(engine, LINE, STYLE)).toBe(STYLE)
  // The text 灯亮了。 has four characters, so the hook answers text_speed 4, which arrives as
  // char_interval 4 in the V2 form.
  const remove = addDialogueStyleHook(engine, ({ text }) => ({ text_speed: text?.length }))
  expect(applyDialogueStyleHooksToV2(engine, LINE, STYLE)).toEqual(
    deepMerge(STYLE, { behavior: { text: { char_interval: 4 } } }),
  )
  remove()
  expect(applyDialogueStyleHooksToV2(engine, LINE, STYLE)).toBe(STYLE)
})

test("a line's second request gets the first result, unless the hook's answer or the style has changed", () => {
  const { engine } = createTestEngine()
  const change = { text_speed: 7 }
  addDialogueStyleHook(engine, () => change)
  const request = (char_fade_in: number) =>
    applyDialogueStyleHooksToV2(engine, LINE, deepMerge(STYLE, { behavior: { text: { char_fade_in } } }))
  // Each request merges its style afresh, so the shared result comes from comparing the remembered
  // style by value, not by identity.
  expect(request(1)).toBe(request(1))
  // The hook hands out this same record again. The remembered change is a copy that still says 7,
  // so 8 is noticed.
  change.text_speed = 8
  expect(request(1).behavior.text).toMatchObject({ char_interval: 8, char_fade_in: 1 })
  expect(request(2).behavior.text).toMatchObject({ char_interval: 8, char_fade_in: 2 })
})

test("a hook's further CSS joins that of the style and of the hooks before it", () => {
  const { engine } = createTestEngine()
  const hiddenName = deepMerge(STYLE, { appearance: { name_card: { text: { extra_css: 'display: none;' } } } })
  // The second hook adds to what the first one left, which fixes the order of the declarations
  // below. If display: none were lost on the way, a name the style hides would appear.
  for (const text_styles of [{ wordSpacing: 2 }, { fontVariant: 'small-caps' }]) {
    addDialogueStyleHook(engine, () => ({ styles: { dialogue: { text_styles }, name_card: { text_styles } } }))
  }
  const { text, name_card } = applyDialogueStyleHooksToV2(engine, LINE, hiddenName).appearance
  expect(text.extra_css).toBe('text-decoration: none; word-spacing: 2px; font-variant: small-caps;')
  expect(name_card.text.extra_css).toBe('display: none; word-spacing: 2px; font-variant: small-caps;')
})

test('appearance hooks see the result of the style hooks, and a hook that throws is skipped', () => {
  const error = muteConsole('error')
  const { engine } = createTestEngine()
  const fail = () => {
    throw new Error('broken')
  }
  // The appearance hooks are added first on purpose: they still run after every style hook, which
  // is how the name can take the gold colour.
  addDialogueTextAppearanceHook(engine, fail)
  addDialogueTextAppearanceHook(engine, (_, { text }) => ({ name: { color: text.color } }))
  addDialogueStyleHook(engine, fail)
  addDialogueStyleHook(engine, () => ({ styles: { dialogue: { text_styles: { color: 'gold' } } } }))
  expect(applyDialogueStyleHooksToV2(engine, LINE, STYLE).appearance.name_card.text.color).toBe('gold')
  expect(error).toHaveBeenCalledTimes(2)
})

test('a difference replaces lists whole and removes members', () => {
  // NaN on both sides counts as equal. The member gone is removed although the target holds 2 and
  // not 1, and own stays because neither side of the comparison mentions it.
  const difference = deepDifference({ list: [1, 2], gone: 1, same: Number.NaN }, { list: [1, 3], same: Number.NaN })
  expect(mergeDifference({ list: [9], gone: 2, own: true }, difference)).toStrictEqual({ list: [1, 3], own: true })
})

// In turn: a colour that smuggles in a second declaration, the removal of a stroke that is not
// there, a fill that is no record, shadows that are no list, and a patch that is no record.
test.each([{ color: 'red; top: 0' }, { textStroke: null }, { textFill: 'gold' }, { textShadows: {} }, 'text'])(
  'the patch %j changes nothing',
  (patch) => expect(applyTextAppearancePatch(STYLE.appearance.text, patch)).toBe(STYLE.appearance.text),
)

test('a patch removes with null and is kept within the limits', () => {
  // The width 500 is cut to 32, the limit outside outer mode, and the blur of -3 is raised to 0.
  // Offsets left out become 0, and the second shadow goes because it has no colour.
  const patch = {
    textFill: null,
    textStroke: { width: 500, color: 'black' },
    textShadows: [{ blur: -3, color: 'red' }, { offsetX: 1 }],
  }
  expect(applyTextAppearancePatch(STYLE.appearance.text, patch)).toMatchObject({
    text_fill: undefined,
    stroke: { width: 32, color: 'black' },
    shadows: [{ offset_x: 0, offset_y: 0, blur: 0, color: 'red' }],
  })
})
