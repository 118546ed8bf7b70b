/*
 * Checks the parts that the shell's screens share: the injected style, the toasts and the pressed
 * look of a button. Fake timers let the tests stop one millisecond before and after a change.
 */
import { mount } from '@engine/testing/rigs/mount'
import { flushSync } from 'react-dom'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { shownToasts } from '../testing/shell-context'
import { CloseButton } from './buttons'
import { injectSharedShellStyle, SHARED_STYLE_ID } from './shared-style'
import { showToast, TOAST_CONTAINER_ID } from './toast'

beforeEach(() => {
  vi.useFakeTimers()
  return () => void vi.useRealTimers()
})

/**
 * Without `flushSync`, React could apply state changes from the timers after the expectations have
 * run.
 */
const pass = (ms: number) => flushSync(() => void vi.advanceTimersByTime(ms))

test('the shared style is added once', () => {
  injectSharedShellStyle()
  injectSharedShellStyle()
  expect(document.querySelectorAll(`[id="${SHARED_STYLE_ID}"]`)).toHaveLength(1)
})

test('toasts stack as plain text over the game view, and their column takes its observer with it', () => {
  const observers = new Set<object>()
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = () => observers.add(this)
      disconnect = () => observers.delete(this)
    },
  )
  const gameView = mount(<div />).find('div')
  gameView.id = 'game-view'
  // The right edge lies 30 px inside the window, since 10 + width - 40 = width - 30. The bottom
  // lies beyond it, so that inset is held at 0.
  gameView.getBoundingClientRect = () => new DOMRect(10, 20, innerWidth - 40, innerHeight + 100)
  const column = () => document.getElementById(TOAST_CONTAINER_ID)
  onTestFinished(() => column()?.remove())

  showToast('<b>one</b>')
  pass(100)
  showToast('two', { type: 'error' })
  expect([shownToasts(), observers.size]).toEqual([['·<b>one</b>', '×two'], 2])
  expect(column()?.style.inset).toBe('20px 30px 0px 10px')
  // The second toast is now 2619 ms old and the first 2719, so only the first has gone. One more
  // millisecond completes 2400 + 220.
  pass(2400 + 219)
  expect(shownToasts()).toEqual(['×two'])
  pass(1)
  expect([column(), observers.size]).toEqual([null, 0])
})

// Numbers are milliseconds to wait. In the last row the first press would end at 80 ms, but the
// second began at 20 and must not be cut short by it.
test.each<[string, (string | number)[], boolean]>([
  ['a quick tap is still shown', ['down', 10, 'up', 69], true],
  ['a quick tap ends 80 ms after it began', ['down', 10, 'up', 70], false],
  ['a long press ends at once', ['down', 500, 'up'], false],
  ['a cancelled press ends', ['down', 500, 'cancel'], false],
  ['a second press outlasts the release of the first', ['down', 10, 'up', 10, 'down', 500], true],
])('%s', (_, steps, pressed) => {
  const button = mount(<CloseButton onClick={() => {}} />).find('button')
  for (const step of steps) {
    if (typeof step === 'number') pass(step)
    // The pointer is lifted somewhere else in the window.
    else
      flushSync(() =>
        (step === 'down' ? button : document.body).dispatchEvent(new Event(`pointer${step}`, { bubbles: true })),
      )
  }
  expect(button.dataset.pressed).toBe(String(pressed))
})
