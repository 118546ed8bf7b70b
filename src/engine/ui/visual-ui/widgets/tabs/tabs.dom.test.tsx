/*
 * Checks the tab strip in a DOM, first as part of a whole page and then alone. The page tests
 * mount elements that belong to tabs and look at which ones are mounted and which tabs are
 * offered. The keyboard test mounts the widget with a fake state, so it sees the calls that the
 * widget makes without a page reacting to them.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { mount } from '@engine/testing/rigs/mount'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'
import { VisualUITabsStateContext } from '../../contexts'
import { VisualUITabs } from './tabs'

const tabs = ['甲', '乙', '丙', '丁']

test('a click on a tab shows its elements in place of the others', () => {
  const inTab = (index: number) => element(`in-${index}`, 'rect', { tab: { of: 'tabs', index } })
  const page = mountTestPage([element('tabs', 'tabs', { props: { tabs, activeIndex: 1 } }), inTab(0), inTab(1)])
  expect(page.mountedIds()).toEqual(['tabs', 'in-1'])
  page.click(page.find('[data-visual-ui-tabs-item]'))
  expect(page.mountedIds()).toEqual(['tabs', 'in-0'])
  expect(page.find('[data-visual-ui-tabs-active="true"]').textContent).toBe('甲')
})

test('only without full screen is a tab left out, if its switch was all that could be seen in it', () => {
  const inTab = (index: number, props: object, type = 'text') =>
    element(`${index}`, type, { tab: { of: 'tabs', index }, ...props })
  const visibleIf = { conditions: [{ source: 'game', target: 'unset', operator: 'truthy' }] }
  // Tab 1 holds this switch, a text with a condition and a bare rect, and is left out. Tab 0 has
  // the same switch but also a visible text, so it stays. Tabs 2 and 3 show nothing either, but
  // have no switch, so they stay too.
  const hiddenSwitch = { hidden: true, props: { bind: 'fullscreen' } }
  const elements = [
    element('tabs', 'tabs', { props: { tabs, activeIndex: 1 } }),
    inTab(0, hiddenSwitch, 'switch'),
    inTab(0, {}),
    inTab(1, hiddenSwitch, 'switch'),
    inTab(1, { visibleIf }),
    inTab(1, {}, 'rect'),
    inTab(2, { hidden: true }),
    inTab(3, { visibleIf }),
  ]
  const open = (canFullscreen: boolean) => mountTestPage(elements, { services: { canFullscreen: () => canFullscreen } })
  expect(open(true).find('[role="tablist"]').textContent).toBe('甲乙丙丁')
  const page = open(false)
  expect(page.find('[role="tablist"]').textContent).toBe('甲丙丁')
  // The `activeIndex` of 1 names the tab that was left out, so tab 0 is open instead.
  expect(page.mountedIds()).toEqual(['tabs', '0-dup'])
  page.find('[aria-selected="true"]').dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }))
  expect(document.activeElement?.textContent).toBe('丙')
})

test.each([
  ['ArrowRight', 'ltr', 1],
  ['ArrowLeft', 'ltr', 3],
  ['ArrowRight', 'rtl', 3],
  ['End', 'ltr', 3],
  [' ', 'ltr', 0],
])('"%s" in %s chooses and focuses tab %i', (key, dir, expected) => {
  const el = { id: 'tabs', type: 'tabs', rect: { x: 0, y: 0, w: 400, h: 40 }, props: { tabs } }
  // `get` answers 0 whatever was set, so each key starts from the first tab. ArrowLeft there wraps
  // round to tab 3.
  const state = { get: () => 0, set: vi.fn() }
  const { find } = mount(
    <div dir={dir}>
      <VisualUITabsStateContext value={state}>
        <VisualUITabs el={el} services={createFakeVisualUIServices().services} />
      </VisualUITabsStateContext>
    </div>,
  )
  find('[role="tablist"] > [tabindex="0"]').dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  expect(state.set.mock.calls).toEqual([['tabs', expected]])
  expect(document.activeElement?.textContent).toBe(tabs[expected])
})
