/*
 * Measures long lists and the save grid in a real browser: the time to open them, how much is
 * drawn again after one save, and how many cells are mounted while scrolling. Pages are mounted
 * through the testing rigs, and the clock stops at the frame where the page is ready. Ratios
 * between sizes or counts stand beside the plain times, because they depend less on the machine.
 */
import { sleep } from '@engine/base/signals'
import { mountHistoryList, mountSaveGrid, saveIn, template, templateText } from '@engine/testing/rigs/list-pages'
import { mountScrollingRecords } from '@engine/testing/rigs/record-pages'
import { expect, test, vi } from 'vitest'
import { elapsedMs, report, waitForFrameWhere } from './figures'

const ROUNDS = 3
const SCROLL_SETTLE_MS = 300

const isReady = (root: HTMLElement) => root.dataset.visualUiAssets === 'ready'

async function openHistoryMs(rowCount: number): Promise<number> {
  // The text is repeated one to three times in turn, so the rows differ in length. maxEntries
  // below equals the row count, and the check on rows() confirms that none was cut.
  const entries = Array.from({ length: rowCount }, (_, index) => ({
    name: '小满',
    text: '风翻过书页，一片花瓣落在字里行间。'.repeat(1 + (index % 3)),
    voiceUri: `voice-${index}`,
  }))
  // Declared outside the timed function, so that counting the rows and unmounting stay out of the
  // measured time.
  let page: ReturnType<typeof mountHistoryList> | undefined
  const ms = await elapsedMs(async () => {
    page = mountHistoryList(entries, { props: { maxEntries: rowCount } })
    const { root, area } = page
    await waitForFrameWhere('the history is open at its end', () => isReady(root) && area.scrollTop > 0)
  })
  expect(page?.rows()).toHaveLength(rowCount)
  page?.unmount()
  return ms
}

test('opening the history', async () => {
  // A warm-up whose result is dropped, so that first-use costs do not fall on the first round.
  await openHistoryMs(200)
  const rounds: { short: number; long: number }[] = []
  // The long list has ten times the rows of the short one, so a ratio near 10 means that the time
  // grows with the row count.
  while (rounds.length < ROUNDS) rounds.push({ short: await openHistoryMs(200), long: await openHistoryMs(2000) })
  report('screens: open a history of 200 rows', 'ms', ...rounds.map(({ short }) => short))
  report('screens: history of 2,000 rows over 200', 'x', ...rounds.map(({ short, long }) => long / short))
})

test('saving', async () => {
  // Each card has one text, which asks for its variables whenever it is drawn.
  const useResolvedText = vi.fn((text: string) => text)
  const saves = [1, 2, 3, 4].map((id) => saveIn(id))
  const children = [template('save-slot', [templateText('slot-text', '{{slot.text}}')])]
  const page = mountSaveGrid(saves, { children, services: { useResolvedText } })
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  // Forgets the calls of the first drawing, so that the count below holds only those caused by the
  // save.
  useResolvedText.mockClear()

  page.click(page.button(2))
  // Only save 2 is a new object. The other three keep their identity, which lets their cards be
  // recognised as unchanged.
  page.setSaves(saves.map((save) => (save.id === 2 ? saveIn(2, { currentDialogueText: 'new' }) : save)))
  await expect.poll(() => page.button(2).hasAttribute('aria-busy')).toBe(false)
  expect(page.cell(2).textContent).toBe('new')
  report('screens: cards drawn again after a save', 'cards', useResolvedText.mock.calls.length)
})

test.each(['data-list', 'glossary'] as const)('a %s of 2,000 records', async (widget) => {
  const rounds: number[] = []
  const shares: number[] = []
  while (rounds.length < ROUNDS) {
    let page: ReturnType<typeof mountScrollingRecords> | undefined
    rounds.push(
      await elapsedMs(async () => {
        page = mountScrollingRecords(widget, 2000)
        const { root } = page
        await waitForFrameWhere('the records are shown', () => isReady(root))
      }),
    )
    if (!page) throw new Error('The page was not mounted.')
    for (const place of [0, 0.5, 1]) {
      // Place 1 asks for more than the box can scroll, and the browser clamps it to the end. The
      // pause then lets the list mount the cells for the new place.
      page.box.scrollTop = place * page.box.scrollHeight
      await sleep(SCROLL_SETTLE_MS)
      const { mounted, inView } = page.count()
      // 30 cells mounted with 10 in view would give 3. The worst share over all places and rounds
      // is reported.
      shares.push(mounted / inView)
    }
    page.unmount()
  }
  report(`screens: open a ${widget} of 2,000 records`, 'ms', ...rounds)
  report(`screens: cells of the ${widget} drawn, over those in view`, 'x', Math.max(...shares))
})
