/*
 * Plays the gallery chapter of the showcase sample in a browser and checks which entries the
 * gallery counts as unlocked. The chapter takes the place of the welcome chapter before the page
 * loads, and clicks in a corner carry the story on until the gallery's counter is in the page. A
 * quick save made early gives the test a place to go back to, where the count must fall again.
 */
import { fileURLToPath } from 'node:url'
import { QEVEngineAdapters } from '@engine/types/engine'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import chapter from '../../samples/showcase/assets/chapters/gallery.json'
import { changeFile, SLOW, setUpPlayer, systemsOf } from './player'

const openPlayer = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

const galleryOf = (page: Page) => page.locator('[data-visual-ui-id="pictures"]')
const counterOf = (page: Page) => page.locator('[data-visual-ui-id="footer-right"]')

/** Plays the chapter first, without its stage, which would take most of the time to draw in software. */
async function playChapterWithoutStage(page: Page): Promise<void> {
  const fragments = chapter.fragments.map((fragment) => ({
    ...fragment,
    blocks: fragment.blocks.filter(({ type }) => type !== 'scene'),
  }))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments })
}

async function readOnToGallery(page: Page): Promise<void> {
  // The click comes before the look, and polling ends at the first look that finds the counter, so
  // no further click lands on the open gallery.
  const clickAndLook = async () => {
    await page.mouse.click(5, 5)
    return counterOf(page).count()
  }
  await expect.poll(clickAndLook, { ...SLOW, interval: 250 }).toBe(1)
}

test('a chapter unlocks its entries for the save alone, and the gallery outlives what is missing', async () => {
  const { page, url, errors } = await openPlayer()
  await playChapterWithoutStage(page)
  await page.goto(url)

  await expect.poll(() => page.mouse.click(5, 5).then(() => page.getByText('现在按 F5 存档').count()), SLOW).toBe(1)
  // Drawing the page into a thumbnail takes seconds.
  await page.evaluate(`qev.setAdapter('${QEVEngineAdapters.Screenshot}', { captureGameView: async () => 'data:,' })`)
  // Saved before the first visit to the gallery: that visit counts 9, the second 10, and a visit
  // after loading must count 9 again.
  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickSave())

  await readOnToGallery(page)
  await expect.poll(() => counterOf(page).textContent()).toBe('已解锁  9 / 12')
  expect(await galleryOf(page).getByText('???').count()).toBe(1)
  await galleryOf(page).getByText('›').click()
  await galleryOf(page).getByText('弄丢的照片').click()
  await page.getByRole('dialog').getByRole('img', { name: '弄丢的照片' }).waitFor()
  await page.keyboard.press('Escape')
  await galleryOf(page).getByText('海底').click()
  await page.getByText('场景加载失败').waitFor(SLOW)
  await page.keyboard.press('Escape')
  await page.getByText('片段', { exact: true }).click()
  await page.getByText('撕掉的一页').click()
  await page.getByRole('alert').getByText('gallery-torn').waitFor()

  await page.keyboard.press('Escape')
  await readOnToGallery(page)
  await expect.poll(() => counterOf(page).textContent()).toBe('已解锁  10 / 12')
  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickLoad())
  // Without this wait, the next look could still find the counter of the visit before the load and
  // stop there.
  await counterOf(page).waitFor({ state: 'detached' })
  await readOnToGallery(page)
  await expect.poll(() => counterOf(page).textContent()).toBe('已解锁  9 / 12')
  expect(errors).toEqual([])
})
