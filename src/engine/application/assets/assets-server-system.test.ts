/*
 * Runs a real QEVAssetsServerSystem inside a test engine and checks what it makes of a path: an
 * address, the content of a file or a texture. The network, the desktop bridge and the page's own
 * location are replaced by global stubs, which have to be in place before the call that reads
 * them; afterEach takes them away again. Patch server lookups go through the stubbed
 * XMLHttpRequest, whose record of probed addresses shows how often the server was asked.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { EngineConfig } from '@engine/types/engine-config'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { PICTURE_PRELOAD_TIMEOUT_MS, QEVAssetsServerSystem } from './assets-server-system'

/**
 * Packaged files are named by 32 hexadecimal digits, here 'ab' sixteen times. Folders in front of
 * such a name are dropped, as the row with old\place shows.
 */
const HASHED = `images/${'ab'.repeat(16)}.png`
const OTHER_HASHED = `images/${'cd'.repeat(16)}.png`

/**
 * Settings left out of config fall back to those of the test engine, where the asset server
 * answers as /assets/ in the tests below.
 */
function setUp(config: Partial<EngineConfig> = {}) {
  const { engine } = createTestEngine({ config, parts: { AssetsServerSystem: (e) => new QEVAssetsServerSystem(e) } })
  return { engine, assets: engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem) }
}

/** Returns the list of the addresses probed so far. */
function serveHeads(...existing: string[]): string[] {
  const probed: string[] = []
  class HeadRequest {
    status = 0
    open(_method: string, url: string) {
      probed.push(url)
      // The status is known as soon as the request is opened, and send does nothing, so the answer
      // must be read without waiting for an event.
      this.status = existing.includes(url) ? 200 : 404
    }
    send() {}
  }
  vi.stubGlobal('XMLHttpRequest', HeadRequest)
  return probed
}

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

describe('addresses', () => {
  test.each([
    ['assets/', '/images/a.png', 'assets/images/a.png'],
    ['/', 'images/a.png', '/images/a.png'],
    ['', 'images/a.png', '/images/a.png'],
    ['local:///', 'a.png', 'local:///a.png'],
    ['/s/', 'https://cdn.test/a.png ', 'https://cdn.test/a.png'],
    ['/s/', '//cdn.test/a.png', '//cdn.test/a.png'],
    ['/s/', 'C:/a.png', '/s/C:/a.png'],
    ['/s/', `old\\place/${HASHED}`, `/s/${HASHED}`],
    ['/s/', 'builtin-transition-rules/mask-45.png', '/s/builtin-transition-rules/mask-45.png'],
  ])('server %j and path %j give %j', (assets_server, path, url) => {
    expect(setUp({ assets_server }).assets.getURL(path)).toBe(url)
  })

  test.each([
    ['https://game.test/a.png', false],
    ['//cdn.test/a.png', false],
    ['https://patch.test/a.png', false],
    ['images/a.png', false],
    ['data:image/png;base64,', false],
    ['Sea: a calm day', false],
    [' https://foreign.test/a.png', true],
    ['//foreign.test/a.png', true],
    ['\\\\foreign.test/a.png', true],
    ['http:foreign.test/a.png', true],
    ['file://foreign.test/a.png', true],
  ])('%j is foreign: %s', (text, expected) => {
    // Makes game.test the player's own host, which is why the first address in the table is not
    // foreign although no server is configured there.
    vi.stubGlobal('location', new URL('https://game.test/play/'))
    const { assets } = setUp({ assets_server: 'https://cdn.test/v1/', patch_assets_server: 'https://patch.test/' })
    expect(assets.isForeignAddress(text)).toBe(expected)
  })

  test.each([
    ['Assets\\Images\\BG.png', HASHED],
    ['/images//bg.png', HASHED],
    ['characters/old/cafe\u0301.png', OTHER_HASHED],
    [`somewhere/${OTHER_HASHED}`, OTHER_HASHED],
    ['images/Unknown.png', 'images/Unknown.png'],
    ['constructor', 'constructor'],
  ])('the path map takes %j to %j', (path, packaged) => {
    // The keys are lower case and the accent is one composed character, so a path has to be
    // brought to that form before the lookup. The row 'constructor' guards against taking a
    // property that every object inherits for an entry of the map.
    const { assets } = setUp({ pathToHash: { 'images/bg.png': HASHED, 'caf\u00e9.png': OTHER_HASHED } })
    expect(assets.getURL(path)).toBe(`/assets/${packaged}`)
  })

  test("a built-in rule image is the player's own file, whatever the patch server has", () => {
    // No address exists here, and yet the list must stay empty: the image has to be settled before
    // the patch server is asked at all.
    const probed = serveHeads()
    const { assets } = setUp({ patch_assets_server: '/patch/' })
    expect(assets.getURL('builtin-transition-rules/mask-05.png')).toContain(
      'application/assets/transition-rules/mask-05.png',
    )
    expect(probed).toEqual([])
  })

  test('the patch server is asked once for each file, until a server changes', () => {
    const probed = serveHeads(`/patch/${HASHED}`)
    const { assets, engine } = setUp({ patch_assets_server: '/patch/', pathToHash: { 'a.png': HASHED } })
    // Four lookups but two files: both spellings of a.png lead to the same hashed name, and b.png
    // is asked for twice. A 404 is remembered just as a hit is, hence two probes.
    const urls = ['a.png', 'A.PNG', 'b.png', 'b.png'].map((path) => assets.getURL(path))
    expect(urls).toEqual([`/patch/${HASHED}`, `/patch/${HASHED}`, '/assets/b.png', '/assets/b.png'])
    expect(probed).toHaveLength(2)

    // The configuration is changed in place, without telling the system. An address remembered for
    // the former server must not be returned.
    engine.getConfig().assets_server = '/moved/'
    expect(assets.getURL('b.png')).toBe('/moved/b.png')
  })

  test.each([
    ['Plain.png', '/assets/thumbs/plain.webp'],
    ['self.png', '/patch/self.png'],
    ['far.png', 'https://cdn.test/far.webp'],
    ['patched.png', '/patch/thumbs/patched.webp'],
    ['stale.png', undefined],
    ['unlisted.png', undefined],
  ])('the gallery thumbnail of %s is %s', (path, url) => {
    // The patch server has a newer stale.png but no thumbnail for it. The one on the main server
    // would show the former picture, so the result is undefined.
    serveHeads('/patch/self.png', '/patch/patched.png', '/patch/thumbs/patched.webp', '/patch/stale.png')
    const variants = {
      'plain.png': 'thumbs/plain.webp',
      'self.png': 'assets/Self.png',
      'far.png': ' https://cdn.test/far.webp',
      'patched.png': 'thumbs/patched.webp',
      'stale.png': 'thumbs/stale.webp',
    }
    const { assets } = setUp({ patch_assets_server: '/patch/', galleryThumbnails: { version: 1, variants } })
    expect(assets.getGalleryThumbnailURL(path)).toBe(url)
  })
})

