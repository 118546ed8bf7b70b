// Stands in for the Android host app around a page that Playwright drives.

const ASSET_ORIGIN = 'https://appassets.androidplatform.net'
const PLAYER_PATH = '/assets/www/'
const SHELL_CONFIG_PATH = '/assets/shell-config.json'
const EXIT_BINDING = '__qevAndroidExit'

const SHIPPED_SHELL_CONFIG = { keepScreenOn: true, pauseInBackground: true, debug: false }

/**
 * Shows what `serverUrl` serves under the app's asset origin, and gives the page the host object.
 * @param {import('playwright').Page} page
 * @param {{ serverUrl: string, shellConfig?: object, origin?: string }} options
 */
export async function attachAndroidHost(
  page,
  { serverUrl, shellConfig = SHIPPED_SHELL_CONFIG, origin = ASSET_ORIGIN },
) {
  await page.route(`${origin}/**`, async (route) => {
    const { pathname, search } = new URL(route.request().url())
    if (pathname === SHELL_CONFIG_PATH) return route.fulfill({ json: shellConfig })
    if (!pathname.startsWith(PLAYER_PATH)) return route.fulfill({ status: 404 })
    try {
      const response = await route.fetch({ url: serverUrl + pathname.slice(PLAYER_PATH.length) + search })
      await route.fulfill({ response })
    } catch {
      // The page or the server has ended with the request under way.
      await route.abort().catch(() => {})
    }
  })

  const exited = new Promise((done) => page.once('close', () => done(undefined)))
  await page.exposeFunction(EXIT_BINDING, () => page.close())
  await page.addInitScript((binding) => {
    Object.assign(window, { QuorsaAndroidHost: { killCurrentApp: () => void Reflect.get(window, binding)() } })
  }, EXIT_BINDING)

  return {
    url: `${origin}${PLAYER_PATH}index.html`,
    /** Settles when the app has ended. */
    exited,
    /**
     * Sends the app to the background, or brings it back. A driven page is never really hidden, so it is told so.
     * @param {boolean} inBackground
     */
    setInBackground: (inBackground) =>
      page.evaluate((hidden) => {
        Object.defineProperties(document, {
          hidden: { value: hidden, configurable: true },
          visibilityState: { value: hidden ? 'hidden' : 'visible', configurable: true },
        })
        document.dispatchEvent(new Event('visibilitychange'))
      }, inBackground),
  }
}
