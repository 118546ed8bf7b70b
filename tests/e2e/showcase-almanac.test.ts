/*
 * Goes through the almanac's tabs as a reader would, then opens the page again to see what was
 * kept. The counts of unread marks carry the test: they fall from 4 to 3 when an entry is opened,
 * and must still be 3 after the restart.
 */
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { almanac } from '../../scripts/sample/showcase/almanac.mjs'
import { changeFile, SLOW, setUpPlayer } from './player'

const openPlayer = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

/** Plays the showcase's almanac first, without its scene: drawing that in software would take most of the time. */
async function openAlmanac(page: Page, url: string, tab: string): Promise<void> {
  await page.goto(url)
  await page.getByText(tab, { exact: true }).click(SLOW)
}

test('items call their method, locked entries tell nothing, and a read mark and a theme last after a restart', async () => {
  const { page, url, errors } = await openPlayer({ viewport: { width: 640, height: 360 } })
  // Each fragment is cut to start at its first block that shows an extension's screen, so the
  // almanac opens without a line to click through.
  const fragments = almanac.chapter.fragments.map((fragment) => ({
    ...fragment,
    blocks: fragment.blocks.slice(fragment.blocks.findIndex(({ type }) => type === 'showExtensionUI')),
  }))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments })
  const entries = page.locator('[data-visual-ui-id="glossary"] [data-visual-ui-sound-target]')
  const unread = () => page.locator('[data-visual-ui-template-role="unread"]').count()

  await openAlmanac(page, url, '图文')
  await page.getByRole('button', { name: '收信人' }).click()
  await page.getByText('记下的：收信人 · 人物第 20 条').waitFor()

  await page.getByText('词条书', { exact: true }).click()
  await expect.poll(unread, SLOW).toBe(4)
  await entries.filter({ hasText: '站台的屋檐' }).click()
  await expect.poll(unread).toBe(3)
  await page.getByTitle('绯樱').click()
  await entries.filter({ hasText: '人物' }).click()
  // Locked entries show question marks in place of their names, and four of them are expected
  // under this heading.
  await expect.poll(() => entries.filter({ hasText: '???' }).count()).toBe(4)
  expect(await page.getByText('收信人').count()).toBe(1)

  await openAlmanac(page, url, '词条书')
  await expect.poll(unread, SLOW).toBe(3)
  // The theme was picked before the page was opened again, so its selection has to come from
  // storage.
  expect(await page.getByTitle('绯樱').getAttribute('data-selected')).toBe('true')
  expect(errors).toEqual([])
})
