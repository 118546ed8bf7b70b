// `npm run theme:sheets [-- THEME…]`: one picture per built-in theme, of every system page of the showcase over the same
// scene. Needs `npm run build` first.
import { mkdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { launchOptions } from './chromium.mjs'
import { loadPlayerModule } from './player-module.mjs'
import { block, choice, fragment, line, option, scene } from './sample/story/blocks.mjs'
import { standing } from './sample/story/cast.mjs'
import { servePlayer } from './serve-player.mjs'

/** @import { Page } from 'playwright' */

const OUTPUT = new URL('../.theme-sheets/', import.meta.url)
const PROJECT = fileURLToPath(new URL('../samples/showcase', import.meta.url))
const WINDOW = { width: 960, height: 540 }
const COLUMNS = 3
const SHEET_WIDTH = 1800
/** Pages play their entry meanwhile. */
const SETTLE_MS = 2000
/** The first page of a theme also fetches its code. */
const OPEN_TIMEOUT_MS = 20_000
const LINE_MS = 400
/** Drawing in software is slow. */
const START_TIMEOUT_MS = 90_000
const SAVED_SLOTS = [1, 2, 4]
/** A page that never comes is photographed as it is. */
const MOST_STEPS = 6

/** @type {typeof import('@engine/types/theme')} */
const { PERSONALIZATION_SHELL_THEME_IDS } = await loadPlayerModule(
  new URL('../src/engine/types/theme.ts', import.meta.url),
)

/** @type {typeof import('@engine/types/engine')} */
const { QEVEngineSubSystem } = await loadPlayerModule(new URL('../src/engine/types/engine.ts', import.meta.url))

/** @type {import('./sample/story/blocks.mjs').Fragment} */
const exhibit = JSON.parse(readFileSync(`${PROJECT}/assets/chapters/gallery.json`, 'utf8')).fragments[0]
const unlocks = exhibit.blocks.filter(({ type }) => type === 'callExtensionFunction')
const mio = standing('mio', 'right')

/** Each block after the lines waits for the player on a page of its own. */
const STORY = fragment(
  'welcome',
  '主题',
  scene('station', 'cut', 0),
  unlocks,
  mio.enters('calm', 'fade'),
  mio('calm', '最后一班车已经开走了。'),
  mio('smile', '不过海边的灯还亮着，我们走过去吧。'),
  mio('calm', '信就放在你的口袋里，别弄湿了。'),
  mio('smile', '你听，是海的声音。'),
  choice(option('去海边看看'), option('留在车站，等明天早上的第一班车'), option('把信交给她')),
  block('playerInput', {
    variable: 'alias',
    title: '你的名字',
    description: '故事里的大家该怎样称呼你？',
    label: '姓名',
  }),
  block('systemMessage', { mode: 'alert', tone: 'info', title: '信已寄出', message: '三天以后会送到灯塔。' }),
  block('systemMessage', { mode: 'confirm', tone: 'danger', title: '撕掉这封信', message: '撕掉以后就再也看不到了。' }),
  ['风把站台上的花瓣吹得很远。', '没有人说话，只有海浪一遍一遍地数着台阶。', '灯塔亮了。'].map((text) =>
    line('storyParagraph', text),
  ),
  '完',
)
/** What the story opens by itself, by a text that shows there. */
const STORY_PAGES = {
  choice: '去海边看看',
  input: '故事里的大家该怎样称呼你？',
  alert: '三天以后会送到灯塔。',
  confirmation: '撕掉以后就再也看不到了。',
  paragraph: '没有人说话',
}

/** System slots that open over the story. The first also fetches the themes, so it is the plainest. */
const SCREENS = ['loading', 'save', 'settings', 'gallery', 'history', 'title']

/** @type {(page: Page, theme: string) => Promise<void>} */
async function prepareProject(page, theme) {
  await page.route('**/assets/meta.json', async (route) => {
    const meta = await (await route.fetch()).json()
    const active = { ...meta.personalization?.active, shellTheme: { source: 'preset', id: theme } }
    return route.fulfill({ json: { ...meta, personalization: { ...meta.personalization, active } } })
  })
  await page.route('**/chapters/welcome.json', (route) =>
    route.fulfill({ json: { id: 'welcome', name: STORY.name, fragments: [STORY] } }),
  )
}

/** @type {(page: Page) => Promise<void>} Also takes the next choice, and answers a question. */
async function goOn(page) {
  await page.keyboard.press('ArrowDown')
  if (await page.locator('input[type="text"]:focus').count()) await page.keyboard.type('灯')
  await page.keyboard.press('Enter')
  await page.waitForTimeout(LINE_MS)
}

/** @type {(page: Page) => Promise<number>} */
const countPages = (page) => page.locator('[data-visual-ui-root]').count()

/** @type {(page: Page, leastPages: number) => Promise<void>} */
async function waitForPictures(page, leastPages) {
  const areShown = (/** @type {number} */ least) => {
    const pages = [...document.querySelectorAll('[data-visual-ui-root]')]
    return pages.length >= least && pages.every((root) => root.getAttribute('data-visual-ui-assets') === 'ready')
  }
  await page.waitForFunction(areShown, leastPages, { timeout: OPEN_TIMEOUT_MS }).catch(() => {})
}

/** @type {(page: Page, url: string) => Promise<Map<string, Buffer>>} */
async function photographPages(page, url) {
  /** @type {Map<string, Buffer>} */
  const pictures = new Map()
  const photograph = async (name = '', leastPages = 0) => {
    await waitForPictures(page, leastPages)
    await page.waitForTimeout(SETTLE_MS)
    pictures.set(name, await page.screenshot())
  }
  await page.goto(url)
  await page.locator('#qev-player-stage #game-view').waitFor({ state: 'attached', timeout: START_TIMEOUT_MS })
  await page.waitForTimeout(SETTLE_MS)
  for (const slot of SAVED_SLOTS) {
    await goOn(page)
    await page.evaluate(`qev.getSubSystem(${QEVEngineSubSystem.ArchiveSystem}).save(${slot})`)
  }
  await photograph('dialogue, toolbar')
  for (const name of SCREENS) {
    const slot = JSON.stringify(`internal.system.${name}`)
    const pagesBefore = await countPages(page)
    await page.evaluate(`void qev.getInternalSystemSlotHost().invoke(${slot}, {}, { modal: true })`)
    await photograph(name, pagesBefore + 1)
    await page.evaluate(`qev.getInternalSystemSlotHost().close(${slot})`)
    await page.waitForTimeout(LINE_MS)
  }
  for (const [name, text] of Object.entries(STORY_PAGES)) {
    const shown = page.getByText(text).first()
    for (let step = 0; step < MOST_STEPS && !(await shown.isVisible()); step++) {
      await goOn(page)
      // Another press would already answer a page that is only slow to come.
      await shown.waitFor({ timeout: SETTLE_MS }).catch(() => {})
    }
    await photograph(name)
  }
  return pictures
}

/** @type {(page: Page, theme: string, pictures: Map<string, Buffer>) => Promise<void>} */
async function paste(page, theme, pictures) {
  const tiles = [...pictures].map(
    ([name, bytes]) =>
      `<figure><img src="data:image/png;base64,${bytes.toString('base64')}"><figcaption>${theme}: ${name}</figcaption></figure>`,
  )
  await page.setContent(`<style>
    body { display: grid; grid-template-columns: repeat(${COLUMNS}, 1fr); gap: 8px; margin: 8px; font: 14px sans-serif }
    figure { margin: 0 } img { width: 100%; display: block }
  </style>${tiles.join('')}`)
  await page.screenshot({ path: fileURLToPath(new URL(`${theme}.png`, OUTPUT)), fullPage: true })
}

const asked = process.argv.slice(2)
const wanted = asked.length > 0 ? asked : PERSONALIZATION_SHELL_THEME_IDS
mkdirSync(OUTPUT, { recursive: true })
const server = await servePlayer(PROJECT)
const browser = await chromium.launch(launchOptions())

/** @param {string} theme */
async function makeSheet(theme) {
  const page = await browser.newPage({ viewport: WINDOW })
  page.on('pageerror', (error) => console.error(`${theme}: ${error.message}`))
  await prepareProject(page, theme)
  const pictures = await photographPages(page, server.url)
  await page.close()
  const sheet = await browser.newPage({ viewport: { width: SHEET_WIDTH, height: 100 } })
  await paste(sheet, theme, pictures)
  await sheet.close()
  console.log(`.theme-sheets/${theme}.png`)
}

try {
  for (const theme of wanted) await makeSheet(theme)
} finally {
  await browser.close()
  await server.close()
}
