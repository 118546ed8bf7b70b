/*
 * Pins down how list and glossary templates are filled: which tokens are replaced, which parts are
 * hidden or dimmed, and which colours a state sets. Most cases build a default container,
 * materialize it with a small item or entry and look at the children by name or role. Several
 * freeze the stored template first, so a write to it would throw instead of passing unnoticed. The
 * last case covers glossaries that keep their item template in their own children.
 */
import { contrastRatio, parseCssColor } from '@engine/base/css-color'
import { deepFreeze } from '@engine/base/records'
import { childWithRole, templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import {
  createVisualUIDataListTemplateContainer,
  materializeVisualUIDataListPaginationTemplateElement,
  materializeVisualUIDataListTemplateElement,
} from './data-list'
import {
  createVisualUIGlossaryTemplateContainer,
  normalizeVisualUIGlossaryTemplateCanvas,
  visualUIGlossaryTemplateCanvas,
  visualUIGlossaryTemplateElements,
} from './glossary'
import {
  materializeVisualUIGlossaryCategoryTemplateElement,
  materializeVisualUIGlossaryPaginationTemplateElement,
  materializeVisualUIGlossaryTemplateElement,
} from './materialize-glossary'

/**
 * The field "title" competes with the item's own title, and the bigint in "huge" makes
 * JSON.stringify throw, which has to end as an empty text.
 */
const fields = { title: 'field', stats: { level: 3 }, tags: ['a', 1], huge: { count: 1n } }
const item = { title: 'Title', subtitle: '', image: '', index: 4, fields }
const entry = {
  ...item,
  category: '',
  body: 'Body',
  selected: false,
  unlocked: true,
  unread: false,
  accent: '#7fd4c8',
  textColor: 'white',
}

const shownNames = (container: VisualUIElement) =>
  container.children?.filter(({ hidden }) => !hidden).map(({ name }) => name)

// Each row gives a text, then its result in a data list and in a glossary. In the second row the
// space after the dot keeps the name from matching the glossary's own title token, so the trimmed
// path finds the field instead. The last row differs because pagination is a glossary namespace,
// and there a token without a value is emptied.
test.each([
  ['{{item.title}} {{item.index}}', 'Title 5', 'Title 5'],
  ['{{item. title }}', 'Title', 'field'],
  ['{{ item.title}} {{hero.name}}', '{{ item.title}} {{hero.name}}', '{{ item.title}} {{hero.name}}'],
  ['{{item.stats.level}} {{item.tags}}', '3 ["a",1]', '3 ["a",1]'],
  ['{{item.constructor}}{{item.__proto__.x}}{{item.toString}}{{item.stats..level}}{{item.huge}}', '', ''],
  ['{{pagination.current}}', '{{pagination.current}}', ''],
])('%s in a data list and in a glossary', (text, inList, inGlossary) => {
  const stored = deepFreeze(templateElement('text', { props: { text } }))
  expect(materializeVisualUIDataListTemplateElement(stored, item).props?.text).toBe(inList)
  expect(materializeVisualUIGlossaryTemplateElement(stored, entry).props?.text).toBe(inGlossary)
})

// The shared item has an empty subtitle and image, so three of the card's five parts remain; the
// title is emptied here to show that it stays.
test('a card hides an empty picture and subtitle, but not an empty title', () => {
  const card = deepFreeze(createVisualUIDataListTemplateContainer('card'))
  expect(shownNames(materializeVisualUIDataListTemplateElement(card, { ...item, title: '' }))).toEqual([
    '网格项背景',
    '文字栏背景',
    '网格项标题',
  ])
  expect(
    shownNames(materializeVisualUIDataListTemplateElement(card, { ...item, subtitle: 's', image: 'a.png' })),
  ).toHaveLength(5)
})

// The opacities are those of the previous button, the label and the next button. The next button
// is stored at 20, already below the dimmed 28, so it stays at 20 on each page.
test.each([
  [1, 1, [28, 100, 20]],
  [1, 3, [28, 100, 20]],
  [2, 3, [100, 100, 20]],
])(
  'page %i of %i dims the buttons that lead nowhere, and never brightens one',
  (currentPage, totalPages, opacities) => {
    for (const [pager, materialize] of [
      [createVisualUIDataListTemplateContainer('pagination'), materializeVisualUIDataListPaginationTemplateElement],
      [createVisualUIGlossaryTemplateContainer('pagination'), materializeVisualUIGlossaryPaginationTemplateElement],
    ] as const) {
      // This has to run before the stored opacity is changed below: it shows the default button
      // going from 100 down to 28 on the last page.
      const lastPage = materialize(pager, { currentPage: totalPages, totalPages })
      expect(childWithRole(lastPage, 'pagination-next').style?.opacity).toBe(28)
      childWithRole(pager, 'pagination-next').style = { opacity: 20 }
      const drawn = materialize(deepFreeze(pager), { currentPage, totalPages })
      expect(drawn.children?.map(({ style }) => style?.opacity)).toEqual(opacities)
      expect(childWithRole(drawn, 'pagination-label').props?.text).toBe(`${currentPage} / ${totalPages}`)
    }
  },
)

// The selected border is the accent at 0.4 opacity: 0.4 of 255 is 102, or 66 in hex, so #7fd4c8
// gives #7fd4c866 and the short #f80 is widened to #ff880066.
test.each([
  [{}, ['条目背景', '词条标题'], 'rgba(150, 180, 210, 0.08)'],
  [{ unlocked: false, unread: true }, ['条目背景', '词条标题', '未解锁标记', '未读标记'], 'rgba(150, 180, 210, 0.08)'],
  [{ selected: true, subtitle: 's' }, ['条目背景', '选中标记', '词条标题', '词条副标题'], '#7fd4c866'],
  [{ selected: true, accent: '#f80' }, ['条目背景', '选中标记', '词条标题'], '#ff880066'],
])('a glossary entry with %o', (state, names, borderColor) => {
  const drawn = materializeVisualUIGlossaryTemplateElement(
    deepFreeze(createVisualUIGlossaryTemplateContainer('item')),
    { ...entry, ...state },
  )
  expect(shownNames(drawn)).toEqual(names)
  expect(childWithRole(drawn, 'surface').style?.borderColor).toBe(borderColor)
})

// The entry has no subtitle, category or image, so just the title, its accent line and the body
// are left. The body keeps its place beside the portrait even though the portrait itself is
// hidden.
test('the detail pane leaves out what the entry lacks, and moves its text aside for a portrait', () => {
  const drawn = materializeVisualUIGlossaryTemplateElement(
    createVisualUIGlossaryTemplateContainer('detail', 'portrait'),
    entry,
  )
  expect(shownNames(drawn)).toEqual(['详情标题', '标题强调线', '详情正文'])
  expect(childWithRole(drawn, 'detail-body')).toMatchObject({
    rect: { x: 318, w: 414 },
    style: { color: 'white' },
    props: { text: 'Body' },
  })
})

// By the WCAG formula red has a contrast of about 4.7 with the dark ink and 3.7 with the light
// one, so the label turns dark although the text colour is white.
test('the selected category is filled with the accent', () => {
  const category = { label: '人物', index: 0, selected: true, accent: 'red', textColor: 'white' }
  const drawn = materializeVisualUIGlossaryCategoryTemplateElement(
    createVisualUIGlossaryTemplateContainer('category'),
    category,
  )
  expect(drawn.children).toMatchObject([
    { style: { fill: 'red' } },
    { style: { color: '#0c1218' }, props: { text: '人物' } },
  ])
})

// Idle texts are measured against the panel, and the chosen category's label against the accent
// that fills its tab. On the light page's accent the light ink reaches about 4.4 and the dark one
// just under 4, so the wrong choice of ink would fail here.
test.each([
  ['a dark page', '#e8edf2', '#0a121c', '#7fd4c8'],
  ['a light page', '#0d1217', '#e3ebf5', '#2b8074'],
])('idle titles, idle categories and the chosen category can be read on %s', (_, textColor, panel, accent) => {
  const state = { accent, textColor, selected: false }
  const item = createVisualUIGlossaryTemplateContainer('item')
  const tab = createVisualUIGlossaryTemplateContainer('category')
  const tabLabel = (selected: boolean) =>
    materializeVisualUIGlossaryCategoryTemplateElement(tab, { label: 'a', index: 0, ...state, selected })
  for (const [drawn, role, ground] of [
    [materializeVisualUIGlossaryTemplateElement(item, { ...entry, ...state }), 'title', panel],
    [tabLabel(false), 'category-label', panel],
    [tabLabel(true), 'category-label', accent],
  ] as const) {
    // A colour that can't be parsed leaves no number to compare, so it fails the test as well.
    const [text, behind] = [String(childWithRole(drawn, role).style?.color), ground].map(parseCssColor)
    expect(text && behind && contrastRatio(text, behind)).toBeGreaterThan(4)
  }
})

// The detail container is a child too, but its kind marker keeps it out of the item template.
test('an older glossary’s own children are its item template', () => {
  const flat = templateElement('text')
  const detail = createVisualUIGlossaryTemplateContainer('detail')
  const glossary = templateElement('glossary', {
    props: { itemTemplateCanvas: { width: 100, height: '40' } },
    children: [detail, flat],
  })
  expect(visualUIGlossaryTemplateElements(glossary, 'item')).toEqual([flat])
  // Width 100 is under the minimum of 120 and gives way to the default 520, while the height is
  // accepted as a numeric string.
  expect(visualUIGlossaryTemplateCanvas(glossary, 'item')).toEqual({ width: 520, height: 40 })
  // The container's own array is handed out, not a copy.
  expect(visualUIGlossaryTemplateElements(glossary, 'detail')).toBe(detail.children)
  expect(visualUIGlossaryTemplateCanvas(glossary, 'detail')).toEqual({ width: 760, height: 520 })
  expect(normalizeVisualUIGlossaryTemplateCanvas({ width: 8.5, height: 31 }, 'scrollbar')).toEqual({
    width: 9,
    height: 360,
  })
})
