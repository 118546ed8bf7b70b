/*
 * Plays one day of the built town game in a browser, quick-saves once the second day has begun,
 * and reloads the page to see the save bring the same map text back. An event is read in a polling
 * loop that takes first options and reads on until the map returns.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { readOn, SLOW, setUpPlayer, systemsOf, waitForGameView } from './player'
import { startOnMap, TOWN, townScreen } from './town-page'

const openPlayer = setUpPlayer(TOWN)

/** Reads an event, taking the first option of its choices, until the map is back. */
async function visitFirstEvent(page: Page): Promise<void> {
  await page
    .getByRole('button', { name: /今日事件/ })
    .first()
    .click()
  // The map has to be gone first. Otherwise the loop below could see the old one still standing
  // and end before the event had begun.
  await townScreen(page, 'map-hud').waitFor({ state: 'detached' })
  const options = page.locator('[data-game-ui-modal-id$="choice-dialog"] button')
  while (!(await townScreen(page, 'map-hud').isVisible())) {
    if (await options.first().isVisible()) await options.first().click()
    else await readOn(page)
    await page.waitForTimeout(100)
  }
}

test('the built page plays a day of the town game, which a quick save brings back after a restart', async () => {
  const { page, url, errors } = await openPlayer({ reducedMotion: 'reduce' })
  await startOnMap(page, url)
  await visitFirstEvent(page)
  await visitFirstEvent(page)
  await expect.poll(() => page.locator(':focus').innerText()).toBe('物品')
  await townScreen(page, 'map-hud').getByRole('button', { name: '回工作室' }).click()
  await townScreen(page, 'workshop').getByRole('button', { name: '打磨剧本' }).click()
  await townScreen(page, 'work-result').getByRole('button', { name: '继续' }).click()
  await townScreen(page, 'workshop').getByRole('button', { name: '结束今天' }).click()
  await expect.poll(() => townScreen(page, 'map-hud').innerText(), SLOW).toContain('2 / 8 天')
  // The whole text of the map screen is the reference, so whatever it shows besides the day
  // counter has to survive the restart too.
  const day = await townScreen(page, 'map-hud').innerText()

  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickSave())
  await page.goto(url)
  await waitForGameView(page)
  await (await systemsOf(page)).evaluate(({ archive }) => archive.quickLoad())
  await expect.poll(() => townScreen(page, 'map-hud').innerText(), SLOW).toBe(day)
  expect(errors).toEqual([])
})
