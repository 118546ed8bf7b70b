/*
 * Replaces `window.close` with a stub that sets `window.closed` to the wanted outcome, then checks
 * which toasts `closeGameWindow` has shown.
 */
import { shownToasts } from '@engine/testing/probes/toasts'
import { expect, test, vi } from 'vitest'
import { closeGameWindow } from './leave-game'

test.each([
  ['closes the window, the player is told nothing', true, []],
  ['ignores the request, the player is told to close it', false, ['!无法自动退出游戏，请自行关闭']],
])('when the host %s', (_, closed, notices) => {
  vi.stubGlobal('close', () => vi.stubGlobal('closed', closed))
  closeGameWindow()
  expect(shownToasts()).toEqual(notices)
})
