/*
 * Makes the start, a load or a later part of the game fail, and checks the message and that the
 * retry leads back to a working game. The usual path is to spoil a file or a system, wait for the
 * message, mend the cause and press retry on the same page. `saveAtTheHarbour` and
 * `expectWorkingRetry` belong together: the second loads the quick save that the first has made.
 * The remaining tests cover the console output, changed scripts and play without a network.
 */
import type { Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { changeFile, isOptionalDocumentMissing, readOnTo, SLOW, setUpPlayer, systemsOf, waitForLine } from './player'
import { LINES, SMALL_GAME } from './small-game'

const openPlayer = setUpPlayer(SMALL_GAME)

/** Software drawing has warnings of its own, and is so late to take the first picture that the browser wonders. */
const EXPECTED_WARNING = /GL Driver|preloaded using link preload/

/**
 * Waits until the alert exists, so callers need no wait of their own before they compare the text.
 */
const failureOf = (page: Page) => page.locator('main [role="alert"]').textContent()
const retry = (page: Page) => page.getByRole('button', { name: '重试' }).click()
/**
 * The request succeeds, but the text ends inside an export list and can't be parsed. That is
 * another path than an aborted request, where no script arrives.
 */
const cutShort = (route: Route) => route.fulfill({ contentType: 'text/javascript', body: 'export {' })

async function saveAtTheHarbour(page: Page, url: string) {
  await page.goto(url)
  const systems = await systemsOf(page)
  await readOnTo(page, LINES.harbour)
  await systems.evaluate(({ archive }) => archive.quickSave())
  return systems
}

/**
 * Needs a quick save at the harbour. The restarted game begins at home, F9 takes it to the
 * harbour, and reading on to the tower shows that the story still runs after the load. The systems
 * are fetched after the retry, so the music is asked of the game now running.
 */
async function expectWorkingRetry(page: Page): Promise<void> {
  expect(await page.locator('#game-view').count()).toBe(0)
  await retry(page)
  await waitForLine(page, LINES.home)
  await page.keyboard.press('F9')
  await waitForLine(page, LINES.harbour)
  await readOnTo(page, LINES.tower)
  const systems = await systemsOf(page)
  expect(await systems.evaluate(({ sound }) => sound.isTypeOfSoundPlaying('BGM'))).toBe(true)
}

test('a load that fails after the stage was cleared ends on the boot screen, and works after the retry', async () => {
  const { page, url, errors } = await openPlayer()
  const systems = await saveAtTheHarbour(page, url)
  // The replaced method refuses each load, and `expectWorkingRetry` loads again, so the retry must
  // not go on with the same variables object.
  await systems.evaluate(({ variables }) => {
    variables.onLoadSlot = () => Promise.reject(new Error('The variables are gone'))
  })
  await page.keyboard.press('F9')
  expect(await failureOf(page)).toBe('The variables are gone')
  await expectWorkingRetry(page)
  expect(errors).toEqual([])
})

test('a run that fails some lines after a load ends on the boot screen, and the retry works', async () => {
  const { page, url, errors } = await openPlayer()
  const systems = await saveAtTheHarbour(page, url)
  await systems.evaluate(({ archive }) => archive.quickLoad())
  // The story sets `badge` on its way to the tower. Made read-only after the load, it leaves the
  // load itself intact and stops the run some lines later.
  await systems.evaluate(({ variables }) => variables.registerSystemVariable('badge', ''))
  await readOnTo(page, '游戏无法继续')
  expect(await failureOf(page)).toBe('系统变量 "badge" 是只读的，不能修改或删除')
  await expectWorkingRetry(page)
  expect(errors).toEqual([])
})

test("only the failure of the page's own script calls for a reload, not that of a script from the host", async () => {
  const { page, url } = await openPlayer()
  const held: Route[] = []
  await page.route('**/player/index-*.js', (route) => void held.push(route))
  await page.goto(url, { waitUntil: 'commit' })
  const notice = () => page.locator('#app').evaluate((app) => getComputedStyle(app, '::before').content)
  // The promise rejects if the script can't be loaded, which is the case wanted here, so the
  // rejection is dropped.
  await page.addScriptTag({ url: '/counter.js' }).catch(() => {})
  // `none` is the computed content of a `::before` that isn't shown.
  expect(await notice()).toBe('none')
  await held[0]?.abort()
  await expect.poll(notice).toContain('启动失败')
})

test.each<[string, string, (route: Route) => Promise<void>]>([
  ['script never arrived', 'js', (route) => route.abort()],
  ['script was cut short', 'js', cutShort],
  ['style sheet never arrived', 'css', (route) => route.abort()],
])("the retry starts the game after the engine's %s", async (_, kind, spoil) => {
  const { page, url, errors } = await openPlayer()
  const file = `**/start-engine-*.${kind}`
  await page.route(file, spoil)
  await page.goto(url)
  expect(await page.getByRole('heading').textContent()).toBe('启动失败')

  await page.unroute(file)
  // The wait is set up before the click, since a quick answer could otherwise pass unseen. It also
  // proves that the retry asks the network again and doesn't reuse the failed file.
  const arrival = page.waitForResponse(file)
  await retry(page)
  await arrival
  await waitForLine(page, LINES.home)
  expect(errors).toEqual([])
})

test.each([
  ['zh-CN', '启动失败', '游戏需要 WebGL'],
  ['de-DE', 'Das Spiel konnte nicht starten', 'Das Spiel braucht WebGL'],
])('a browser without WebGL is told so in %s', async (locale, heading, reason) => {
  const { page, url } = await openPlayer()
  // The locale is handed over as an argument because the function runs in the page. `getContext`
  // gives null for every kind of context, as a browser does for one it doesn't support.
  await page.addInitScript((saved) => {
    localStorage.setItem('studio-ui-locale', saved)
    HTMLCanvasElement.prototype.getContext = () => null
  }, locale)
  await page.goto(url)
  await page.getByRole('heading', { name: heading }).waitFor()
  expect(await failureOf(page)).toContain(reason)
})

test("one retry is enough after the engine's script and the project were lost together", async () => {
  const { page, url } = await openPlayer()
  const script = '**/start-engine-*.js'
  await page.route(script, cutShort)
  const mendManifest = await changeFile(page, 'assets/manifest.json', 503)
  // A quiet network means that both files have had their failure. The message names the project's
  // file, although the engine's script was lost too.
  await page.goto(url, { waitUntil: 'networkidle' })
  expect(await failureOf(page)).toBe('manifest.json 加载失败：HTTP 503')

  // Both causes are gone before the single click, so a second failure can't hide behind the first.
  await Promise.all([page.unroute(script), mendManifest()])
  await retry(page)
  await waitForLine(page, LINES.home)
})

test.each([false, true])(
  'with debug %s, a start, a save and a load write to the console accordingly',
  async (debug) => {
    const { page, url } = await openPlayer()
    const lines: string[] = []
    page.on('console', (message) => {
      if (!EXPECTED_WARNING.test(message.text()) && !isOptionalDocumentMissing(message)) lines.push(message.text())
    })
    // The setting has to be in place before `saveAtTheHarbour` opens the page.
    await changeFile(page, 'config.json', { debug })
    const systems = await saveAtTheHarbour(page, url)
    await systems.evaluate(({ archive }) => archive.quickLoad())
    await readOnTo(page, LINES.tower)
    // Without debug a single unexpected line fails the test. With it other lines may appear, as
    // long as one holds the report that the load gives rise to.
    expect(lines).toEqual(
      debug ? expect.arrayContaining([expect.stringContaining('Seek Mode Performance Report')]) : [],
    )
  },
)

test('a game starts from a host that adds something to its scripts', async () => {
  const { page, url } = await openPlayer()
  await page.route('**/player/*.js', async (route) => {
    const response = await route.fetch()
    // One more newline changes the bytes but not the program, so a check of the scripts' exact
    // content would keep the game from starting.
    await route.fulfill({ response, body: `${await response.text()}\n` })
  })
  await page.goto(url)
  await waitForLine(page, LINES.home)
})

test('a save page whose code did not arrive opens after the retry', async () => {
  const { page, url, errors } = await openPlayer()
  const script = '**/save-grid-*.js'
  await page.route(script, (route) => route.abort())
  await page.goto(url)
  await waitForLine(page, LINES.home)
  await page.getByRole('button', { name: '存档', exact: true }).click()
  // The message has to appear while the route still aborts the script; only then is the way
  // cleared for the retry.
  await page.getByText(/save-grid-.* 加载失败/).waitFor()
  await page.unroute(script)
  await retry(page)
  await page.locator('.vui-save-cell').first().waitFor(SLOW)
  expect(errors).toEqual([])
})

test('a player who has lost the network can still open the save page', async () => {
  const { page, url } = await openPlayer()
  // The code of the save page must arrive without the page having been opened. The wait starts
  // before `goto` so that the response can't be missed, and the network is cut only when nothing
  // more is being loaded.
  const widgets = page.waitForResponse(/save-grid-[^/]+\.js/)
  await page.goto(url)
  await widgets
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await page.getByRole('button', { name: '存档', exact: true }).click()
  await page.locator('.vui-save-cell').first().waitFor()
})
