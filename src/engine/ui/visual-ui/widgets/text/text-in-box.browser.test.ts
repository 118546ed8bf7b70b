/*
 * Checks in a real browser that long titles stay inside their boxes in widgets that show records.
 * Line clamping and font loading need real layout, so the tests compare measured boxes and
 * computed styles. Each test mounts a page on the same canvas, with its records passed in as a
 * variable that `SOURCES` points to.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, onTestFinished, test } from 'vitest'
import lateFont from '../../../../../../samples/showcase/assets/fonts/LongCang-Regular.woff2?url'
import { createVisualUIDataListTemplateContainer } from '../../templates/lists/data-list'

/**
 * Five characters repeated 16 times, so 80 in all.
 */
const LONG = '很长的标题'.repeat(16)
const SOURCES = { source: 'ext:records', sharedSource: 'ext:records', slotSource: 'ext:none' }
const canvas = { width: 1200, height: 600 }
const rect = { x: 0, y: 0, w: canvas.width, h: canvas.height }

function isTitleCut({ find }: Pick<ReturnType<typeof mountTestPage>, 'find'>): boolean {
  const title = find('[data-visual-ui-template-role="title"] .vui-fill > *')
  // A title that fits, or may grow, has no clamp, and its computed value is `none`.
  return getComputedStyle(title).webkitLineClamp !== 'none'
}

test.each([
  ['data-list', { layout: 'card' }, ['title', 'subtitle']],
  ['glossary', {}, ['title', 'subtitle']],
  ['glossary', {}, ['detail-title', 'detail-subtitle']],
  ['music-gallery', { layout: 'split' }, ['track-title', 'track-artist']],
])('in a %s with %o, the long texts %j do not lie over each other', (type, props, [title = '', subtitle = '']) => {
  // One record serves all the widgets in the table, so it carries the long text under both
  // `subtitle` and `artist`.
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
  // Without this, a title that was not drawn at all or had collapsed would pass the next check.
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
  // The extra pixel allows for rounding, as both heights are whole numbers.
  expect(title.scrollHeight).toBeLessThanOrEqual(title.clientHeight + 1)
})

test('a title whose font is slow to come is measured in that font', async () => {
  const font = document.head.appendChild(document.createElement('style'))
  onTestFinished(() => font.remove())
  font.textContent = `@font-face { font-family: Late; src: url("${lateFont}"); size-adjust: 10%; }`
  // The id marks the template as one added by a theme. Under an author's id the title would not be
  // cut in the first place.
  const template = { ...createVisualUIDataListTemplateContainer('row'), id: 'list-row' }
  // Sets the font on each part down the tree, so the title gets it however deep it lies.
  const inFont = (part: VisualUIElement): VisualUIElement => ({
    ...part,
    style: { ...part.style, fontFamily: 'Late' },
    children: part.children?.map(inFont),
  })
  const page = mountTestPage(
    [element('list', 'data-list', { rect, props: { ...SOURCES, layout: 'row' }, children: [inFont(template)] })],
    { document: { canvas }, variables: { records: [{ id: 'a', title: 'A long title. '.repeat(80) }] } },
  )
  expect(isTitleCut(page)).toBe(true)
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  expect(isTitleCut(page)).toBe(false)
})

test.each([
  ['made by the author wraps', 'mine', false],
  ['added by a theme is cut', 'list-row', true],
])('a long title in a template %s', (_, id, isCut) => {
  // The two cases differ only in this id, so it alone decides whether the title is cut.
  const template = { ...createVisualUIDataListTemplateContainer('row'), id }
  const page = mountTestPage(
    [element('list', 'data-list', { rect, props: { ...SOURCES, layout: 'row' }, children: [template] })],
    { document: { canvas }, variables: { records: [{ id: 'a', title: LONG.repeat(3) }] } },
  )
  expect(isTitleCut(page)).toBe(isCut)
})
