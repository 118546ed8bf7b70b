/*
 * Checks how `KeyboardLayout` tells a keyboard from a resized window, and how a field gets out
 * from under a keyboard that covers part of the page. The layouts start at 800 by 400 and are fed
 * one view after another, because each result depends on the state left by the update before.
 */
import { expect, test } from 'vitest'
import { clearRegions, shortestShift } from './fit'
import { boxAt } from './geometry'
import { KeyboardLayout } from './keyboard-layout'
import type { WindowView } from './window-view'

const TYPING = { hasFocusedInput: true, hasTrackedInput: true, isTyping: true }
const ON_BUTTON = { hasFocusedInput: false, hasTrackedInput: true, isTyping: false }
const IDLE = { hasFocusedInput: false, hasTrackedInput: false, isTyping: false }

function view(width: number, height: number, more: Partial<WindowView> = {}): WindowView {
  const size = { width, height }
  return { size, visible: boxAt({ x: 0, y: 0 }, size), orientationAngle: 90, isZoomed: false, ...more }
}

// A tenth of the width, 80 px, is tolerated: 740 keeps the old size, while 600 counts as a new
// window. After the turn, the height is the larger of 500 and the former width of 800.
test.each([
  ['the focus moves to a button', view(800, 150), ON_BUTTON, [800, 400, true]],
  ['the width wavers', view(740, 150), TYPING, [800, 400, true]],
  ['the window narrows', view(600, 150), TYPING, [600, 150, false]],
  ['the device turns', view(400, 500, { orientationAngle: 0 }), TYPING, [400, 800, true]],
  ['the keyboard goes', view(800, 400), TYPING, [800, 400, false]],
  ['the page is zoomed', view(800, 400, { isZoomed: true }), TYPING, [800, 400, true]],
])('under a keyboard, %s', (_, next, focus, expected) => {
  const layout = new KeyboardLayout({ width: 800, height: 400 }, 90, true)
  layout.update(view(800, 150), TYPING)
  layout.update(next, focus)
  expect([layout.size.width, layout.size.height, layout.isKeyboardOpen]).toEqual(expected)
})

test.each([
  ['with no field focused', true, IDLE],
  ['without keyboard handling', false, TYPING],
])('a lower window %s is only a lower window', (_, handlesKeyboard, focus) => {
  const layout = new KeyboardLayout({ width: 800, height: 400 }, 90, handlesKeyboard)
  layout.update(view(800, 150), focus)
  expect(layout).toMatchObject({ size: { height: 150 }, isKeyboardOpen: false })
})

// In the first case 250 px are still covered, above the threshold of 32, so the keyboard stays
// open without its field. In the second, the height of 800 was a guess, so losing the field closes
// the keyboard and the real 600 is taken.
test.each([
  ['a height that was seen waits for the keyboard to go', view(800, 150), [400, true]],
  ['a height that was guessed at a turn is given up', view(400, 600, { orientationAngle: 0 }), [600, false]],
])('when the field has gone, %s', (_, next, expected) => {
  const layout = new KeyboardLayout({ width: 800, height: 400 }, 90, true)
  layout.update(view(800, 150), TYPING)
  layout.update(next, TYPING)
  layout.update(next, IDLE)
  expect([layout.size.height, layout.isKeyboardOpen]).toEqual(expected)
})

// With a margin of 8, the region on the left ends at 292, so the right edge at 320 moves by -28.
// Going above would take -188, the strip on the right is only 84 wide for a box of 100, and below
// there is no room.
test('a field under a floating keyboard leaves by the nearest side', () => {
  const regions = clearRegions(view(800, 400).visible, { left: 300, top: 200, right: 700, bottom: 400 })
  expect(shortestShift({ left: 220, top: 350, right: 320, bottom: 380 }, regions)).toEqual({ x: -28, y: 0 })
})
