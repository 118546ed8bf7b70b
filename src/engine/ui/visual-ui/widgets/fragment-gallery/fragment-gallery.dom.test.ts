/*
 * Tests the gallery as a mounted page, from the unlocked fragments in a page variable to the cards
 * a player can press. `openGallery` mounts one gallery and hands back ways to read and press its
 * cards. The cases cover locked cells, replaying and its failures, the editor preview, the pager,
 * and the texts on the cards.
 */
import type { UnknownRecord } from '@engine/base/records'
import { muteConsole } from '@engine/testing/probes/console'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { expect, test, vi } from 'vitest'

const SHARED = 'qev.internal.default-shell.unlockedFragmentsShared'
/**
 * A `fragment-item` child that has no children of its own switches the cards to the built-in look.
 * With no such child they are drawn from the template, and the two differ in their busy text.
 */
const BUILT_IN = [element('own', 'group', { props: { __smartTemplateKind: 'fragment-item' }, children: [] })]

const fragment = (fragmentId: string, fields = {}) => ({
  entryId: `one:${fragmentId}`,
  fragmentId,
  chapterId: 'one',
  title: `Part ${fragmentId}`,
  ...fields,
})

interface Options {
  props?: UnknownRecord
  children?: UnknownRecord[]
  services?: Partial<VisualUIRuntimeServices>
}

function openGallery(fragments: readonly UnknownRecord[], { props, children, services }: Options = {}) {
  const page = mountTestPage([element('fragments', 'fragment-gallery', { props, children })], {
    variables: { [SHARED]: fragments },
    services,
  })
  // A function, so that each call reads the cards as they are after the latest render.
  const cards = () => [...page.container.querySelectorAll<HTMLButtonElement>('[data-visual-ui-fragment-card]')]
  const press = (index: number) => page.click(cards()[index] ?? expect.fail('No such card.'))
  return { ...page, cards, press }
}

test('unlocked fragments come first, then locked cells', () => {
  // Two fragments and `totalItems` 3 leave 3 − 2 = 1 locked cell, numbered 03. The empty title of
  // `b` gives way to the text for an unnamed record.
  const { cards } = openGallery([fragment('a'), fragment('b', { title: '' })], { props: { totalItems: 3 } })
  expect(cards().map((card) => [card.ariaLabel ?? card.getAttribute('aria-label'), card.disabled])).toEqual([
    ['01 Part a，点击播放', false],
    ['02 未命名记录，点击播放', false],
    ['03 未解锁', true],
  ])
  expect(openGallery([]).container.textContent).toContain('尚未解密任何剧情记录')
})

test.each([
  ['the template', [], '重播中'],
  ['the built-in look', BUILT_IN, '…'],
])('%s replays one fragment at a time, and shows why one did not begin', async (_, children, busyText) => {
  muteConsole('error')
  let fail = (_error: unknown) => {}
  // The promise stays pending until the test calls `fail`, which holds the gallery in its busy
  // state for the checks below.
  const replayFragment = vi.fn(() => new Promise<void>((_, reject) => (fail = reject)))
  const fragments = [fragment('a'), fragment('b', { chapterId: undefined })]
  const { cards, press, container } = openGallery(fragments, { children, services: { replayFragment } })
  press(0)
  // Pressed while the first replay is pending, so it must not reach the service.
  press(1)
  expect(replayFragment.mock.calls).toEqual([['a', 'one']])
  expect(cards().map((card) => [card.disabled, card.textContent?.includes(busyText)])).toEqual([
    [true, true],
    [true, false],
  ])
  fail(new Error('已有片段鉴赏正在回放，请稍候'))
  await expect.poll(() => container.querySelector('[role="alert"]')?.textContent).toBe('已有片段鉴赏正在回放，请稍候')
  // A new replay clears the old error at once, before its own outcome is known. The missing
  // chapter arrives as `undefined`, not as an empty string.
  press(1)
  expect([replayFragment.mock.lastCall, container.querySelector('[role="alert"]')]).toEqual([['b', undefined], null])
  // A rejection that is not an `Error` carries no message to show, so the general text appears
  // instead.
  fail('no error at all')
  await expect.poll(() => container.querySelector('[role="alert"]')?.textContent).toContain('请稍后重试')
})

test('the editor previews an amount of unlocked fragments, and replays none', () => {
  const replayFragment = vi.fn()
  // Of three fragments the preview keeps two, and the total of 3 adds one locked cell. The
  // featured index counts from 0, so 1 marks the second card.
  const { cards, press } = openGallery([fragment('a'), fragment('b'), fragment('c')], {
    props: { totalItems: 3, previewUnlockedCount: 2, previewFeaturedIndex: 1 },
    services: { mode: 'editor', replayFragment },
  })
  // The card is enabled, but replaying needs the mode "runtime", so the press does nothing.
  press(0)
  expect(replayFragment).not.toHaveBeenCalled()
  expect(cards().map((card) => [card.disabled, card.dataset.visualUiFragmentFeatured])).toEqual([
    [false, undefined],
    [false, 'true'],
    [true, undefined],
  ])
})

test.each([
  [{}, false, ''],
  [{ paperArchiveLayout: true }, true, 'calc(100% + 36px)'],
])('with %j a single page shows its pager: %s', (props, isShown, top) => {
  // One fragment makes one page. The pager stays empty for it unless it hangs below the element,
  // as in the archive layout, 36 px down.
  const pager = openGallery([fragment('a')], { props }).find('[data-visual-ui-fragment-pager]')
  expect([pager.childElementCount > 0, pager.style.top]).toEqual([isShown, top])
})

test('a fragment without a cover shows the placeholder, not the hint to authors', () => {
  const { container } = openGallery([fragment('a')])
  expect(container.textContent).not.toContain('未选择图片')
})

test('descriptions can be left out in both looks', () => {
  const texts = [[], BUILT_IN].map(
    (children) => openGallery([fragment('a')], { children, props: { showDescription: false } }).container.textContent,
  )
  expect(texts.join()).not.toContain('点击重新播放这段记录')
})
