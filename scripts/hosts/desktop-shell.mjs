// Stands in for the desktop shell around a page that Playwright drives.
import { mkdir } from 'node:fs/promises'
import { resolve } from 'node:path'
import { createFileChannels } from './desktop-files.mjs'
import { installDesktopPage } from './desktop-page.mjs'

const BINDING = '__qevDesktopChannel'

/** @typedef {(...payload: unknown[]) => unknown} ChannelHandler */

/**
 * Makes the page a window of the shell. Call it before the page goes to the player.
 * @param {import('playwright').Page} page
 * @param {{ userDataDir: string }} options
 */
export async function attachDesktopShell(page, { userDataDir }) {
  const folder = resolve(userDataDir)
  await mkdir(folder, { recursive: true })
  const files = createFileChannels(folder)
  const { channels: windowChannels, ...shellWindow } = await createWindow(page, emit)
  const handlers = new Map(Object.entries({ ...files.channels, ...windowChannels }))
  // Sent on macOS only. A browser window obeys the page's `cursor: none`, so there is nothing more to hide.
  handlers.set('game-cursor-native:set-hidden', async () => {})

  /** @type {(channel: string, payload?: unknown) => Promise<void>} */
  async function emit(channel, payload) {
    await page.evaluate(
      ({ target, channel, detail }) => Reflect.get(window, target).dispatchEvent(new CustomEvent(channel, { detail })),
      { target: `${BINDING}Events`, channel, detail: payload },
    )
  }

  await page.exposeBinding(BINDING, async ({ frame }, channel, payload) => {
    try {
      const handler = frame === page.mainFrame() ? handlers.get(channel) : undefined
      if (!handler) throw new Error(`The shell has no channel "${channel}"`)
      return { answer: await handler(...payload) }
    } catch (error) {
      // A thrown error would arrive without its code, by which the page knows a missing file.
      const { message, code } = Object(error)
      return { failure: { message, code } }
    }
  })
  await page.addInitScript(installDesktopPage, {
    binding: BINDING,
    pid: process.pid,
    platform: process.platform,
    // A binding cannot answer synchronously, so these answers are there beforehand.
    syncAnswers: { 'app:getUserDataPathSync': folder },
  })

  return {
    ...shellWindow,
    /** Sends an event to the page. */
    emit,
    /**
     * Adds a channel, or replaces one.
     * @type {(channel: string, handler: ChannelHandler) => void}
     */
    handle: (channel, handler) => void handlers.set(channel, handler),
    /** Settles when the window has closed, by the player's exit or otherwise. */
    closed: new Promise((done) => page.once('close', done)).then(files.closeAll),
  }
}

/**
 * @param {import('playwright').Page} page
 * @param {(channel: string, payload?: unknown) => Promise<void>} emit
 */
async function createWindow(page, emit) {
  const session = await page.context().newCDPSession(page)

  async function isFullscreen() {
    const { bounds } = await session.send('Browser.getWindowForTarget')
    return bounds.windowState === 'fullscreen'
  }

  /** @param {boolean} fullscreen */
  async function setFullscreen(fullscreen) {
    const { windowId } = await session.send('Browser.getWindowForTarget')
    const windowState = fullscreen ? 'fullscreen' : 'normal'
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
    await emit('player-window:fullscreen-changed', { fullscreen })
    return { fullscreen }
  }

  /** @type {Record<string, ChannelHandler>} */
  const channels = {
    'player-window:get-state': async () => ({ fullscreen: await isFullscreen() }),
    'player-window:set-fullscreen': (fullscreen) => setFullscreen(fullscreen === true),
    'player-window:close': () => page.close(),
    async 'capture-page-region'(region) {
      const image = await page.screenshot({ clip: Object(region), caret: 'initial' })
      return `data:image/png;base64,${image.toString('base64')}`
    },
  }
  return { channels, isFullscreen, setFullscreen }
}
