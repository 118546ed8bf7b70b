/*
 * Plays small sample projects in a browser with clicks and keys, as a player would. Two projects
 * share one test, which picks the listed options in order and then waits for the scripting system
 * to stop. The minimal project has its own tests, for the way back to the title and for a save
 * that outlives its page. All of them move through the story with readUntil.
 */
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'
import { describe, expect, test } from 'vitest'
import { setUpPlayer, systemInPage, waitForGameView } from './player'

const CORNER = { x: 5, y: 5 }

const isRunning = (page: Page) => page.evaluate(`${systemInPage('ScriptingSystem')}.isRunning()`)

/** Clicks on until the text is on the screen. Not by key: one that met a choice just opening would pick an option. */
async function readUntil(page: Page, text: string): Promise<void> {
  const wanted = page.locator('#game-view').getByText(text).first()
  // The text is looked for before each click, so one that already shows is not clicked past. The
  // loop has no limit of its own: a text that never comes holds it until the test runs out of
  // time.
  while (!(await wanted.isVisible())) {
    await page.mouse.click(CORNER.x, CORNER.y)
    await page.waitForTimeout(100)
  }
}

const sample = (project: string) => fileURLToPath(new URL(`../../samples/${project}`, import.meta.url))

describe.each([
  ['chapter-flow', ['保证不吃', '送去河边', '收下石头', '送去钟楼'], '天上挂的是满月'],
  ['fragment-flow', ['凉凉的', '翻翻抽屉', '看看伞架', '把伞撑开'], '你又梦见了雪'],
])('%s', (project, options, lastLine) => {
  const openPlayer = setUpPlayer(sample(project))

  test('plays to its end by key and mouse', async () => {
    const { page, url, errors } = await openPlayer()
    await page.goto(url)
    await waitForGameView(page)
    for (const option of options) {
      await readUntil(page, option)
      // A handle stays bound to this one element, so the last wait in the loop is for this option
      // to go, whatever the next list holds.
      const item = await page.getByRole('menuitem', { name: option }).elementHandle()
      // It takes no keys before it can be clicked.
      await item?.click({ trial: true })
      await item?.press('Enter')
      // The list stays while it fades, and may hold the text that is looked for next.
      await item?.waitForElementState('hidden')
    }
    await readUntil(page, lastLine)
    // Each try presses Space and then asks, which also gets through whatever still follows the
    // last line.
    await expect.poll(() => page.keyboard.press('Space').then(() => isRunning(page)), { timeout: 30_000 }).toBe(false)
    expect(errors).toEqual([])
  })
})

describe('minimal', () => {
  const openPlayer = setUpPlayer(sample('minimal'))

  test('starts at its title, plays to its end and comes back to the title', async () => {
    const { page, url, errors } = await openPlayer()
    const start = page.getByRole('button', { name: '开始游戏' })
    await page.goto(url)
    await page.getByText('末班车', { exact: true }).waitFor()
    await start.click()
    await readUntil(page, '给她一个橘子')
    await page.getByRole('menuitem', { name: '给她一个橘子' }).click()
    await readUntil(page, '橘子！谢谢')
    await readUntil(page, '开始游戏')
    await start.click()
    await readUntil(page, '末班车晚了十分钟')
    expect(errors).toEqual([])
  })

  test('goes on from a quick save after it was closed', async () => {
    const { page, url, errors } = await openPlayer()
    await page.goto(url)
    await page.getByRole('button', { name: '开始游戏' }).click()
    await readUntil(page, '我有点饿了')
    await page.keyboard.press('F5')
    // The key press returns before the save is written, so the page is closed only once the
    // archive is listed.
    await expect
      .poll(() => page.evaluate(`${systemInPage('ArchiveSystem')}.getAllArchives().then(({ length }) => length)`))
      .toBe(1)
    // Pages of one context share their storage, which is how the new page finds the save of the
    // closed one.
    const next = await page.context().newPage()
    await page.close()
    await next.goto(url)
    await next.getByRole('button', { name: '继续' }).click()
    await next.getByText('我有点饿了').waitFor()
    expect(errors).toEqual([])
  })
})
