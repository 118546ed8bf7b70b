import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { BUILD_TARGET } from './build-settings.mjs'

const SUFFIX = process.platform === 'win32' ? '.exe' : ''
const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'chrome'].map((name) => name + SUFFIX)

/** The oldest browser that the player runs in. It can be had for Linux on x64 alone. */
export const OLDEST_CHROMIUM = {
  version: `${BUILD_TARGET.replace('chrome', '')}.0.0`,
  path: fileURLToPath(new URL(`../node_modules/.${BUILD_TARGET}/chromium`, import.meta.url)),
}

/** The browser that tests drive: CHROMIUM_PATH, else the first on PATH. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.flatMap((folder) => NAMES.map((name) => join(folder, name))).find((file) => existsSync(file))
}

/** Draws in software, so that every machine gives the same picture. */
export function launchOptions({ autoplay = true, executablePath = findChromium() } = {}) {
  return {
    executablePath,
    headless: true,
    args: [
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      // Compositing through the software GPU keeps three cores busy for a page that only waits.
      '--disable-gpu-compositing',
      `--autoplay-policy=${autoplay ? 'no-user-gesture-required' : 'document-user-activation-required'}`,
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-quic',
      '--disable-sync',
    ],
  }
}
