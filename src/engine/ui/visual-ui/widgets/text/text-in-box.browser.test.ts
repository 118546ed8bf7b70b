import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { createVisualUIDataListTemplateContainer } from '../../templates/lists/data-list'

const LONG = '很长的标题'.repeat(16)
const SOURCES = { source: 'ext:records', sharedSource: 'ext:records', slotSource: 'ext:none' }
const canvas = { width: 1200, height: 600 }
const rect = { x: 0, y: 0, w: canvas.width, h: canvas.height }

test.each([
  ['data-list', { layout: 'card' }, ['title', 'subtitle']],
  ['glossary', {}, ['title', 'subtitle']],
  ['glossary', {}, ['detail-title', 'detail-subtitle']],
  ['music-gallery', { layout: 'split' }, ['track-title', 'track-artist']],
])('in a %s with %o, the long texts %j do not lie over each other', (type, props, [title = '', subtitle = '']) => {
  const record = { id: 'a', entryId: 'a', title: LONG, subtitle: LONG, artist: LONG }
  const page = mountTestPage(
    [element('list', type, { rect, props: { ...SOURCES, subtitleField: 'subtitle', ...props } })],
    {
      document: { canvas },
      variables: { records: [record] },
    },
  )
  const boxOf = (role: string) =>
    page.find(`[data-visual-ui-template-role="${role}"] [data-visual-ui-text-paint]`).getBoundingClientRect()
  expect(boxOf(title).height).toBeGreaterThan(10)
  expect(boxOf(title).bottom).toBeLessThanOrEqual(boxOf(subtitle).top)
})

test('where the player reads an entry, its long title is small but whole', () => {
  const records = [{ id: 'a', title: '很长的标题'.repeat(12) }]
  const props = { ...SOURCES, listRatio: 30 }
  const { find } = mountTestPage([element('list', 'glossary', { rect, props })], {
    document: { canvas },
    variables: { records },
  })
  const title = find('[data-visual-ui-template-role="detail-title"] [data-visual-ui-text-paint]')
  expect(title.scrollHeight).toBeLessThanOrEqual(title.clientHeight + 1)
})

test.each([
  ['made by the author wraps', 'mine', false],
  ['added by a theme is cut', 'list-row', true],
])('a long title in a template %s', (_, id, isCut) => {
  const template = { ...createVisualUIDataListTemplateContainer('row'), id }
  const { find } = mountTestPage(
    [element('list', 'data-list', { rect, props: { ...SOURCES, layout: 'row' }, children: [template] })],
    { document: { canvas }, variables: { records: [{ id: 'a', title: LONG.repeat(3) }] } },
  )
  const title = find('[data-visual-ui-template-role="title"] .vui-fill').firstElementChild
  expect(title && getComputedStyle(title).webkitLineClamp !== 'none').toBe(isCut)
})
