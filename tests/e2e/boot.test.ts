/*
 * Boots the demo game in a browser page and checks what a player meets before play begins: the
 * blank coloured page, the order of the requests, the boot screen with its message, the toolbar
 * and the place of the stage. The tests share one `setUpPlayer` call and take a page of their own
 * from it. They spoil or hold back files before `page.goto`, because a route acts only on requests
 * made after it was registered. Names, titles and ids that are expected come from the sample's own
 * JSON, so the sample can change without the tests.
 */
import type { Route } from 'playwright'
import { expect, test } from 'vitest'
import manifest from '../../samples/demo/assets/manifest.json'
import config from '../../samples/demo/config.json'
import { changeFile, type FileChange, SLOW, setUpPlayer, waitForGameView } from './player'

const openPlayer = setUpPlayer()

const MANIFEST = 'assets/manifest.json'
const ENTRY = manifest.entryChapter
/**
 * An entry id that no chapter has would give `assets/undefined` here rather than an error.
 */
const ENTRY_FILE = `assets/${manifest.chapters.find(({ id }) => id === ENTRY)?.file}`

test("the page shows the game's colour and nothing else until the project and the engine have arrived", async () => {
  const { page, url, errors } = await openPlayer()
  await changeFile(page, 'config.json', { backgroundColor: 'rgb(1, 2, 3)' })
  // Resolves at the first matching request with a function that lets this request go on; until
  // that is called the browser gets no answer. A promise settles once, so a second request for the
  // same pattern would stay held.
  const holdBack = (pattern: string) =>
    new Promise<() => Promise<void>>((resolve) => void page.route(pattern, (route) => resolve(() => route.continue())))
  const listing = holdBack('**/extensions/manifest.json')
  const engineCode = holdBack('**/start-engine-*.js')
  const pageColour = () => page.locator('#app > div').evaluate((layer) => getComputedStyle(layer).backgroundColor)
  // Waiting for the load event instead could take longer than the requests that are held back
  // below.
  await page.goto(url, { waitUntil: 'commit' })

  // The order matters: in the first turn neither file has been let through, in the second only the
  // listing has. The page must be coloured, titled and without text in both states.
  for (const held of [listing, engineCode]) {
    const release = await held
    await expect.poll(pageColour).toBe('rgb(1, 2, 3)')
    expect(await page.innerText('body')).toBe('')
    expect(await page.title()).toBe(config.title)
    await release()
  }
  await waitForGameView(page)
  expect(errors).toEqual([])
})

test("the engine's code is asked for before the page's script runs, and the metadata before the engine's does", async () => {
  const { page, url } = await openPlayer()
  const holdBack = (pattern: string) => new Promise<Route>((resolve) => void page.route(pattern, resolve))
  const pageScript = holdBack('**/player/index-*.js')
  const engineCode = holdBack('**/start-engine-*.js')
  const metadata = holdBack(`**/${manifest.meta.file}`)
  await page.goto(url, { waitUntil: 'commit' })
  // The awaits are the test. If only the page's script, still held here, asked for the engine's
  // code, this line would never finish. In the same way the metadata must be requested while the
  // engine's code is still waiting for its answer.
  await engineCode
  await (await pageScript).continue()
  await metadata
})

test("the toolbar is the game's own although the first request for its page was lost", async () => {
  const { page, url } = await openPlayer()
  // With `times: 1` the second request reaches the server, so the button can only appear if the
  // player asks again.
  await page.route('**/toolbar.json', (route) => route.fulfill({ status: 503 }), { times: 1 })
  await page.goto(url)
  await page.getByRole('button', { name: '开始游戏' }).click(SLOW)
  expect(await page.getByRole('button', { name: '快存' }).textContent(SLOW)).toBe('快存')
})

test('the stage stays whole and centred when the window changes', async () => {
  const { page, url } = await openPlayer({ viewport: { width: 480, height: 400 } })
  await page.goto(url)
  const stageBox = () => page.locator('[data-qev-player-stage="true"]').boundingBox()
  // A stage of 16:9 that is 480 wide is 270 high, which leaves 400 - 270 = 130, or 65 above and
  // below. At 400 by 135 the height decides: 240 wide, and 80 free on either side.
  await expect.poll(stageBox, { timeout: 20_000 }).toEqual({ x: 0, y: 65, width: 480, height: 270 })
  await page.setViewportSize({ width: 400, height: 135 })
  await expect.poll(stageBox, { timeout: 20_000 }).toEqual({ x: 80, y: 0, width: 240, height: 135 })
})

// The expected messages show the kinds of change: a number is the HTTP status, a string the whole
// text, an object replaces members. The lone `{` is valid up to its end, so the error is in column
// 2, while `<html>` fails in column 1.
test.each<[string, string, FileChange, string]>([
  ['no configuration', 'config.json', 404, 'config.json 加载失败：HTTP 404'],
  ['a configuration that is not JSON', 'config.json', '{', 'config.json 不是合法 JSON（第 1 行第 2 列）'],
  [
    "another game's manifest",
    MANIFEST,
    { gameId: 'other' },
    `config.json 与 manifest.json 的 gameId 不一致：${config.gameId} !== other`,
  ],
  ['an entry chapter that is not listed', MANIFEST, { entryChapter: 'nowhere' }, '未知章节：nowhere'],
  ['no entry chapter', ENTRY_FILE, 404, `章节 ${ENTRY} HTTP 404`],
  ['a chapter that is not JSON', ENTRY_FILE, '<html>', `章节 ${ENTRY} 不是合法 JSON（第 1 行第 1 列）`],
  ['no metadata', `assets/${manifest.meta.file}`, 404, 'meta.json HTTP 404'],
])('%s ends on the boot screen, and the retry starts the mended game', async (_, path, change, message) => {
  const { page, url, errors } = await openPlayer()
  const mend = await changeFile(page, path, change)
  await page.goto(url)
  expect(await page.getByRole('alert').textContent()).toBe(message)
  expect(await page.getByRole('heading').textContent()).toBe('启动失败')

  // The file is mended before the button is pressed and the page isn't loaded again, so the retry
  // itself has to fetch the file anew.
  await mend()
  await page.getByRole('button', { name: '重试' }).click()
  await waitForGameView(page)
  expect(errors).toEqual([])
})
