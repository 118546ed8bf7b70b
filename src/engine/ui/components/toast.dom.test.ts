import { shownToasts } from '@engine/testing/probes/toasts'
import { GAME_VIEW_ID } from '@engine/types/engine'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import { expect, onTestFinished, test, vi } from 'vitest'
import { showToast, TOAST_CONTAINER_ID } from './toast'

test('toasts stack as plain text over the game view, stay out of its pictures, and take their observer with them', () => {
  vi.useFakeTimers()
  const observers = new Set<object>()
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = () => observers.add(this)
      disconnect = () => observers.delete(this)
    },
  )
  const gameView = document.createElement('div')
  gameView.id = GAME_VIEW_ID
  document.body.append(gameView)
  gameView.getBoundingClientRect = () => new DOMRect(10, 20, innerWidth - 40, innerHeight + 100)
  const column = () => document.getElementById(TOAST_CONTAINER_ID)
  onTestFinished(() => {
    vi.useRealTimers()
    gameView.remove()
    column()?.remove()
  })

  showToast('<b>one</b>')
  vi.advanceTimersByTime(100)
  showToast('two', { type: 'error' })
  expect([shownToasts(), observers.size]).toEqual([['·<b>one</b>', '×two'], 2])
  expect(column()?.style.inset).toBe('20px 30px 0px 10px')
  expect(column()?.hasAttribute(PAGE_CAPTURE_OVERLAY_ATTRIBUTE)).toBe(true)
  vi.advanceTimersByTime(2400 + 219)
  expect(shownToasts()).toEqual(['×two'])
  vi.advanceTimersByTime(1)
  expect([column(), observers.size]).toEqual([null, 0])
})
