/*
 * Checks the presentation hold against participants that throw, are absent or never present a
 * frame, and then the DOM freezer that shows copies of UI layers. Fake timers replace real
 * waiting, so the time limits can be tested to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DomPresentationFreezer } from './dom-presentation-freezer'
import { EnginePresentationHold } from './presentation-hold'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp(destroyed = false) {
  const heard: boolean[] = []
  const fail = () => {
    throw new Error('broken')
  }
  // Throws from both callbacks and stands first in the list, so the later participants hear of a
  // hold only if a failure does not end the loop.
  const broken = { onPresentationHoldChanged: fail, waitForRenderCommit: fail }
  const neverPresents = {
    onPresentationHoldChanged: (held: boolean) => heard.push(held),
    waitForRenderCommit: () => new Promise(() => {}),
  }
  const layers = () => [broken, undefined, neverPresents]
  return { heard, hold: new EnginePresentationHold({ layers, isDestroyed: () => destroyed }) }
}

test('a newer hold takes over, and its release does not wait for ever for a frame', async () => {
  const { hold, heard } = setUp()
  const [older, newer] = [hold.hold(), hold.hold()]
  // The older release finds that its hold is no longer the current one and returns without
  // notifying anybody.
  await older()
  expect(hold.isHeld()).toBe(true)

  const released = vi.fn()
  void newer().then(released)
  // The frame never comes, so the release ends on the default limit of 250 ms: still pending at
  // 249, done one millisecond later.
  await vi.advanceTimersByTimeAsync(249)
  expect(released).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(released).toHaveBeenCalled()
  expect(heard).toEqual([true, false])
  // Both ten-second hold timers must be gone, the older cleared by the takeover and the newer by
  // its release.
  expect(vi.getTimerCount()).toBe(0)
})

test('a forgotten hold ends by itself', async () => {
  const { hold, heard } = setUp()
  const release = hold.hold()
  await vi.advanceTimersByTimeAsync(10_000)
  // The timer has already ended the hold, so this late release changes nothing and false is heard
  // only once.
  await release()
  expect([hold.isHeld(), heard]).toEqual([false, [true, false]])
})

test('a destroyed engine cannot be held', async () => {
  const { hold, heard } = setUp(true)
  const release = hold.hold()
  expect([hold.isHeld(), heard]).toEqual([false, []])
  await release()
})

test('UI layers are shown as inert copies while held and come back in their current state', () => {
  const root = document.createElement('div')
  root.innerHTML = `<div class="layer-container scene"></div><div class="ui-lens-effect-group">
    <div class="layer-container dialogue" style="opacity: 0.5;"><p id="line">old</p></div></div>`
  const before = root.innerHTML
  const freezer = new DomPresentationFreezer(() => root)

  freezer.onPresentationHoldChanged(true)
  // Changes the live line beneath the copy. The copy keeps the old text only because it carries no
  // id and is not found here.
  for (const line of root.querySelectorAll('[id]')) line.textContent = 'new'
  const shown = [...root.querySelectorAll<HTMLElement>('.layer-container')]
  expect(shown.map((layer) => [layer.textContent, layer.style.opacity, layer.hasAttribute('inert')])).toEqual([
    ['', '', false],
    ['new', '0', false],
    ['old', '0.5', true],
  ])

  freezer.onPresentationHoldChanged(false)
  expect(root.innerHTML).toBe(before.replace('old', 'new'))
})
