// `npm run theme:sheets [-- THEME… --phone]`: one picture per built-in theme, of every system page of the showcase with
// what is hard to fit or to read. Needs `npm run build` first.
import { mkdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { launchOptions } from './chromium.mjs'
import { loadPlayerModule } from './player-module.mjs'
import { block, choice, fragment, line, option, scene } from './sample/story/blocks.mjs'
import { keeper, standing } from './sample/story/cast.mjs'
import { servePlayer } from './serve-player.mjs'

/** @import { Page } from 'playwright' */

const OUTPUT = new URL('../.theme-sheets/', import.meta.url)
const PROJECT = fileURLToPath(new URL('../samples/showcase', import.meta.url))
const isPhone = process.argv.includes('--phone')
const WINDOW = isPhone
  ? { viewport: { width: 844, height: 390 }, hasTouch: true, isMobile: true }
  : { viewport: { width: 960, height: 540 } }
const COLUMNS = 3
const SHEET_WIDTH = COLUMNS * WINDOW.viewport.width
/** Pages play their entry meanwhile. */
const SETTLE_MS = 1500
/** The first page of a theme also fetches its code. */
const OPEN_TIMEOUT_MS = 20_000
const LINE_MS = 400
/** A page that never comes is photographed as it is. */
const SLOWEST_PAGE_MS = 5000
/** Drawing in software is slow. */
const START_TIMEOUT_MS = 90_000
const SAVED_SLOTS = [1, 2, 4]
const SLOT_WITHOUT_PICTURE = 2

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

const LONG_NAME = '海边灯塔的守灯人顾老爷爷'
const LONG_OPTION =
  '把信交给她，再陪她沿着海堤慢慢走到灯塔，听她说完去年夏天没有说完的话，等最后一盏灯也亮起来，然后一个人坐明天早上的第一班车回家'

/** @type {(count: number, prefix: string) => ReturnType<typeof option>[]} */
const options = (count, prefix) => Array.from({ length: count }, (_, index) => option(`${prefix}${index + 1} 号座位`))

/** @type {(title: string, props: import('@engine/types/chapter').BlockProps) => import('@engine/types/chapter').ChapterBlock} */
const question = (title, props) =>
  block('playerInput', { variable: 'parcel', title, description: `${title}？`, ...props })

/**
 * What the story opens by itself, each on a page that waits for the player. A page is known by `text`. A question is
 * photographed with the error of the `wrong` answer.
 * @type {{ name: string, text: string, step: import('./sample/story/blocks.mjs').Step, wrong?: string, right?: string }[]}
 */
const STORY_PAGES = [
  { name: '4 options', text: '甲板1 号座位', step: choice(...options(4, '甲板')) },
  { name: '5 options', text: '船头1 号座位', step: choice(...options(5, '船头')) },
  { name: '9 options', text: '船尾1 号座位', step: choice(...options(9, '船尾')) },
  { name: '15 options', text: '窗边1 号座位', step: choice(...options(15, '窗边')) },
  {
    name: 'long options',
    text: '去海边看看',
    step: choice(option('去海边看看'), option(LONG_OPTION), option('留在车站'), option(LONG_OPTION)),
  },
  {
    name: 'text question',
    text: '故事里的大家该怎样称呼你？',
    step: question('故事里的大家该怎样称呼你', { label: '姓名' }),
    wrong: '',
    right: '灯',
  },
  {
    name: 'number question',
    text: '你带了几封信？',
    step: question('你带了几封信', { variable: 'postage', valueType: 'number', maxValue: 9 }),
    wrong: '55',
    right: '3',
  },
  {
    name: 'yes-or-no question',
    text: '你愿意一起去吗？',
    step: question('你愿意一起去吗', { variable: 'posted', valueType: 'bool' }),
  },
  {
    name: 'alert',
    text: '三天以后会送到灯塔。',
    step: block('systemMessage', { mode: 'alert', tone: 'info', title: '信已寄出', message: '三天以后会送到灯塔。' }),
  },
  {
    name: 'dangerous question',
    text: '撕掉以后就再也看不到了。',
    step: block('systemMessage', {
      mode: 'confirm',
      tone: 'danger',
      title: '撕掉这封信',
      message: '撕掉以后就再也看不到了。',
    }),
  },
  {
    name: 'paragraph',
    text: '没有人说话',
    step: ['风把站台上的花瓣吹得很远。', '没有人说话，只有海浪一遍一遍地数着台阶。', '灯塔亮了。'].map((text) =>
      line('storyParagraph', text),
    ),
  },
]

const STORY = fragment(
  'welcome',
  '主题',
  scene('station', 'cut', 0),
  unlocks,
  mio.enters('calm', 'fade'),
  mio('calm', '最后一班车已经开走了。'),
  mio('smile', '不过海边的灯还亮着，我们走过去吧。'),
  keeper('信就放在你的口袋里，别弄湿了。过了这道海堤，再往前走两百步，就能看见灯塔下面的那扇小门，门没有上锁。'),
  scene('post-office', 'cut', 0),
  mio('smile', '你听，是海的声音。'),
  ...STORY_PAGES.map(({ step }) => step),
  '完',
)

/** System slots that open over the story. The first also fetches the themes, so it is the plainest. */
const SCREENS = ['loading', 'save', 'settings', 'gallery', 'history', 'title']

/** @type {(page: Page, theme: string) => Promise<void>} */
async function prepareProject(page, theme) {
  await page.route('**/assets/meta.json', async (route) => {
    const meta = await (await route.fetch()).json()
    const active = { ...meta.personalization?.active, shellTheme: { source: 'preset', id: theme } }
    for (const character of meta.characters.characters) if (character.id === 'keeper') character.name = LONG_NAME
    // The game's own colours are chosen for its own boxes.
    delete meta.extensionSettings['qev.official.speaker-name-color']
    const box = meta.personalization.presetDialogueBoxes.find((/** @type {{ id: string }} */ { id }) => id === theme)
    const activeDialogueBox = { source: 'preset', ...box }
    return route.fulfill({ json: { ...meta, personalization: { ...meta.personalization, active, activeDialogueBox } } })
  })
  await page.route('**/chapters/welcome.json', (route) =>
    route.fulfill({ json: { id: 'welcome', name: STORY.name, fragments: [STORY] } }),
  )
}

/** @type {(page: Page) => Promise<void>} Also takes the next choice. */
async function goOn(page) {
  await page.keyboard.press('ArrowDown')
  // Enter chooses an answer there. The next control hands it in.
  if (await page.locator('[role="radio"]:focus').count()) await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await page.waitForTimeout(LINE_MS)
}

/** @type {(page: Page, answer: string) => Promise<void>} */
async function answerQuestion(page, answer) {
  const field = page.locator('[role="dialog"] input').first()
  if (!(await field.count())) return
  await field.fill(answer)
  await page.keyboard.press('Enter')
  await page.waitForTimeout(LINE_MS)
}

/** @type {(page: Page, slot: number, hasPicture: boolean) => Promise<unknown>} */
const save = (page, slot, hasPicture) =>
  page.evaluate(`(async () => {
    const archive = qev.getSubSystem(${QEVEngineSubSystem.ArchiveSystem})
    if (!${hasPicture}) archive.makeThumbnail = async () => ''
    await archive.save(${slot})
    delete archive.makeThumbnail
  })()`)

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
  const openScreen = async (slotName = '', name = slotName) => {
    const slot = JSON.stringify(`internal.system.${slotName}`)
    const pagesBefore = await countPages(page)
    await page.evaluate(`void qev.getInternalSystemSlotHost().invoke(${slot}, {}, { modal: true })`)
    await photograph(name, pagesBefore + 1)
    await page.evaluate(`qev.getInternalSystemSlotHost().close(${slot})`)
    await page.waitForTimeout(LINE_MS)
  }
  for (const slot of SAVED_SLOTS) {
    await goOn(page)
    await save(page, slot, slot !== SLOT_WITHOUT_PICTURE)
  }
  await photograph('dialogue, toolbar')
  for (const name of SCREENS) await openScreen(name)
  await goOn(page)
  await openScreen('loading', 'loading over another scene')
  await goOn(page)
  for (const { name, text, wrong, right } of STORY_PAGES) {
    // A press would already answer a page that is only slow to come.
    const comes = () => page.getByText(text).first().waitFor({ timeout: SLOWEST_PAGE_MS })
    await comes().catch(() =>
      goOn(page)
        .then(comes)
        .catch(() => {}),
    )
    if (wrong !== undefined) {
      // Keys press nothing that is still coming in.
      await page.waitForTimeout(SETTLE_MS)
      await answerQuestion(page, wrong)
    }
    await photograph(name)
    await (right === undefined ? goOn(page) : answerQuestion(page, right))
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
    body { display: grid; grid-template-columns: repeat(${COLUMNS}, 1fr); gap: 8px 0; margin: 0; font: 14px sans-serif }
    figure { margin: 0 } img { width: 100%; display: block }
  </style>${tiles.join('')}`)
  await page.screenshot({
    path: fileURLToPath(new URL(`${theme}${isPhone ? '-phone' : ''}.png`, OUTPUT)),
    fullPage: true,
  })
}

const asked = process.argv.slice(2).filter((argument) => !argument.startsWith('--'))
const wanted = asked.length > 0 ? asked : PERSONALIZATION_SHELL_THEME_IDS
mkdirSync(OUTPUT, { recursive: true })
const server = await servePlayer(PROJECT)
const browser = await chromium.launch(launchOptions())

/** @param {string} theme */
async function makeSheet(theme) {
  const page = await browser.newPage(WINDOW)
  page.on('pageerror', (error) => console.error(`${theme}: ${error.message}`))
  await prepareProject(page, theme)
  const pictures = await photographPages(page, server.url)
  await page.close()
  const sheet = await browser.newPage({ viewport: { width: SHEET_WIDTH, height: 100 } })
  await paste(sheet, theme, pictures)
  await sheet.close()
  console.log(`.theme-sheets/${theme}${isPhone ? '-phone' : ''}.png`)
}

try {
  for (const theme of wanted) await makeSheet(theme)
} finally {
  await browser.close()
  await server.close()
}
