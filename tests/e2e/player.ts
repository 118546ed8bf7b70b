import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type Browser, type BrowserContextOptions, type ConsoleMessage, chromium, type Page } from 'playwright'
import { afterAll, beforeAll, expect, onTestFinished } from 'vitest'
import { launchOptions } from '../../scripts/chromium.mjs'
import { SAMPLE_PROJECT } from '../../scripts/project-folder.mjs'
import { BUILT_PLAYER, servePlayer } from '../../scripts/serve-player.mjs'

/** Drawing in software is slow, so windows are small. */
const SMALL_WINDOW = { width: 480, height: 270 }

/** For what waits until the page has drawn. */
export const SLOW = { timeout: 30_000 }

export interface PlayerPage {
  page: Page
  /** The player's address; the page has not gone there yet, so that files can be changed first. */
  url: string
  /** Uncaught errors of the page and of others opened in its context. */
  errors: Error[]
}

/** A game on this machine is never counted. Under this name a browser that is told where it leads takes it for another. */
export const PUBLISHED_HOST = 'play.test'

/**
 * Serves the built player (QEV_PLAYER_BUILD names another build) and runs a browser for the calling test file.
 * Returns the way to get a page, which has empty storage and closes with its test.
 */
export function setUpPlayer(
  project = SAMPLE_PROJECT,
  player = process.env.QEV_PLAYER_BUILD ?? BUILT_PLAYER,
  launch = launchOptions(),
): (options?: BrowserContextOptions) => Promise<PlayerPage> {
  let browser: Browser
  let server: Awaited<ReturnType<typeof servePlayer>>
  beforeAll(async () => {
    server = await servePlayer(project, { player, hostName: PUBLISHED_HOST })
    browser = await chromium.launch(launch)
  })
  afterAll(async () => {
    await browser.close()
    await server.close()
  })
  return async (options) => {
    const context = await browser.newContext({ viewport: SMALL_WINDOW, ...options })
    onTestFinished(() => context.close())
    const errors: Error[] = []
    context.on('weberror', (failure) => errors.push(failure.error()))
    return { page: await context.newPage(), url: server.url, errors }
  }
}

/** A status to answer with, a text in place of the file, or members laid over its JSON. */
export type FileChange = number | string | Record<string, unknown>

/** Changes a file of the project for this page only. Returns the way to put it back. */
export async function changeFile(page: Page, path: string, change: FileChange): Promise<() => Promise<void>> {
  const isFile = (url: URL) => url.pathname === `/${path}`
  await page.route(isFile, async (route) => {
    if (typeof change === 'number') return route.fulfill({ status: change })
    if (typeof change === 'string') return route.fulfill({ body: change })
    const original = await (await route.fetch()).json()
    return route.fulfill({ json: { ...original, ...change } })
  })
  return () => page.unroute(isFile)
}

/** Fails with the boot screen's message when that comes instead. */
export async function waitForGameView(page: Page): Promise<void> {
  const failure = page.locator('main [role="alert"]')
  await page.locator('#qev-player-stage #game-view').or(failure).waitFor({ state: 'attached' })
  if (await failure.isVisible()) throw new Error(`The player did not start: ${await failure.textContent()}`)
}

/** Names a sub-system of the running engine in a script that is sent to the page as text. */
export const systemInPage = (name: keyof typeof QEVEngineSubSystem) =>
  `globalThis.qev?.getSubSystem(${QEVEngineSubSystem[name]})`

/** The running engine's sub-systems, as `evaluate` of the answered handle gets them. */
export async function systemsOf(page: Page) {
  await page.waitForFunction(() => 'qev' in globalThis)
  return page.evaluateHandle((keys) => {
    const engine: QEVEngine = Reflect.get(globalThis, 'qev')
    return {
      archive: engine.getSubSystem(keys.ArchiveSystem),
      history: engine.getSubSystem(keys.HistorySystem),
      settings: engine.getSubSystem(keys.ConfigSystem),
      sound: engine.getSubSystem(keys.SoundSystem),
      variables: engine.getSubSystem(keys.VariableSystem),
    }
  }, QEVEngineSubSystem)
}

export async function waitForLine(page: Page, line: string): Promise<void> {
  await expect.poll(() => page.locator('#app').textContent(), SLOW).toContain(line)
}

/**
 * Advances the story unless the page shows the text, and returns whether it does. Looking and pressing are one step:
 * between two, the line could come and be read past, or the game could fail and its view be gone.
 */
export const readOn = (page: Page, text?: string) =>
  page.locator('#app').evaluate((app, awaited) => {
    if (awaited && app.textContent.includes(awaited)) return true
    // A real key could press the first button of a screen that opens at this moment.
    const press = new KeyboardEvent('keydown', { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true })
    app.querySelector('#game-view')?.dispatchEvent(press)
    return false
  }, text)

/** Reads on until the page shows the text. */
export async function readOnTo(page: Page, text: string): Promise<void> {
  while (!(await readOn(page, text))) await page.waitForTimeout(250)
}

/** A project's own copy of a document of the shell, or the shell's variant of its message box. */
const OPTIONAL_DOCUMENT = /\/ui\/(@|%40)qev\.internal\.default-shell\/|default-shell\/ui\/message-box--\w+\.json/

/** The browser reports every 404 in the console, also where the player only looks whether a file is there. */
export function isOptionalDocumentMissing(message: ConsoleMessage): boolean {
  return /^Failed to load resource.* 404\b/.test(message.text()) && OPTIONAL_DOCUMENT.test(message.location().url)
}
