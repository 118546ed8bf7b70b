/*
 * Runs under fake timers to check that the shared style sheet lands in the page once, and how long
 * a button reports a press after the pointer goes up.
 */
import { mount } from '@engine/testing/rigs/mount'
import { flushSync } from 'react-dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { CloseButton } from './buttons'
import { injectSharedShellStyle, SHARED_STYLE_ID } from './shared-style'

beforeEach(() => {
  vi.useFakeTimers()
  return () => void vi.useRealTimers()
})

/**
 * Without flushSync, React might not yet have drawn the state that a timer set when the next step
 * or the expectation runs.
 */
const pass = (ms: number) => flushSync(() => void vi.advanceTimersByTime(ms))

test('the shared style is added once', () => {
  injectSharedShellStyle()
  injectSharedShellStyle()
  expect(document.querySelectorAll(`[id="${SHARED_STYLE_ID}"]`)).toHaveLength(1)
})

// Numbers are milliseconds to let pass, and strings name pointer events. A release at 10 ms leaves
// 70 ms of the 80, so the press still shows 69 ms later and is over at 70.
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
