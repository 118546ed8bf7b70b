/*
 * Runs in a real browser, because it depends on layout, scrolling and intersection events. Lists
 * of 500 records are scrolled to several places to check that cells in view get their content
 * while distant ones stay empty.
 */
import { mountScrollingRecords } from '@engine/testing/rigs/record-pages'
import { element } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

const CARD_KIND = { props: { __dataListTemplateKind: 'card' } }
const ENTRY_KIND = { props: { __glossaryTemplateKind: 'item' } }
/**
 * Custom CSS on a template element lets the test notice whether style sheets pile up as cells
 * mount.
 */
const styled = element('styled', 'text', { props: { text: 'x' }, style: { customCss: 'color: red;' } })

test.each([
  ['data-list', 'default', undefined],
  ['data-list', 'styled', [element('card', 'group', { ...CARD_KIND, children: [styled] })]],
  ['data-list', 'built-in', [element('card', 'group', { ...CARD_KIND, children: [] })]],
  ['glossary', 'default', undefined],
  ['glossary', 'styled', [element('item', 'group', { ...ENTRY_KIND, children: [styled] })]],
  ['glossary', 'built-in', [element('item', 'group', { ...ENTRY_KIND, children: [] })]],
] as const)('a %s in its %s look draws what is in view or near it', async (widget, _, children) => {
  const page = mountScrollingRecords(widget, 500, { children: children && [...children] })
  const height = page.box.scrollHeight
  const sheets = document.querySelectorAll('style').length
  // Jumps from the top to the middle, back near the top and then to the end, so cells are both
  // filled and emptied again.
  for (const share of [0, 0.5, 0.01, 1]) {
    page.box.scrollTop = share * height
    await expect
      .poll(() => {
        const { mounted, inView, emptyInView } = page.count()
        // Half a viewport of margin on either side makes about twice what shows. The limit of
        // three leaves room for rows that are partly inside.
        return emptyInView === 0 && inView > 1 && mounted <= 3 * inView
      })
      .toBe(true)
  }
  // Empty cells must keep their size, or the scrollbar would jump while content comes and goes.
  expect(page.box.scrollHeight).toBe(height)
  expect(document.querySelectorAll('style')).toHaveLength(sheets)
})

test('a cell keeps the focus when it is scrolled out of view', async () => {
  const itemClickAction = { type: 'ui.close' }
  const page = mountScrollingRecords('data-list', 500, { props: { itemClickAction } })
  const [first] = page.cells
  if (!(first instanceof HTMLElement)) throw new Error('No cell')
  first.focus()
  page.box.scrollTop = 5000
  // Only the content is removed. The cell element stays in the document and so can keep the focus.
  await expect.poll(() => first.hasChildNodes()).toBe(false)
  expect(document.activeElement).toBe(first)
})