describe('data', () => {
  test.each(['toPlainText', 'toArrayBuffer', 'toJSON', 'toBase64', 'toDataURL'] as const)(
    '%s never hands out an error page as the file',
    async (operation) => {
      const logged = muteConsole('error')
      // The body is valid JSON on purpose. Without a look at the status, toJSON would return the
      // text as if it were the file.
      vi.stubGlobal('fetch', async () => new Response('"not found"', { status: 404 }))
      await expect(setUp().assets[operation]('a.json')).rejects.toThrow('404')
      // toDataURL works through toBase64, and still the failure may be logged just once.
      expect(logged).toHaveBeenCalledOnce()
    },
  )

  test('a data address has the type of the path as given and all the bytes of a large file', async () => {
    // Values wrap at 256, so every byte value occurs. At this size, passing all bytes as arguments
    // of one call could exceed the engine's limit.
    const bytes = Uint8Array.from({ length: 300_000 }, (_, index) => index)
    vi.stubGlobal('fetch', async () => new Response(bytes))
    // The mapped address ends in .png, so the expected image/x-icon can come only from the path as
    // given.
    const { assets } = setUp({ pathToHash: { 'hand.cur': HASHED } })
    expect(await assets.toDataURL('hand.cur')).toBe(`data:image/x-icon;base64,${Buffer.from(bytes).toString('base64')}`)
  })

  test('a local address is read from the desktop, without the bytes around the file', async () => {
    const pool = new TextEncoder().encode('xx{"a":1}xx')
    // Gives a view of bytes 2 to 8 in a pool of 11. Code that took the underlying buffer would get
    // 11 bytes instead of 7, and the xx would break the JSON. The path matches only once %20 has
    // been decoded.
    const readFile = async (path: string) => (path === 'C:/my game/a.json' ? pool.subarray(2, 9) : pool)
    vi.stubGlobal('__QEV_DESKTOP__', { fs: { readFile } })
    const { assets } = setUp({ assets_server: 'local:///C:/my%20game/' })
    expect(await assets.toJSON('a.json')).toEqual({ a: 1 })
    expect((await assets.toArrayBuffer('a.json')).byteLength).toBe(7)
  })
})

test('a picture that never comes does not keep the next ones from being loaded ahead', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const warn = muteConsole('warn')
  // An image without any behaviour reports neither success nor failure, so each load stays open
  // until its time is up.
  vi.stubGlobal('Image', class {})
  const { assets } = setUp({ assets_server: 'https://silent.test/' })
  const endings: string[] = []
  for (const name of ['a.png', 'b.png', 'c.png']) {
    void assets.fetchAhead(() => assets.toTexture(name, { usage: 'preload' })).then(() => endings.push(name))
  }
  // The first two loads start together and end here. Only then does c.png set out, with its own
  // full time still ahead, so it is missing from the endings.
  await vi.advanceTimersByTimeAsync(PICTURE_PRELOAD_TIMEOUT_MS)
  expect(endings).toEqual(['a.png', 'b.png'])
  expect(warn).toHaveBeenCalledTimes(2)
})

test('destroying runs every disposer once, past a failing one, and a late one at once', () => {
  muteConsole('warn')
  const { assets } = setUp()
  const ran: string[] = []
  // Registered first, so that 'kept' runs only if the loop goes on after the error.
  assets.registerDestroyDisposer(() => {
    throw new Error('broken')
  })
  assets.registerDestroyDisposer(() => ran.push('kept'))
  // The call at the end uses the returned function at once and takes the disposer out again.
  assets.registerDestroyDisposer(() => ran.push('removed'))()
  assets.destroy()
  assets.destroy()
  assets.registerDestroyDisposer(() => ran.push('late'))
  expect(ran).toEqual(['kept', 'late'])
})
