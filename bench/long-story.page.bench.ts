/*
 * Measures loading a quick save in the complete player, in a real page. A long story replaces a
 * chapter file, the player seeks to its end and saves there, and then each sample opens the page
 * again and loads that save.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { changeFile, setUpPlayer, systemInPage, systemsOf, waitForLine } from '../tests/e2e/player'
import { report } from './figures'
import { FIRST_LINE, generateStory, LAST_LINE } from './long-story'

const LOADS = 5
/** The save also waits for its picture, which is slow to draw in software. */
const PATIENCE = { timeout: 60_000 }

const openPlayer = setUpPlayer()

async function startStory(page: Page, url: string) {
  await page.goto(url)
  await waitForLine(page, FIRST_LINE)
  return systemsOf(page)
}

test('loading a save at the end of a long story, in the player with its shell and add-ons', async () => {
  const { page, url } = await openPlayer()
  const fragment = { id: 'story', name: 'Story', blocks: generateStory(20_000).blocks }
  await changeFile(page, 'assets/chapters/arrival.json', { fragments: [fragment] })
  const first = await startStory(page, url)
  // The node count is worked out in the page, where the compiled list lives; its last index is the
  // target.
  await page.evaluate(`qev.seekTo(${systemInPage('ScriptingSystem')}.getNodes().length - 1)`)
  await waitForLine(page, LAST_LINE)
  // No save is taken before the seek has brought everything on stage.
  await expect
    .poll(() => first.evaluate(({ archive }) => archive.quickSave().then(Boolean, () => false)), PATIENCE)
    .toBe(true)

  const samples: number[] = []
  while (samples.length < LOADS) {
    // Navigating discards the page's objects, so the handle to the systems has to be fetched anew
    // for each load.
    const systems = await startStory(page, url)
    samples.push(
      await systems.evaluate(async ({ archive }) => {
        // Both clock readings happen inside the page, which keeps the round trip between test and
        // browser out of the sample.
        const startMs = performance.now()
        if (!(await archive.quickLoad())) throw new Error('The save was not loaded.')
        return performance.now() - startMs
      }),
    )
    // Checks that the load really led to the end; it comes after the timing and adds nothing to
    // it.
    await waitForLine(page, LAST_LINE)
  }
  report('story: load a save at the end in the player, 20,000 operations', 'ms', ...samples)
})
