/*
 * Checks that a dialogue style chosen by the story brings its colours, its picture and its font
 * with it. The story built here puts on two styles in turn, and the test reads the computed style
 * of the speaker's name at the line that follows each.
 */
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { block, fragment, line, scene } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, readOnTo, SLOW, setUpPlayer, waitForLine } from './player'

const newPage = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

/**
 * The line names its style, which gives the test a text to wait for.
 */
const wear = (targetId: string) => [
  block('switchDialogueStyle', { source: 'preset', targetId }),
  line('dialogue', `In ${targetId}.`, { characterId: 'keeper' }),
]

test("a game wears the themes' dialogue boxes that it has copied, with their pictures and its own font", async () => {
  const { page, url, errors } = await newPage()
  const story = fragment('welcome', 'Welcome', scene('station', 'cut', 0), wear('travel'), wear('spring-book-letter'))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [story] })
  // The wait is set up before the page opens, or the response could pass unseen.
  const picture = page.waitForResponse(/travel-folio\.png/)
  await page.goto(url)

  const nameStyle = () =>
    page.locator('.dialogue-name-content').evaluate((name) => {
      const { color, fontFamily } = getComputedStyle(name)
      return { color, font: fontFamily.split(',')[0] }
    })
  await waitForLine(page, 'In travel.')
  expect((await picture).ok()).toBe(true)
  expect(await nameStyle()).toEqual({ color: 'rgb(53, 71, 68)', font: '"PingFang SC"' })

  await readOnTo(page, 'In spring-book-letter.')
  expect(await nameStyle()).toEqual({ color: 'rgb(166, 225, 216)', font: '"Long Cang"' })
  // The computed style names a font even if its file never arrived, so the loaded fonts are
  // checked as well.
  const loadedFonts = () =>
    page.evaluate(() => [...document.fonts].filter(({ status }) => status === 'loaded').map(({ family }) => family))
  await expect.poll(loadedFonts, SLOW).toContain('Long Cang')
  expect(errors).toEqual([])
})
