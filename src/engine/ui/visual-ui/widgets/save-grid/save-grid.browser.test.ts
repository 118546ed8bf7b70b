/*
 * Checks in a real browser what depends on layout, focus, animation and pointer events: dragging a
 * save to another slot, returning the keyboard focus, and the hover effects. The drag tests share
 * a managed grid whose long press is driven by fake timers, so a press, a wait, a move and a
 * release must come in that order to carry a slot.
 */
import { createDeferred } from '@engine/base/deferred'
import { mountSaveGrid, saveIn, template, templateText } from '@engine/testing/rigs/list-pages'
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { ARCHIVE_MOVE_LONG_PRESS_MS } from './slot-drag'

/** At half scale, as on a small screen. */
function managedGrid() {
  const page = mountSaveGrid([saveIn(1), saveIn(3)], {
    props: { allowManagement: true, gap: 10 },
    size: { width: 200, height: 100 },
  })
  // Just these two timers are faked, so promises and animations go on running for real while the
  // test decides when the long press is complete.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  function pointer(type: string, slot: number, offsetX = 0): void {
    // The position is measured anew for each event, 20 px inside the slot's corner. A drag to
    // another slot is therefore sent to that slot's own cell.
    const { left, top } = page.cell(slot).getBoundingClientRect()
    const init = { bubbles: true, cancelable: true, pointerId: 1, clientX: left + 20 + offsetX, clientY: top + 20 }
    page.act(() => page.cell(slot).dispatchEvent(new PointerEvent(type, init)))
  }
  return {
    ...page,
    pointer,
    wait: () => page.act(() => void vi.advanceTimersByTime(ARCHIVE_MOVE_LONG_PRESS_MS)),
    // dispatchEvent returns false when a listener prevented the event, hence the negation.
    isPrevented: (type: string) => !page.cell(1).dispatchEvent(new Event(type, { bubbles: true, cancelable: true })),
    marked: (role: string) => page.container.querySelector(`[data-visual-ui-save-moving-${role}]`),
  }
}

test('a held slot dropped on another changes places with it, and its copy lands exactly there', async () => {
  const page = managedGrid()
  page.pointer('pointerdown', 1)
  page.wait()
  page.pointer('pointermove', 3)
  expect([page.marked('source'), page.marked('target')]).toEqual([page.cell(1), page.cell(3)])
  page.pointer('pointerup', 3)

  // SlotOperations.move awaits nothing before it starts the exchange, so the copy can be looked up
  // right after the release. The drag's mark is gone too, because move flushes pending renders
  // first.
  const copy = page.find('[data-visual-ui-save-exchange-snapshot="source"]')
  expect([page.marked('source'), page.cell(1).style.visibility]).toEqual([null, 'hidden'])
  // Finishing the animations puts the copy at its end position at once. The comparison allows a
  // difference of less than half a pixel.
  for (const animation of copy.getAnimations()) animation.finish()
  expect(copy.getBoundingClientRect().top).toBeCloseTo(page.cell(3).getBoundingClientRect().top, 0)

  vi.useRealTimers()
  // The copy goes when both the move and the animation have settled, which takes several
  // microtasks, hence the poll.
  await expect.poll(() => copy.isConnected).toBe(false)
  expect(page.host.archive.move.mock.calls).toEqual([[1, 3]])
  expect(page.cell(1).style.visibility).toBe('')
})

test('a failed move is shown, and the slots come back', async () => {
  const page = managedGrid()
  // move waits for the rejection to settle, ends the exchange, and then rethrows into run, which
  // shows the failure. Slot 2 is empty, so this also covers a drop on a free slot.
  page.host.archive.move.mockRejectedValue(new Error('locked'))
  page.pointer('pointerdown', 1)
  page.wait()
  page.pointer('pointermove', 2)
  page.pointer('pointerup', 2)
  vi.useRealTimers()
  await expect.poll(() => page.container.querySelector('[role="alert"]')).not.toBeNull()
  expect(page.cell(2).style.visibility).toBe('')
})

