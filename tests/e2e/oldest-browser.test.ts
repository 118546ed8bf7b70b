/*
 * Runs the player in the oldest Chromium named by the scripts, and skips the block where that
 * browser is not installed. The test saves at each of several visits, measures whether the
 * outlined text is really painted, answers a long choice and finally loads the first save. Lines
 * are read from the engine and not from the page's text.
 */
import { existsSync } from 'node:fs'
import type { Page } from 'playwright'
import { describe, expect, test } from 'vitest'
import { launchOptions, OLDEST_CHROMIUM } from '../../scripts/chromium.mjs'
import { changeFile, readOnTo, SLOW, setUpPlayer, systemInPage, systemsOf } from './player'
import { say } from './tell'
import { TOWN } from './town-page'

const VISITS = 5
const OPTIONS = Array.from({ length: 20 }, (_, index) => ({ text: `Lane ${index + 1}`, mode: 'vars' }))

/** The share of the letters' box that is as light as their fill. Their outline and the box are black. */
async function measureLetters(page: Page): Promise<number> {
  // The screenshot goes back into the page as a data URL, so that the browser's own canvas can
  // decode it and no image library is needed here.
  const picture = await page.locator('.dialogue-text-content').screenshot()
  return page.evaluate(
    async (source) => {
      const image = Object.assign(new Image(), { src: source })
      await image.decode()
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d')
      context?.drawImage(image, 0, 0)
      const samples = context?.getImageData(0, 0, image.width, image.height).data ?? []
      // Samples come as red, green, blue and alpha, so `index % 4 === 1` takes the green one of
      // each pixel. In a picture of 100 by 50 pixels, 400 light ones give 400 / 5000 = 0.08.
      // Without a context there are no samples and the share is 0.
      return samples.filter((sample, index) => index % 4 === 1 && sample > 200).length / (image.width * image.height)
    },
    `data:image/png;base64,${picture.toString('base64')}`,
  )
}

describe.skipIf(!existsSync(OLDEST_CHROMIUM.path))(`Chromium ${OLDEST_CHROMIUM.version}, had on Linux x64 only`, () => {
  // Called inside the block, so that starting and closing this browser belong to it; `undefined`
  // keeps the default player build.
  const openPlayer = setUpPlayer(TOWN, undefined, launchOptions({ executablePath: OLDEST_CHROMIUM.path }))

  test('shows outlined lines and the start of a long choice, and saves and loads at every visit', async () => {
    const { page, url, errors } = await openPlayer()
    // The page holds each outlined letter twice.
    const line = () => page.evaluate(`${systemInPage('DialogueSystem')}?.getCurrentLine()?.text`)
    const expectLine = (text: string) => expect.poll(line, SLOW).toBe(text)
    const blocks = [say('Which lane?'), { id: 'lane', type: 'branch', props: { choices: OPTIONS } }, say('Here.')]
    await changeFile(page, 'assets/chapters/opening.json', { fragments: [{ id: 'main', blocks }] })
    for (let visit = 1; visit <= VISITS; visit++) {
      await page.goto(url)
      await expectLine('Which lane?')
      const systems = await systemsOf(page)
      // The visit number is also the slot, so visits 1 to 5 fill five slots and none is
      // overwritten. Storage lasts over the reloads because the context stays the same.
      await systems.evaluate(({ archive }, slot) => archive.save(slot), visit)
    }
    await expect.poll(() => measureLetters(page), SLOW).toBeGreaterThan(0.05)

    await readOnTo(page, 'Lane 1')
    // 'Lane 1' is also the start of 'Lane 10' to 'Lane 19', so the name has to match exactly.
    await page.getByRole('menuitem', { name: 'Lane 1', exact: true }).click(SLOW)
    await expectLine('Here.')
    // Slot 1 comes from the first visit, so loading it also shows that the save outlived the later
    // ones.
    await page.evaluate(
      `${systemInPage('ArchiveSystem')}.restoreArchiveData(1).then((save) => qev.reloadFromArchive(save))`,
    )
    await expectLine('Which lane?')
    expect(errors).toEqual([])
  })
})
