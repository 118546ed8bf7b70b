/*
 * Checks the behaviour of the mounted save grid through its DOM: paging, card texts, saving,
 * loading, deleting and redrawing. The tests find slots by their id attribute, act on them through
 * the page rig, and wait for aria-busy to disappear before they look at calls made to the host.
 * Expected slot counts rest on the rig's grid of four slots a page.
 */
import { mountSaveGrid, saveIn, template, templateText } from '@engine/testing/rigs/list-pages'
import { expect, test, vi } from 'vitest'

type Page = ReturnType<typeof mountSaveGrid>

const MANAGED = { allowManagement: true }
const LINE_ONLY = [template('save-slot', [templateText('slot-text', '{{slot.text}}')])]

const all = (page: Page, selector: string) => [...page.container.querySelectorAll<HTMLElement>(selector)]
const slotIds = (page: Page, filter = '') =>
  all(page, `[data-visual-ui-save-slot-id]${filter}`).map((cell) => Number(cell.dataset.visualUiSaveSlotId))
const errorText = (page: Page) => all(page, '[role="alert"]')[0]?.textContent
/**
 * Operations finish in promises, after the click has returned. Polling each millisecond keeps the
 * wait short.
 */
const idle = (page: Page) => expect.poll(() => all(page, '[aria-busy]').length, { interval: 1 }).toBe(0)

test.each([
  ['the template', []],
  ['the built-in', [template('save-pagination')]],
])('%s pager turns pages, and the last page keeps its shape', (_, children) => {
  // Five slots make two pages. The second holds slot 5 and three placeholders, which is why its
  // parent still has four children.
  const page = mountSaveGrid([], { props: { totalSlots: 5 }, children })
  expect(page.find('[aria-label="上一页"]')).toHaveProperty('disabled', true)
  page.click(page.find('[aria-label="下一页"]'))
  expect(slotIds(page)).toEqual([5])
  expect(page.cell(5).parentElement?.children).toHaveLength(4)
  expect(page.container.textContent).toContain('2 / 2')
  expect(page.find('[aria-label="下一页"]')).toHaveProperty('disabled', true)

  // A total of 1 is raised to a full page of four, and the page that no longer exists gives way to
  // the first.
  page.act(() => page.controller.patchElement('grid', { props: { totalSlots: 1 } }))
  expect(slotIds(page)).toEqual([1, 2, 3, 4])
})

test('page numbers go to their page, and scroll mode shows every slot', () => {
  const page = mountSaveGrid([], { props: { totalSlots: 10, paginationStyle: 'numbers' } })
  // The accessible name is the plain number, while the visible text is padded to 03. Ten slots
  // fall into pages of 4, 4 and 2, so the third shows 9 and 10.
  page.click(page.find('[aria-label="3"]'))
  expect([slotIds(page), page.find('[aria-current="page"]').textContent]).toEqual([[9, 10], '03'])
  expect(slotIds(mountSaveGrid([], { props: { totalSlots: 10, navigationMode: 'scroll' } }))).toHaveLength(10)
})

test('the newest save is marked, unless it is the quick save', () => {
  // Slot 3 is neither first nor last in the list, so the mark cannot come from the order of the
  // saves.
  const page = mountSaveGrid([saveIn(1), saveIn(3), saveIn(2)])
  expect(slotIds(page, '[data-visual-ui-save-latest]')).toEqual([3])
  // The quick save has the latest time here. The mark is then left out and does not pass to slot
  // 1.
  page.setSaves([saveIn(1), saveIn(-1, { modifiedTime: 9000 })])
  expect(slotIds(page, '[data-visual-ui-save-latest]')).toEqual([])
})

// With an ellipsis of its own, the limit counts UTF-16 units and leaves the ellipsis out. Three
// emoji are 6 units and are cut to 4, which is two emoji. In the next case a fourth unit would
// split an emoji, so just 3 are kept. An empty line falls back to the speaker.
test.each([
  [{}, 'a'.repeat(30), `${'a'.repeat(21)}...`],
  [{ textMaxLength: 0 }, 'a'.repeat(300), 'a'.repeat(300)],
  [{ textMaxLength: 4, textEllipsis: '…' }, '😀😀😀', '😀😀…'],
  [{ textMaxLength: 4, textEllipsis: '…' }, 'a😀😀', 'a😀…'],
  [{}, '', 'speaker'],
])('with %j the card sums the line up (%#)', (props, currentDialogueText, shown) => {
  const saves = [saveIn(1, { currentDialogueText, currentSpeaker: 'speaker' })]
  expect(mountSaveGrid(saves, { props, children: LINE_ONLY }).cell(1).textContent).toBe(shown)
})

