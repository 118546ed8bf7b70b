/*
 * Checks that the interface changes its language while the words and the text direction of the
 * game stay as they are. A second page in the same browser context writes the locale to the shared
 * localStorage, and the player page has to pick it up while it runs. The story puts one word on
 * the stage and in a notebook, and that word is also a translated label, so the two uses can be
 * compared after every change.
 */
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { block, fragment, line, scene } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, readOnTo, SLOW, setUpPlayer, waitForLine } from './player'

const openPlayer = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

const LOCALE_KEY = 'studio-ui-locale'
/** The first words of the game are also a label of the interface. */
const GAME_WORD = '关闭'

/**
 * The floating text is infinite and is not waited for, so it is still there to be read after the
 * gallery has closed.
 */
const STORY = fragment(
  'welcome',
  'Welcome',
  scene('station', 'cut', 0),
  line('floatingText', GAME_WORD, { infinite: 'true', waitForComplete: 'false' }),
  block('callExtensionFunction', { target: 'example.notebook/write', paramsJson: JSON.stringify({ text: GAME_WORD }) }),
  '第一句。',
  block('showExtensionUI', { target: 'ui:@qev.internal.default-shell/gallery-screen', modal: 'true' }),
  '第二句。',
)

const button = (page: Page) => page.locator('.example-notebook button')
const directionOf = (page: Page, selector: string) =>
  page
    .locator(selector)
    .first()
    .evaluate((element) => getComputedStyle(element).direction)

test('the interface follows the locale that another page saves, and the game keeps its words and its direction', async () => {
  const { page, url, errors } = await openPlayer({ viewport: { width: 640, height: 360 } })
  const requests: string[] = []
  page.on('request', (request) => requests.push(request.url()))
  const translations = () => requests.filter((address) => address.includes('scene-preview'))
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [STORY] })
  const studio = await page.context().newPage()
  // Any address of the player's origin gives access to its storage; a JSON file does so without
  // starting a second game. The browser sends storage events only to other documents, so the
  // writing has to happen outside the player page.
  await studio.goto(`${url}/config.json`)
  const save = (locale: string) =>
    studio.evaluate(([key, value]) => localStorage.setItem(key, value), [LOCALE_KEY, locale] as const)
  await save('en-US')

  await page.goto(url)
  await waitForLine(page, '第一句')
  // The locale was saved before the page loaded, and still no translation may be requested for a
  // line of the story alone.
  expect(translations()).toEqual([])

  const gallery = page.locator('[data-visual-ui-id="cg-gallery"]')
  await readOnTo(page, '鉴赏')
  await gallery.locator('.vui-cg-card:enabled').first().click()
  await expect.poll(() => page.locator('html').getAttribute('lang'), SLOW).toBe('en-US')
  // A label of the gallery that has a translation, too.
  expect(await page.getByText('全部', { exact: true }).count()).toBeGreaterThan(0)
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await readOnTo(page, '第二句')

  await page.keyboard.press('n')
  // Arabic is written from right to left, so its round is the one that would turn the dialogue box
  // or the visual UI if they followed the locale.
  for (const [locale, label] of [
    ['en-US', 'Close'],
    ['ar-SA', 'إغلاق'],
    ['zh-TW', '關閉'],
  ] as const) {
    await save(locale)
    await expect.poll(() => button(page).textContent(), SLOW).toBe(label)
    expect(await page.locator('.example-notebook li').textContent()).toBe(GAME_WORD)
    expect(await page.locator('.floating-text').textContent()).toBe(GAME_WORD)
    expect([await directionOf(page, '.dialogue-box'), await directionOf(page, '[data-visual-ui-root]')]).toEqual([
      'ltr',
      'ltr',
    ])
  }
  // With no saved locale the label must return to the interface's own Chinese word.
  await studio.evaluate((key) => localStorage.removeItem(key), LOCALE_KEY)
  await expect.poll(() => button(page).textContent(), SLOW).toBe('关闭')
  expect(errors).toEqual([])
})
