/*
 * Checks how the galgame dialogue theme places and styles the layers of a dialogue box.
 * `dialogueRect` is tested by itself for single layers, then `applyGalgameDialogueTheme` runs over
 * a whole document. That document is built from the default layout, so its coordinates count as
 * untouched and take the theme's.
 */
import { deepFreeze } from '@engine/base/records'
import { templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { applyGalgameDialogueTheme, dialogueRect, GALGAME_DEFAULT_RECTS } from './galgame-dialogue'

type Box = [x: number, y: number, w: number, h: number]

const rectOf = ([x, y, w, h]: Box) => ({ x, y, w, h })

/**
 * The tests address layers by position: frame, text, name, wait cursor, then a plain `rect` that
 * no theme touches. It is shared between tests and frozen, so theming in place would throw.
 */
const BOX = deepFreeze<VisualUIDocument>({
  version: 2,
  canvas: { width: 1920, height: 1080 },
  elements: [
    ...Object.entries(GALGAME_DEFAULT_RECTS).map(([type, rect]) =>
      templateElement(type, { rect, style: { opacity: 90 }, props: { auto: { text: 'Auto', size: 30 } } }),
    ),
    templateElement('rect'),
  ],
})

// In the third row `x` is 10, so the layer no longer matches the centred layout and is compared
// with the default one. There `y` and `h` are equal and move, while 10 and 1920 stay.
test.each<[string, string, Box, Box]>([
  ['at the centred layout', 'dialogue-text', [0, 900, 1920, 180], [164, 776, 1592, 222]],
  ['a hair beside it', 'dialogue-text', [0.0004, 900, 1920, 180], [164, 776, 1592, 222]],
  ['moved by its author', 'dialogue-text', [10, 900, 1920, 180], [10, 776, 1920, 222]],
  ['stored with a rounding error', 'dialogue-wait-cursor', [1546.3999999999999, 965.6, 28, 28], [164, 776, 1592, 222]],
  ['of another type', 'rect', [200, 900, 1520, 180], [200, 900, 1520, 180]],
])('a layer %s', (_, type, stored, expected) => {
  const layer = templateElement(type, { rect: rectOf(stored) })
  expect(dialogueRect(layer, rectOf([164, 776, 1592, 222]))).toEqual(rectOf(expected))
})

// `constructor` is a name that plain objects inherit. It must get the cinematic look like an
// unknown id, not the inherited function.
test.each([
  ['literary', { x: 192, w: 1536 }, { x: 192, w: 600 }, 'left', 1710],
  ['cinematic-centered', { x: 164, w: 1592 }, { x: 164, w: 1592 }, 'center', 952],
  ['constructor', { x: 164, w: 1592 }, { x: 164, w: 600 }, 'left', 1710],
])('the theme "%s" places the layers', (themeId, text, name, textAlign, cursorX) => {
  expect(applyGalgameDialogueTheme(BOX, themeId).elements).toMatchObject([
    { rect: { y: 692 }, props: { linearGradient: { enabled: false } } },
    { rect: text, style: { textAlign } },
    { rect: name, style: { textAlign } },
    { rect: { x: cursorX } },
    {},
  ])
})

test('what the theme does not set stays, and theming twice changes nothing more', () => {
  const themed = applyGalgameDialogueTheme(BOX, 'sharp')
  // The cursor's own text survives inside `auto`, while its size goes from 30 to 12.
  expect(themed.elements[3]).toMatchObject({ style: { opacity: 90 }, props: { auto: { text: 'Auto', size: 12 } } })
  // The same object, not merely an equal one.
  expect(themed.elements[4]).toBe(BOX.elements[4])
  expect(applyGalgameDialogueTheme(themed, 'sharp')).toEqual(themed)
  expect(applyGalgameDialogueTheme(BOX, 'spring-book')).toBe(BOX)
})