test.each([
  ['dark', '-'],
  ['spring-book', '02-'],
])('a combined template draws both states of a slot in the %s look', (stylePreset, empty) => {
  // One template holds the parts of both states. A filled slot hides the empty mark, and an empty
  // one hides title and duration; whether it keeps its index depends on the look.
  const parts = [
    templateText('slot-index', '{{slot.index}}'),
    templateText('slot-title', '{{slot.title}}'),
    templateText('slot-duration', '{{slot.duration}}'),
    templateText('slot-empty', '-'),
  ]
  const saves = [saveIn(1, { playTimeSeconds: 61, userParams: { title: 'T' } })]
  const page = mountSaveGrid(saves, { children: [template('save-slot', parts)], document: { stylePreset } })
  expect([page.cell(1).textContent, page.cell(2).textContent]).toEqual(['01T00:01:01', empty])
})

test('a double click saves once, and the grid is usable afterwards', async () => {
  const saveToSlot = vi.fn(async () => {})
  const page = mountSaveGrid([], { props: { confirmOverwrite: false }, services: { saveToSlot } })
  // Both clicks fall into one act, before the buttons are drawn as disabled. The busy check in
  // SlotOperations.run has to drop the second.
  page.act(() => {
    page.button(2).click()
    page.button(3).click()
  })
  expect(page.button(1)).toHaveProperty('disabled', true)
  await idle(page)
  expect(saveToSlot.mock.calls).toEqual([[2, false]])
  expect(page.button(1)).toHaveProperty('disabled', false)
})

test('in load mode only an occupied slot answers', async () => {
  const page = mountSaveGrid([saveIn(1)], { props: { mode: 'load' }, answer: true })
  expect(page.button(2).getAttribute('aria-label')).toBe('存档槽位 2，空槽位，不可读取')
  // The empty slot is pressed first: had it started a load, slot 2 would appear among the calls.
  page.click(page.button(2))
  page.click(page.button(1))
  await idle(page)
  expect(page.host.archive.load.mock.calls).toEqual([[1]])
})

test.each(['save', 'load'] as const)(
  'a failed %s is shown even without management, until the next one',
  async (mode) => {
    const page = mountSaveGrid([saveIn(1)], { props: { mode }, answer: true })
    // Rejects once, so the second click succeeds. The message goes because run resets the failure
    // when new work starts.
    page.host.archive[mode].mockRejectedValueOnce(new Error('disk full'))
    page.click(page.button(1))
    await idle(page)
    expect(errorText(page)).toBe('存档操作失败，请重试')
    page.click(page.button(1))
    await idle(page)
    expect(errorText(page)).toBeUndefined()
  },
)

test.each([
  ['the template’s button, confirmed', [], true, [[1]]],
  ['the fallback button, confirmed', LINE_ONLY, true, [[1]]],
  ['declined', [], false, []],
])('deleting by %s', async (_, children, answer, deleted) => {
  const page = mountSaveGrid([saveIn(1)], { props: MANAGED, children, answer })
  page.click(page.find('[aria-label="删除存档 #01"]'))
  await idle(page)
  expect(page.host.invokeSlot.mock.calls[0]?.[1]).toMatchObject({ title: '删除存档 #01', tone: 'danger' })
  expect(page.host.archive.delete.mock.calls).toEqual(deleted)
  // The delete button sits on a card that saves when pressed, so its click must not reach the
  // card.
  expect(page.host.archive.save).not.toHaveBeenCalled()
})

// The editor draws the × for its looks, but without the labelled button that would delete.
test.each([
  ['without the prop', {}, {}, false],
  ['for a host that cannot move saves', MANAGED, { moveSlot: undefined }, false],
  ['in the editor', MANAGED, { mode: 'editor' as const }, true],
])('there is no management %s', (_, props, services, isDrawn) => {
  const page = mountSaveGrid([saveIn(1)], { props, services })
  expect(all(page, '[aria-label^="删除"]')).toEqual([])
  expect(page.cell(1).textContent?.includes('×')).toBe(isDrawn)
})

test('a save draws its own card again and no other', async () => {
  const useResolvedText = vi.fn((text: string) => text)
  const page = mountSaveGrid([saveIn(1), saveIn(2)], { children: LINE_ONLY, services: { useResolvedText } })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  // Forgets the first drawing, so that the calls counted below come from the save alone.
  useResolvedText.mockClear()
  page.click(page.button(3))
  // The list is new, yet the cards of slots 1 and 2 resolve no text again, neither for this nor
  // for the busy state in between.
  page.setSaves([saveIn(1), saveIn(2), saveIn(3)])
  await idle(page)
  expect(useResolvedText.mock.calls).toEqual([['line 3']])
})