test.each([
  ['on an empty slot', 2, 0],
  ['that travels too far', 1, 11],
])('a press %s picks nothing up', (_, slot, travel) => {
  const page = managedGrid()
  page.pointer('pointerdown', slot)
  // Sent before the wait, so the 11 px are travelled while the press is not yet a hold.
  page.pointer('pointermove', slot, travel)
  page.wait()
  expect(page.marked('source')).toBeNull()
})

test.each([
  ['released on itself', 'pointerup', 1],
  ['cancelled over another', 'pointercancel', 3],
])('a held slot %s is neither moved nor activated', (_, end, slot) => {
  const page = managedGrid()
  page.pointer('pointerdown', 1)
  page.wait()
  page.pointer('pointermove', slot)
  page.pointer(end, slot)
  // Stands for the click a browser sends after a release. Were it taken as a press on the slot,
  // the grid would turn busy.
  page.click(page.button(1))
  expect(page.container.querySelector('[aria-busy], [data-visual-ui-save-moving-source]')).toBeNull()
})

test('only a held slot stops a finger from scrolling', () => {
  const page = managedGrid()
  page.pointer('pointerdown', 1)
  expect(page.isPrevented('touchmove')).toBe(false)
  page.wait()
  expect(page.isPrevented('touchmove')).toBe(true)
})

test('the keyboard returns to the slot after a save', async () => {
  // Left pending so that the grid stays busy and its disabled button loses the focus. Resolving it
  // later shows the focus coming back.
  const saving = createDeferred()
  const page = mountSaveGrid([], { services: { saveToSlot: () => saving.promise } })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  page.button(2).focus()
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => document.activeElement).not.toBe(page.button(2))
  saving.resolve()
  await expect.poll(() => document.activeElement).toBe(page.button(2))
})

test('Enter held on a slot saves once', async () => {
  const saveToSlot = vi.fn(async () => {})
  const page = mountSaveGrid([], { services: { saveToSlot } })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  page.button(2).focus()
  // Holds Enter down for 20 repeated keydowns before releasing it.
  await userEvent.keyboard('{Enter>20/}')
  expect(saveToSlot).toHaveBeenCalledOnce()
})

test('a hovered card tilts and scrolls its overflowing text, until the pointer leaves', async () => {
  // The line has 200 characters, and a textMaxLength of 0 keeps them all, so the text overflows
  // the card.
  const page = mountSaveGrid([saveIn(1, { currentDialogueText: 'word '.repeat(40) })], {
    props: { cardHoverRotation: 10, scrollOverflowOnHover: true, textOverflow: 'wrap', textMaxLength: 0 },
    children: [template('save-slot', [templateText('slot-text', '{{slot.text}}')])],
  })
  const text = page.cell(1, '[data-visual-ui-text-paint]')
  expect(text.getBoundingClientRect().top).toBeGreaterThanOrEqual(page.cell(1).getBoundingClientRect().top)
  // Near the corner both rotations differ from 0, which they would not at the centre.
  await userEvent.hover(page.cell(1), { position: { x: 10, y: 10 } })
  await expect.poll(() => getComputedStyle(page.cell(1)).transform).toMatch(/^matrix3d/)
  expect(text.getAnimations()).toHaveLength(1)

  await userEvent.unhover(page.cell(1))
  await expect.poll(() => getComputedStyle(page.cell(1)).transform).toBe('none')
  expect(text.getAnimations()).toEqual([])
})

test('where no pointer hovers, the button that deletes a save is in view', () => {
  const { opacity, visibility } = getComputedStyle(managedGrid().find('[aria-label="删除存档 #01"]'))
  // The expectation follows the machine's own pointer, so the test holds with and without hover.
  const isUnseen = matchMedia('(hover: hover)').matches
  expect([opacity, visibility]).toEqual(isUnseen ? ['0', 'hidden'] : ['1', 'visible'])
})
