import { fake } from '@engine/testing/fakes/fake'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import { afterEach, expect, test, vi } from 'vitest'
import { requestAndroidAppExit } from './android-exit'
import { getUserDataPath } from './desktop-fs-adapter'
import type { DesktopIpc } from './desktop-shell'
import { createPlayerGameWindowController } from './game-window'
import { PAGE_CAPTURING_ATTRIBUTE, withPageCaptureOverlaysHidden } from './page-capture-overlays'

afterEach(() => document.body.replaceChildren())

const isCapturing = () => document.documentElement.hasAttribute(PAGE_CAPTURING_ATTRIBUTE)

test('a game that allows no full screen never asks the shell', async () => {
  const invoke = vi.fn()
  const gameWindow = createPlayerGameWindowController(
    { window: { allowFullscreen: false } },
    fake<DesktopIpc>({ invoke }),
  )
  gameWindow.subscribeFullscreen(vi.fn())()
  await gameWindow.setFullscreen(true)
  expect(await gameWindow.getFullscreen()).toBe(false)
  expect(invoke).not.toHaveBeenCalled()
})

test('an unreadable answer of the shell leaves the state that was asked for', async () => {
  const ipc = fake<DesktopIpc>({ invoke: async () => 7 })
  const gameWindow = createPlayerGameWindowController({ window: { allowFullscreen: true } }, ipc)
  expect(await gameWindow.getFullscreen()).toBe(false)
  await gameWindow.setFullscreen(true)
  expect(await gameWindow.getFullscreen()).toBe(true)
})

test('the user data path is kept once the shell has given one', () => {
  expect(getUserDataPath).toThrow('[studio-fs-adapter]')
  const sendSync = vi.fn().mockReturnValueOnce(undefined).mockReturnValueOnce('/data')
  vi.stubGlobal('__QEV_DESKTOP__', { ipc: { sendSync } })
  expect(getUserDataPath).toThrow('app:getUserDataPathSync')
  expect([getUserDataPath(), getUserDataPath()]).toEqual(['/data', '/data'])
})

test.each([
  [96, false],
  [95, true],
])('a capture %i pixels from the edge hides overlays: %s', async (x, hides) => {
  document.body.innerHTML = `<div ${PAGE_CAPTURE_OVERLAY_ATTRIBUTE}></div>`
  const region = { x, y: 100, width: 10, height: 10 }
  expect(await withPageCaptureOverlaysHidden(region, async () => isCapturing())).toBe(hides)
})

test('overlays stay hidden until the last capture has ended, even in failure', async () => {
  document.body.innerHTML = `<div ${PAGE_CAPTURE_OVERLAY_ATTRIBUTE}></div>`
  const region = { x: 0, y: 0, width: 10, height: 10 }
  const first = withPageCaptureOverlaysHidden(region, async () => {})
  const second = withPageCaptureOverlaysHidden(region, () => first.then(() => Promise.reject(isCapturing())))
  await expect(second).rejects.toBe(true)
  expect(isCapturing()).toBe(false)
})

test.each([
  ['is missing', {}],
  ['fails', { QuorsaAndroidHost: { killCurrentApp: () => JSON.parse('') } }],
])('an exit is not reported as accepted when the Android host %s', (_, scope) => {
  expect(requestAndroidAppExit(scope)).toBe(false)
})
