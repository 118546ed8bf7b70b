/*
 * Drives the page-wide shortcut listener with synthetic key and mouse events. The listener
 * outlives a single test, so bind removes its binding when the test finishes, and the document is
 * emptied as well.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { bindShortcutGlobal } from './shortcut-dispatcher'

afterEach(() => document.body.replaceChildren())

function bind(shortcut: string, handler = vi.fn()) {
  const unbind = bindShortcutGlobal(shortcut, handler)
  onTestFinished(unbind)
  return { handler, unbind }
}

/** Returns whether a shortcut took the press. */
function press(code: string, held: KeyboardEventInit = {}): boolean {
  // dispatchEvent returns false once the default is prevented, which works only for a cancelable
  // event.
  return !document.body.dispatchEvent(new KeyboardEvent('keydown', { code, cancelable: true, ...held }))
}

test('a shortcut fires on exactly its keys, and not while the player types', () => {
  const { handler } = bind('Shift+Ctrl+K')
  const held = { ctrlKey: true, shiftKey: true }
  expect(press('KeyK', held)).toBe(true)
  expect(press('KeyK', { ctrlKey: true })).toBe(false)
  expect(press('KeyK', { ...held, altKey: true })).toBe(false)
  expect(press('ControlLeft', held)).toBe(false)
  // Focus alone turns the shortcut off: the event is still sent to the body, not to the input.
  document.body.appendChild(document.createElement('input')).focus()
  expect(press('KeyK', held)).toBe(false)
  expect(handler).toHaveBeenCalledOnce()
})

test('the newest binding holds, and an older one never comes back', () => {
  const [first, second, third] = [bind('F2'), bind('F2'), bind('F2')]
  // F2 already belongs to the third binding, so this outdated unbinder changes nothing.
  first.unbind()
  press('F2')
  third.unbind()
  expect(press('F2')).toBe(false)
  expect([first, second, third].map(({ handler }) => handler.mock.calls.length)).toEqual([0, 0, 1])
})

test('a mouse shortcut fires only over the game', () => {
  const { handler } = bind('MouseBack')
  document.body.innerHTML = '<div data-qev-engine-cursor-root="1"><p></p></div>'
  for (const target of [document.body, document.querySelector('p')]) {
    // Button 3 is MouseBack, 0 is the unbound MouseLeft, and 9 lies outside the map. Of the six
    // events, only button 3 on the paragraph counts.
    for (const button of [0, 3, 9]) target?.dispatchEvent(new MouseEvent('mousedown', { button }))
  }
  expect(handler).toHaveBeenCalledOnce()
})

test('an invalid shortcut and a failing handler are only logged', async () => {
  const warned = muteConsole('warn')
  bind('Ctrl+')
  bind('F3', vi.fn().mockRejectedValue(new Error('broken')))
  press('F3')
  // The rejection is logged after the press has returned, hence the polling.
  await expect
    .poll(() => warned.mock.calls.map(([message]) => message))
    .toEqual(['[extension-input] 非法 shortcut: "Ctrl+"', '[extension-input] handler 抛错:'])
})
