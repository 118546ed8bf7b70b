/*
 * Checks in a browser that rows longer than their box answer an ordinary wheel, and that the tabs
 * of a gallery show long rows of names properly. The same 42 names feed the glossary, the gallery
 * and the choice list, each through its own props, variables or services.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'

/**
 * Enough entries to overflow the 400 pixel box by more than the 150 pixels that the wheel test
 * scrolls.
 */
const names = Array.from({ length: 42 }, (_, index) => `人物姓名 ${index}`)
const rect = { x: 0, y: 0, w: 400, h: 200 }
const GLOSSARY_TABS = '.vui-glossary-tabs'
const CHARACTER_TABS = '[data-visual-ui-cg-character-tabs]'

test.each([
  ['categories of a glossary', 'glossary', { sharedSource: 'ext:entries' }, GLOSSARY_TABS],
  ['characters of a gallery', 'cg-gallery', { characters: names }, CHARACTER_TABS],
  ['options of a choice', 'choice-list', { direction: 'horizontal' }, '[role="menu"]'],
])('an ordinary wheel moves a row of many %s', async (_, type, props, row) => {
  const { find } = mountTestPage([element('row', type, { rect, props })], {
    variables: { entries: names.map((name) => ({ id: name, title: name, category: name })) },
    services: {
      invocationProps: { choices: names.map((text, originalIndex) => ({ originalIndex, text, enabled: true })) },
    },
  })
  await userEvent.wheel(find(row), { delta: { y: 150 } })
  // Polled, because the scroll may land after the wheel call has resolved.
  await expect.poll(() => find(row).scrollLeft).toBe(150)
})

test('each of many characters shows its name whole, and one without end is cut', () => {
  const { find, container } = mountTestPage([
    element('cg', 'cg-gallery', { rect, props: { characters: [...names, '长'.repeat(80)] } }),
  ])
  const labels = [...container.querySelectorAll('[data-visual-ui-control-text="tabs-label"]')]
  // A label whose content is wider than its box is being cut.
  const cut = labels.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
  expect(cut.map(({ textContent }) => textContent)).toEqual(['长'.repeat(80)])
  const row = find(CHARACTER_TABS)
  // Far past the end: the browser limits it to the furthest scroll position, where the last tab
  // must lie inside the row.
  row.scrollLeft = 1e6
  const end = row.getBoundingClientRect().right
  expect(find('[role="tab"]:last-child').getBoundingClientRect().right).toBeLessThanOrEqual(end)
})
