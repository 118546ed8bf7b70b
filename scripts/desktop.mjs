// `npm run desktop [-- FOLDER]`: plays a project, by default the sample game, under the stand-in for the desktop shell.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'
import { buildPlayerForHosts } from './hosts/build.mjs'
import { attachDesktopShell } from './hosts/desktop-shell.mjs'
import { attachSteam } from './hosts/desktop-steam.mjs'
import { projectFromArguments } from './project-folder.mjs'
import { servePlayer } from './serve-player.mjs'

/** The page's local storage is kept by port, so it stays the same from one start to the next. */
const PORT = Number(process.env.PORT ?? 4174)
const DATA_DIR = fileURLToPath(new URL('../.desktop-data', import.meta.url))

const project = projectFromArguments()
const executablePath = findChromium()
if (!executablePath) {
  console.error('The desktop window needs Chromium or Chrome: install one on PATH, or name it in CHROMIUM_PATH.')
  process.exit(1)
}

// A game's window offers no translation of the page.
const profile = join(DATA_DIR, 'browser')
await mkdir(join(profile, 'Default'), { recursive: true })
await writeFile(join(profile, 'Default/Preferences'), JSON.stringify({ translate: { enabled: false } }))

const server = await servePlayer(project, { port: PORT, player: await buildPlayerForHosts() })
const browser = await chromium.launchPersistentContext(profile, {
  executablePath,
  headless: false,
  viewport: null,
  // Left out, or the browser would open a window with tabs beside the bare one.
  ignoreDefaultArgs: ['about:blank', '--enable-automation'],
  // The last one keeps the browser's notices about its command line out of the window.
  args: [
    '--app=data:text/html,',
    '--window-size=1280,720',
    '--autoplay-policy=no-user-gesture-required',
    '--test-type',
  ],
})
const page = browser.pages()[0] ?? (await browser.newPage())
const userDataDir = join(DATA_DIR, 'user-data')
const shell = await attachDesktopShell(page, { userDataDir })
attachSteam(page, shell, { userDataDir, conflicts: process.env.STEAM_CONFLICTS?.split(',') })
await page.goto(server.url)
console.log(`\nPlaying ${project}\nSaves are in ${userDataDir}  (closing the window stops)`)

await shell.closed
await browser.close()
await server.close()
