/*
 * Checks in real layout where bindPlayerViewport puts the stage once a keyboard covers part of the
 * window. The keyboard is imitated by focusing a field and then making the window lower. The
 * tables at the end test by themselves which elements count as text fields and where the caret is
 * found.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { bindPlayerViewport } from './bind-viewport'
import { getPlayerInputFocusRect } from './caret'
import { isTextInput } from './text-input'

function mount(html: string): HTMLElement {
  const root = document.createElement('div')
  // Fixed to the window's corner, so positions inside it are window coordinates.
  root.style.cssText = 'position: fixed; inset: 0'
  root.innerHTML = html
  document.body.append(root)
  onTestFinished(() => root.remove())
  return find(root, '*')
}

function find(root: ParentNode, selector: string): HTMLElement {
  const element = root.querySelector<HTMLElement>(selector)
  if (!element) throw new Error(`Nothing matches ${selector}`)
  return element
}

function resizeWindow(height: number): void {
  // Without a visual viewport, the stubbed inner sizes are what is left to measure.
  vi.stubGlobal('visualViewport', undefined)
  vi.stubGlobal('innerWidth', 400)
  vi.stubGlobal('innerHeight', height)
  window.dispatchEvent(new Event('resize'))
}

/** A stage at half its design size, with a dialog in a shadow root that ends 280 px down the window. */
function openKeyboard(dialogHeight: number, visibleHeight: number) {
  const stage = mount('<div style="position: absolute; left: 50%; width: 800px; height: 600px"><p></p></div>')
  const shadow = find(stage, 'p').attachShadow({ mode: 'open' })
  shadow.innerHTML = `
    <style>input, button, div { position: absolute; left: 100px; box-sizing: border-box }</style>
    <div role="dialog" style="bottom: 40px; width: 500px; height: ${dialogHeight}px">
      <input style="bottom: 140px; height: 40px">
      <button data-qev-input-confirm style="bottom: 40px; height: 40px">好</button>
    </div>`
  // 400 by 300 is half of 800 by 600, hence the scale of one half before the keyboard comes.
  resizeWindow(300)
  const unbind = bindPlayerViewport(stage, { width: 800, height: 600 }, true)
  onTestFinished(unbind)
  find(shadow, 'input').focus()
  resizeWindow(visibleHeight)
  return { stage, unbind, part: (selector: string) => find(shadow, selector) }
}

/**
 * Gives a function, because expect.poll has to measure anew at each try.
 */
const bottomOf = (element: Element) => () => element.getBoundingClientRect().bottom

// On the screen the dialogs are 100 and 250 px high, so only the first fits into 150. From the top
// of the field to the bottom of the button is 140 design px, or 70 on the screen: that fits into
// 150 but not into 60, where only the field is left.
test.each([
  ['the whole dialog', 200, 150, 'div'],
  ['the field and its button', 500, 150, 'button'],
  ['the field alone', 500, 60, 'input'],
])('above a keyboard the stage keeps its size and shows %s', async (_, dialogHeight, visibleHeight, lowest) => {
  const { stage, part } = openKeyboard(dialogHeight, visibleHeight)
  await expect.poll(bottomOf(part(lowest))).toBe(visibleHeight - 8)
  expect(stage.getBoundingClientRect().height).toBe(300)
})

test('the stage follows a dialog that moves, returns when the focus leaves it, and is given back as it was', async () => {
  const { stage, part, unbind } = openKeyboard(200, 150)
  // The dialog ends 8 px above the keyboard, at 142. The stage reaches 40 design px further, which
  // is 20 px at half size, so it ends at 162.
  await expect.poll(bottomOf(stage)).toBe(162)
  part('div').style.bottom = '0'
  await expect.poll(bottomOf(stage)).toBe(142)
  mount('<button>外</button>').focus()
  await expect.poll(bottomOf(stage)).toBe(300)
  unbind()
  // The stage had a left of its own, which has to come back. The other two were never set and must
  // be empty again.
  expect([stage.style.left, stage.style.top, stage.style.transform]).toEqual(['50%', '', ''])
})

test.each([
  ['<input type="number">', true],
  ['<div contenteditable></div>', true],
  ['<div role="textbox"></div>', true],
  ['<div role="textbox" aria-readonly="true"></div>', false],
  ['<input type="checkbox">', false],
  ['<input inputmode="none">', false],
  ['<textarea readonly></textarea>', false],
])('%s brings up a keyboard: %s', (html, expected) => expect(isTextInput(mount(html))).toBe(expected))

// The third line of 20 px runs from 40 to 60. Half the scale halves all sides. A quarter turn
// about the top left corner takes a point (x, y) to (-y, x), so 40 to 60 down becomes -40 to -60
// across.
test.each([
  ['', { left: 0, top: 40, right: 1, bottom: 60 }],
  ['scale: 50%', { left: 0, top: 20, right: 0.5, bottom: 30 }],
  ['rotate: 90deg', { left: -60, top: 0, right: -40, bottom: 1 }],
])('the caret on the third line of a field with "%s"', (transform, expected) => {
  const field = mount(
    `<textarea style="position: absolute; margin: 0; padding: 0; border: 0; width: 100px; height: 100px;
      font: 20px/20px monospace; transform-origin: 0 0; ${transform}">a\nb\nc</textarea>`,
  )
  // Offset 4 lies after "a", "b" and their two line breaks, at the start of the third line.
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(4, 4)
  // The precision of -1 below lets each side be off by less than 5 px.
  const caret = getPlayerInputFocusRect(field, field.getBoundingClientRect())
  // A glyph's box may stand a little outside its line.
  for (const side of ['left', 'top', 'right', 'bottom'] as const) expect(caret[side]).toBeCloseTo(expected[side], -1)
})
