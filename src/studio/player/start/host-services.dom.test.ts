/*
 * Exercises `openHostServices` with a file system in memory and a scripted Steam adapter: where
 * cloud saves live, when they are synchronised, which answers stop the start, how web addresses
 * are opened and when a key is required. The cloud tests share `openUnderSteam`, which gives them
 * the opening and a running count of sync requests.
 */
import { fake } from '@engine/testing/fakes/fake'
import { MemoryFileSystem } from '@engine/testing/fakes/memory-file-system'
import type { ScreenshotAdapter } from '@engine/types/host'
import type { SteamAdapter, SteamRequest, SteamResponse } from '@engine/types/steam'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openHostServices } from './host-services'

function openUnderSteam(prepared: SteamResponse) {
  // One answer serves all requests, `storage.prepare` as well as the later `cloud.sync`.
  const request = vi.fn(async (_: SteamRequest) => prepared)
  const opening = openHostServices(
    'demo',
    { enabled: true, appId: '1', cloud: true },
    {
      screenshot: fake<ScreenshotAdapter>(),
      fileSystem: new MemoryFileSystem(),
      steam: fake<SteamAdapter>({ request }),
    },
  )
  // `opening` is handed over unawaited, so that a test can also expect it to fail.
  return { opening, syncs: () => request.mock.calls.filter(([{ type }]) => type === 'cloud.sync').length }
}

test("cloud saves live in the host's folder, and changes in a row are synchronised once, and at the latest when the page goes", async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { opening, syncs } = openUnderSteam({ status: 'ok', data: { gameDataDir: '/cloud' } })
  const { storage, adapters } = await opening
  expect(storage.game_data_dir).toBe('/cloud')
  await adapters.FileSystem?.writeFileAtomic?.('1.save', 'text')
  vi.advanceTimersByTime(900)
  await adapters.FileSystem?.deleteFile('1.save')
  vi.advanceTimersByTime(900)
  // By now 1800 ms have passed since the write and 900 ms since the delete, and nothing has been
  // sent. Running out the timers then sends one request for both changes.
  expect(syncs()).toBe(0)
  vi.runAllTimers()
  expect(syncs()).toBe(1)

  await adapters.FileSystem?.writeFileAtomic?.('2.save', 'written as the game is left')
  window.dispatchEvent(new Event('beforeunload'))
  // Leaving sends the waiting request without any timer having run. The second event and the
  // leftover timers find no new change, so the count stays at 2.
  expect(syncs()).toBe(2)
  window.dispatchEvent(new Event('beforeunload'))
  vi.runAllTimers()
  expect(syncs()).toBe(2)
})

// Either half of a good answer is not enough: the first names a folder without being `ok`, the
// second is `ok` without a folder.
test.each<SteamResponse>([{ status: 'failed', data: { gameDataDir: '/cloud' } }, { status: 'ok' }])(
  'the game does not start on a cloud folder answered as %j',
  async (answer) => {
    await expect(openUnderSteam(answer).opening).rejects.toThrow('steam-storage-prepare-failed')
  },
)

test('only web addresses are opened, and they learn nothing of the game', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null)
  const { ExternalUrl } = (await openHostServices('demo', undefined)).adapters
  await expect(ExternalUrl?.openExternal('javascript:alert(1)')).rejects.toThrow()
  await ExternalUrl?.openExternal(' https://example.test ')
  // The refused address never reached `window.open`. The other one arrives trimmed and normalised
  // with a trailing slash, and the window features withhold both the opener and the referrer.
  expect(opened.mock.calls).toEqual([['https://example.test/', '_blank', 'noopener,noreferrer']])
})

test('a build without a key refuses the files of the desktop, and still plays in a browser', async () => {
  vi.stubEnv('VITE_AES_KEY_START', '')
  onTestFinished(() => void vi.unstubAllEnvs())
  const desktop = { screenshot: fake<ScreenshotAdapter>(), fileSystem: new MemoryFileSystem() }
  await expect(openHostServices('demo', undefined, desktop)).rejects.toThrow('VITE_AES_KEY_START')
  // The same adapters without a file system need no key, as nothing is written to files.
  await expect(openHostServices('demo', undefined, { screenshot: desktop.screenshot })).resolves.toBeDefined()
})
