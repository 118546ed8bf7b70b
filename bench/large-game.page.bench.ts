/*
 * Writes a game of 500 scenes to a temporary folder, plays it in a real browser as fast as a
 * skimming reader would, and reports how it holds up. Pictures requested at the title come first,
 * then memory after 100 and after 500 scenes, and last the longest wait for a picture announced in
 * advance. The waits are gathered inside the page by wrapped engine methods, which are installed
 * before the story starts.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, expect, test } from 'vitest'
import { type QEVEngine, QEVEngineSubSystem } from '../src/engine/types/engine'
import { SLOW, setUpPlayer, waitForLine } from '../tests/e2e/player'
import { report } from './figures'
import { lineOf, writeLargeGame } from './large-game'

const QUIET_MS = 3000
/** A reader who skims. */
const LINE_MS = 100
/** Every scene is drawn. */
const TIMEOUT_MS = 1_800_000

const folder = mkdtempSync(join(tmpdir(), 'large-game-'))
// The game has to be written before the player is set up with its folder. 10 chapters of 50 scenes
// make the 500 that the test reads through.
writeLargeGame(folder, { chapters: 10, scenesInChapter: 50 })
afterAll(() => rmSync(folder, { recursive: true }))
const openPlayer = setUpPlayer(folder)

/** Of the page and of the process that draws for it: decoded pictures may lie in either. */
async function pageMegabytes(page: Page): Promise<number> {
  const browser = page.context().browser()
  if (!browser) throw new Error('The page has no browser.')
  const scripts = await page.context().newCDPSession(page)
  // Collects garbage first, so that objects nobody holds any more do not count as memory in use.
  await scripts.send('HeapProfiler.collectGarbage')
  await scripts.detach()
  const session = await browser.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  await session.detach()
  const ids = processInfo.filter(({ type }) => type === 'renderer' || type === 'GPU').map(({ id }) => String(id))
  // `rss=` prints resident memory in kilobytes, one process to a line, without a header.
  const kilobytes = execFileSync('ps', ['-o', 'rss=', '-p', ids.join()], { encoding: 'utf8' })
  // The output ends in a line break, and the empty piece after it counts as 0. Lines of 204800 and
  // 102400 add up to 300 MB.
  return kilobytes.split('\n').reduce((sum, line) => sum + Number(line), 0) / 1024
}

/** Times how long the stage waits for pictures that the preloader had announced when the stage asked. */
function watchPictureWaits({ AssetsServerSystem }: typeof QEVEngineSubSystem): void {
  const engine: QEVEngine = Reflect.get(globalThis, 'qev')
  const assets = engine.getSubSystem(AssetsServerSystem)
  const waits: number[] = []
  let announced: readonly string[] = []
  // The originals are kept before they are replaced. Taken off the object they lose their `this`,
  // hence the `call` in both wrappers.
  const { acquireTexture, updateTexturePreloadWindow } = assets
  assets.updateTexturePreloadWindow = (uris) => {
    announced = uris
    updateTexturePreloadWindow.call(assets, uris)
  }
  assets.acquireTexture = async (uri, options) => {
    // Looked up before the await, because the window may have moved on by the time the picture
    // arrives.
    const isAnnounced = announced.includes(uri)
    const startMs = performance.now()
    const acquisition = await acquireTexture.call(assets, uri, options)
    if (isAnnounced) waits.push(performance.now() - startMs)
    return acquisition
  }
  Reflect.set(globalThis, 'pictureWaitsMs', waits)
}

async function readTo(page: Page, line: string): Promise<void> {
  // The loop runs inside the page, so a key press does not cost a round trip to the browser. It
  // has no limit of its own: if the line never shows, only the test's timeout ends the reading.
  await page.evaluate(
    async ([wanted, lineMs]) => {
      const shows = () => document.getElementById('app')?.textContent.includes(wanted)
      while (!shows()) {
        const press = new KeyboardEvent('keydown', { key: 'Enter', code: 'Enter', bubbles: true })
        document.getElementById('game-view')?.dispatchEvent(press)
        await new Promise((resolve) => setTimeout(resolve, lineMs))
      }
    },
    [line, LINE_MS] as const,
  )
}

test('reading through 500 scenes without a schedule', { timeout: TIMEOUT_MS }, async () => {
  const { page, url } = await openPlayer()
  const pictures: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('.png')) pictures.push(request.url())
  })
  await page.goto(url)
  const start = page.getByRole('button', { name: '开始游戏' })
  await start.waitFor(SLOW)
  // Waits until three seconds pass without a new request. With 12 pictures known and 15 after the
  // pause it waits again, and it stops once the number stays at 15. Starting at -1 ensures one
  // pause even when nothing was requested.
  for (let known = -1; known < pictures.length; await page.waitForTimeout(QUIET_MS)) known = pictures.length
  report('large game: pictures requested at the title, 500 scenes', '', pictures.length)

  // The function runs in the page and cannot see this module's imports, so the names of the
  // subsystems are passed in.
  await page.evaluate(watchPictureWaits, QEVEngineSubSystem)
  await start.click()
  await waitForLine(page, lineOf(1))
  await readTo(page, lineOf(100))
  const after100 = await pageMegabytes(page)
  report('large game: memory of the page after 100 scenes', 'MB', after100)
  await readTo(page, lineOf(500))
  report('large game: memory after 500 scenes, over 100', '', (await pageMegabytes(page)) / after100)

  const waitsMs: number[] = await page.evaluate(() => Reflect.get(globalThis, 'pictureWaitsMs'))
  // With few announced pictures the longest wait would prove little, so more than 400 of them are
  // required.
  expect(waitsMs.length).toBeGreaterThan(400)
  report('large game: longest wait for a picture in the window', 'ms', Math.round(Math.max(...waitsMs)))
})
