/*
 * Drives the select widget in a mounted test page and checks what the trigger shows, whether the
 * list is open, and what a pick writes. Keys go to the trigger throughout, even while the list is
 * open, so the widget has to handle them there. The outcome is read from the trigger's text, the
 * host's settings or a stubbed language binding.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'

function mountSelect(props: object, options?: Parameters<typeof mountTestPage>[1]) {
  const page = mountTestPage([element('select', 'select', { props })], options)
  const trigger = page.find('[role="combobox"]')
  const press = (key: string, repeat = false) =>
    page.act(() =>
      trigger.dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true })),
    )
  // The open mark has to sit on an ancestor of the list box; a list box without it counts as
  // closed.
  const isOpen = () => page.root.querySelector('[data-visual-ui-popup-open] [role="listbox"]') !== null
  return { ...page, trigger, press, isOpen }
}

test.each([
  [[], '丙', false],
  [['Home'], '丙', false],
  [['ArrowDown'], '丙', true],
  [['ArrowDown', 'ArrowDown', 'Enter'], '甲', false],
  [[' ', 'ArrowUp', ' '], '乙', false],
  [['Enter', 'Home', 'ArrowUp', 'Enter'], '丙', false],
  [['Enter', 'Home', 'Escape'], '丙', false],
])('after the keys %j it shows %s', (keys, label, open) => {
  // Index 7 lies past the three options and is cut to the last, so each row starts at 丙. The key
  // that opens the list does not move; from there ArrowDown wraps to 甲 and ArrowUp goes to 乙.
  const { trigger, press, isOpen } = mountSelect({ options: ['甲', '乙', '丙'], value: 7 })
  for (const key of keys) press(key)
  expect([trigger.textContent, isOpen()]).toEqual([label, open])
})

test('a key that is held down opens the list once, and picks nothing', () => {
  const { trigger, press, isOpen } = mountSelect({ options: ['甲', '乙'] })
  press('Enter')
  press('ArrowDown')
  // The repeat flag stands for a key still held. Counted as a new press, this Enter would pick 乙
  // and close the list.
  press('Enter', true)
  expect([trigger.textContent, isOpen()]).toEqual(['甲', true])
})

test('Escape closes the open list, and only the next one the page', () => {
  const { host, trigger, click, press } = mountSelect({ options: ['甲'] })
  click(trigger)
  press('Escape')
  expect(host.closeSelf).not.toHaveBeenCalled()
  press('Escape')
  expect(host.closeSelf).toHaveBeenCalledOnce()
})

test('a press elsewhere closes the list without a pick, and a row writes the bound setting', () => {
  // The bound setting brings its own options, so 甲 is ignored, and its unknown value shows as the
  // first of them.
  const page = mountSelect({ bind: 'skipMode', options: ['甲'] }, { settings: { skipMode: 'unknown' } })
  page.click(page.trigger)
  page.act(() => page.root.dispatchEvent(new Event('pointerdown', { bubbles: true })))
  expect([page.trigger.textContent, page.isOpen()]).toEqual(['仅已读', false])
  expect(page.frame('select').hasAttribute('data-visual-ui-popup-open')).toBe(false)

  page.click(page.trigger)
  page.click(page.find('[role="option"][aria-selected="false"]'))
  expect(page.host.readState().settings.skipMode).toBe('all')
})

test.each([
  [['ja'], []],
  [['ja', 'en'], [['en']]],
])('a select of the languages %j opens only with a choice', (codes, calls) => {
  const set = vi.fn()
  const binding = { options: codes.map((value) => ({ value, label: value })), value: 'ja', set }
  const { press } = mountSelect({ bind: 'voiceLanguage' }, { services: { useLanguageBinding: () => binding } })
  // Enter opens, End goes to the last row, and the second Enter picks it. With `ja` alone the list
  // stays shut, so nothing is set.
  for (const key of ['Enter', 'End', 'Enter']) press(key)
  expect(set.mock.calls).toEqual(calls)
})

test.each([
  ['the dark ground that it has by default', undefined, 'rgb(255, 255, 255)'],
  ['a ground of its own', '#fffaf2', 'rgb(13, 18, 23)'],
])('on a light page, the dark text of a select can be read on %s', (_, fill, expected) => {
  // The expected `rgb(13, 18, 23)` is `#0d1217` itself: the colour is kept on the light fill and
  // gives way to white without one.
  const style = { color: '#0d1217', fill }
  const page = mountTestPage([element('select', 'select', { style, props: { options: ['甲'], menuFill: fill } })], {
    document: { stylePreset: 'light' },
  })
  page.click(page.find('[role="combobox"]'))
  const colors = ['select-value', 'select-option'].map(
    (part) => getComputedStyle(page.find(`[data-visual-ui-control-text="${part}"]`)).color,
  )
  expect(colors).toEqual([expected, expected])
})
