import { mountSaveGrid, saveIn, template, templateText } from '@engine/testing/rigs/list-pages'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'

const SHARED = 'qev.internal.default-shell.unlockedShared'
const PRESENTATION = {
  'scene-vivid': 'scene-focus',
  'axis-original': 'axis-grid',
  travel: 'curated',
  weave: 'curated',
} as const
type ThemeId = keyof typeof PRESENTATION

const layoutProps = (themeId: ThemeId) => ({ shellThemeId: themeId, shellPresentation: PRESENTATION[themeId] })
const entry = (id: string) => ({ entryId: id, title: `Picture ${id}`, coverImage: `${id}.png` })

/** Waits for the layout, which is fetched. */
async function openSaves(
  themeId: ThemeId,
  props: VisualUIProps = {},
  options: Parameters<typeof mountSaveGrid>[1] = {},
) {
  const page = mountSaveGrid([saveIn(1), saveIn(3)], { ...options, props: { ...layoutProps(themeId), ...props } })
  await expect.poll(() => page.container.querySelector('.vui-save-grid')).not.toBeNull()
  const slot = (id: number) => page.find(`[aria-label="选择存档槽位 ${id}"]`)
  const action = () => page.find('[aria-label^="存档槽位"]')
  return { ...page, slot, action }
}

async function openGallery(themeId: ThemeId, ids: readonly string[], props: VisualUIProps = {}) {
  const page = mountTestPage([element('cg', 'cg-gallery', { props: { ...layoutProps(themeId), ...props } })], {
    variables: { [SHARED]: ids.map(entry) },
  })
  await expect.poll(() => page.container.querySelector('[data-visual-ui-shell-layout]')).not.toBeNull()
  const pressed = () => page.container.querySelector('[aria-pressed="true"]')?.getAttribute('aria-label')
  const opened = () => page.container.querySelector('[data-visual-ui-cg-detail-overlay]')?.getAttribute('aria-label')
  return { ...page, pressed, opened }
}

test.each(['scene-vivid', 'axis-original', 'travel', 'weave'] as const)(
  'in %s a click only selects a slot, and the action saves to it',
  async (themeId) => {
    const page = await openSaves(themeId, { confirmOverwrite: false })
    page.click(page.slot(2))
    expect(page.slot(2).ariaPressed).toBe('true')
    expect(page.host.archive.save).not.toHaveBeenCalled()
    expect(page.action().ariaLabel).toBe('存档槽位 2，空槽位，保存')

    page.click(page.action())
    await expect.poll(() => page.host.archive.save.mock.calls.length).toBe(1)
    expect(page.host.archive.save.mock.calls[0]?.[0]).toBe(2)
  },
)

test('an empty slot cannot be loaded, and a running save disables everything', async () => {
  const loading = await openSaves('travel', { mode: 'load', totalSlots: 3 })
  expect(loading.action()).toHaveProperty('disabled', false)
  expect(loading.find('.curated-pager').textContent).toBe('‹1 / 1›')
  loading.click(loading.slot(2))
  expect(loading.action()).toHaveProperty('disabled', true)

  const saving = await openSaves(
    'scene-vivid',
    { totalSlots: 9 },
    { services: { saveToSlot: () => new Promise(() => {}) } },
  )
  saving.click(saving.action())
  expect(saving.container.querySelector('button:not(:disabled, [aria-disabled="true"])')).toBeNull()
})

test.each([
  ['scene-vivid', 'scroll', 10, 0],
  ['axis-original', 'scroll', 10, 0],
  ['weave', 'scroll', 10, 0],
  ['axis-original', 'pagination', 4, 1],
] as const)('%s in the mode "%s" shows %i slots', async (themeId, navigationMode, slots, pagers) => {
  const { container } = await openSaves(themeId, { totalSlots: 10, navigationMode })
  expect(container.querySelectorAll('[aria-label^="选择存档槽位"]')).toHaveLength(slots)
  expect(container.querySelectorAll('[aria-label="下一页"]')).toHaveLength(pagers)
})

test('a template that the author changed is drawn, in the colours of the theme', async () => {
  const children = [template('save-slot', [templateText('slot-text', '{{slot.text}}!')])]
  const page = await openSaves('weave', {}, { children })
  const grid = page.find('[data-visual-ui-shell-template-fallback="save-slot"]')
  expect(grid.style.getPropertyValue('--vui-save-focus')).toBe('#a56f44')
  expect(page.cell(1).textContent).toContain('line 1!')
})

test.each(['travel', 'scene-vivid'] as const)(
  'the chosen picture of %s stays when the list is built anew',
  async (themeId) => {
    const page = await openGallery(themeId, ['a', 'b', 'c'])
    page.click(page.find('[aria-label="Picture b"]'))
    page.setVariable(SHARED, ['c', 'a', 'b'].map(entry))
    expect(page.pressed()).toBe('Picture b')
    page.click(page.find('[aria-label="全屏查看 Picture b"]'))
    expect(page.opened()).toBe('Picture b')
  },
)

test('weave opens a picture at once, and none that is still locked', async () => {
  const page = await openGallery('weave', ['a', 'b'], { totalItems: 3 })
  page.click(page.find('[aria-label="???"]'))
  expect(page.opened()).toBeUndefined()
  page.click(page.find('[aria-label="Picture b"]'))
  expect(page.opened()).toBe('Picture b')
})

test('the wings of the axis gallery go round, past locked pictures', async () => {
  const page = await openGallery('axis-original', ['a', 'b', 'c'], { totalItems: 5 })
  const labels = () => [...page.container.querySelectorAll('.shell-gallery-wing')].map(({ ariaLabel }) => ariaLabel)
  expect(labels()).toEqual(['上一幅 Picture c', '下一幅 Picture b'])
  page.click(page.find('[aria-label^="上一幅"]'))
  expect(labels()).toEqual(['上一幅 Picture b', '下一幅 Picture a'])
  expect(page.container.textContent).toContain('03 / 05')
  expect((await openGallery('axis-original', ['a'])).container.querySelector('.shell-gallery-wing')).toBeNull()
})

test('the counter goes on over the pages, and another page selects its first picture', async () => {
  const page = await openGallery('scene-vivid', ['a', 'b', 'c'], { cols: 1, rows: 1 })
  page.click(page.find('[aria-label="下一页"]'))
  expect([page.pressed(), page.find('.shell-kicker').textContent]).toEqual(['Picture b', '02 / 03'])
})

test.each(['scene-vivid', 'travel'] as const)(
  'the pager of %s can keep the focus on the last page',
  async (themeId) => {
    const page = await openGallery(themeId, ['a', 'b'], { cols: 1, rows: 1 })
    const next = page.find('[aria-label="下一页"]')
    page.click(next)
    page.click(next)
    expect(page.container.textContent).toContain('2 / 2')
    expect(next).toHaveProperty('disabled', false)
    expect(next.getAttribute('aria-disabled')).toBe('true')
  },
)

test.each(['axis-original', 'travel'] as const)('an empty gallery has the look of %s', async (themeId) => {
  const { find } = await openGallery(themeId, [])
  expect(find('[data-visual-ui-shell-layout="empty"]').textContent).toContain('尚未回收任何影像档案')
})
