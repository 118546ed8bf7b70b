import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, chromium } from 'playwright'
import { build } from 'vite'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { launchOptions } from '../../scripts/chromium.mjs'
import { attachAndroidHost } from '../../scripts/hosts/android-host.mjs'
import { attachDesktopShell } from '../../scripts/hosts/desktop-shell.mjs'
import { servePlayer } from '../../scripts/serve-player.mjs'

let folder: string
let browser: Browser
let server: Awaited<ReturnType<typeof servePlayer>>

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qev-hosts-'))
  const outDir = join(folder, 'page')
  // `configFile: false` keeps a Vite configuration on disk from being picked up, so the options
  // here are the whole build.
  await build({
    configFile: false,
    root: fileURLToPath(new URL('host-page', import.meta.url)),
    base: './',
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    build: { outDir },
  })
  server = await servePlayer(outDir, { player: outDir })
  browser = await chromium.launch(launchOptions())
})

// The folder goes last: it holds the page that the server delivers and the user data of the
// desktop tests.
afterAll(async () => {
  await browser.close()
  await server.close()
  await rm(folder, { recursive: true })
})

/**
 * `onTestFinished` belongs to the running test, so this can be called only from within one. The
 * page is closed even if the test fails.
 */
async function newPage() {
  const page = await browser.newPage({ viewport: { width: 480, height: 270 } })
  onTestFinished(() => page.close())
  return page
}

async function openDesktop() {
  const page = await newPage()
  const userDataDir = await mkdtemp(join(folder, 'user-'))
  const shell = await attachDesktopShell(page, { userDataDir })
  await page.goto(server.url)
  return { page, shell, userDataDir }
}

test('the desktop shell keeps files in its folder and nowhere else', async () => {
  const { page, userDataDir } = await openDesktop()
  const answers = await page.evaluate(async () => {
    const files = hostPage.adapters.fileSystem
    // Both writes are finished before the reads begin. The bytes 65 and 66 come back as the text
    // `AB`, and a file that was never written reads as null. The refused write is turned into its
    // error code, since a rejection would lose the other answers.
    await files?.writeFileAtomic?.('./game/1.save', '存档')
    await files?.writeFile('game/bytes', new Uint8Array([65, 66]))
    return Promise.all([
      files?.readFile('game/bytes'),
      files?.readFile('game/2.save'),
      files?.writeFile('../escaped', '').catch((error) => error.code),
      hostPage.environment,
    ])
  })
  expect(answers).toMatchObject(['AB', null, 'EACCES', { isDesktopShellPage: true, isBrowser: false }])
  expect(await readdir(join(userDataDir, 'game'))).toEqual(['1.save', 'bytes'])
  expect(await readFile(join(userDataDir, 'game/1.save'), 'utf8')).toBe('存档')
})

test('the desktop shell captures the page, fills the screen, takes new channels and closes', async () => {
  const { page, shell } = await openDesktop()
  expect(await page.evaluate(() => hostPage.capturedSizeAndColor())).toEqual([320, 180, 'blue'])

  await page.evaluate(() => hostPage.gameWindow.setFullscreen(true))
  expect(await shell.isFullscreen()).toBe(true)
  // The screen was filled before this subscription, so the title can become `true` only if a new
  // subscriber is told the current state.
  await page.evaluate(() => void hostPage.gameWindow.subscribeFullscreen((on) => (document.title = `${on}`)))
  await expect.poll(() => page.title()).toBe('true')
  await shell.setFullscreen(false)
  // Read once and without polling: the page must have been told by the time `setFullscreen`
  // resolves.
  expect(await page.title()).toBe('false')

  // The channel is added after the page has loaded, and 21 sent through it comes back as 42.
  shell.handle('double', (number) => Number(number) * 2)
  expect(await page.evaluate(() => hostPage.ipc?.invoke('double', 21))).toBe(42)

  // The timer lets `evaluate` return first; a page that closes during the call would make it
  // reject.
  await page.evaluate(() => void setTimeout(() => window.close()))
  await shell.closed
})

test('the Android host serves its settings, fills the screen, silences the game in the background and ends it', async () => {
  const page = await newPage()
  const android = await attachAndroidHost(page, { serverUrl: server.url })
  // The host has an address of its own, and opening the server's directly would pass it by.
  await page.goto(android.url)
  const settings = await page.evaluate(async () => (await fetch('/assets/shell-config.json')).json())
  expect(settings.pauseInBackground).toBe(true)
  expect(await page.evaluate(() => Object.keys(hostPage.adapters))).toEqual(['screenshot'])
  expect(await page.evaluate(() => hostPage.capturedSizeAndColor())).toEqual([320, 180, 'blue'])

  for (const wanted of [true, false]) {
    await page.evaluate((fullscreen) => hostPage.gameWindow.setFullscreen(fullscreen), wanted)
    expect(await page.evaluate(() => document.fullscreenElement !== null)).toBe(wanted)
  }

  // Told twice that it is in the background, the page must still suspend each kind of sound once,
  // as the list without duplicates shows. A single return then releases them.
  await android.setInBackground(true)
  await android.setInBackground(true)
  expect(await page.evaluate(() => hostPage.suspendedSounds)).toEqual(['BGM', 'BGS', 'SE', 'VOCAL'])
  await android.setInBackground(false)
  expect(await page.evaluate(() => hostPage.suspendedSounds)).toEqual([])

  await page.evaluate(() => void setTimeout(() => hostPage.requestAndroidAppExit()))
  await android.exited
})
