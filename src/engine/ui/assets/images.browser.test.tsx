import { mount } from '@engine/testing/rigs/mount'
import { expect, onTestFinished, test, vi } from 'vitest'
import { ImageCache } from './image-cache'
import { VISUAL_UI_ASSET_TIMEOUT_MS } from './timeout'
import { useDialogueImageReadiness } from './use-dialogue-image-readiness'

const BROKEN = 'data:image/png,broken'
const picture = (name: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" id="${name}" width="5" height="5"/>`)}`

const Status = ({ urls }: { urls: string[] }) => useDialogueImageReadiness(urls)

test('requests share a load, and a failed one is tried anew', async () => {
  const cache = new ImageCache()
  const first = cache.loadImage(BROKEN)
  expect(cache.loadImage(BROKEN)).toBe(first)
  await expect(first).rejects.toThrow(`Visual UI image failed to load: ${BROKEN}`)
  const retried = cache.loadImage(BROKEN)
  expect(retried).not.toBe(first)
  await expect(retried).rejects.toThrow()
})

test('an image that takes too long fails', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const loaded = new ImageCache().loadImage(picture('slow'))
  vi.advanceTimersByTime(VISUAL_UI_ASSET_TIMEOUT_MS)
  await expect(loaded).rejects.toThrow('failed to load')
})

test.each([
  { entries: 3, bytes: Infinity },
  { entries: Infinity, bytes: 300 },
])('a cache of %o forgets the least recent image that nobody retains', async (bounds) => {
  const cache = new ImageCache(bounds)
  const load = async (names: string) => {
    for (const name of names) await cache.loadImage(picture(name))
    return [...'abcde'].filter((name) => cache.isReady(picture(name))).join('')
  }
  const releaseFirst = cache.retain([picture('a')])
  const releaseSecond = cache.retain([picture('a')])
  releaseFirst()
  expect(await load('abcbd')).toBe('abd')
  releaseSecond()
  expect(await load('e')).toBe('bde')
})

test('the text soon shows without late images, also when speakers with boxes of their own take turns', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())
  // It never tells that it has loaded.
  vi.stubGlobal('Image', class {})
  const { host, draw } = mount(null)
  for (const name of ['ann', 'bob', 'ann']) {
    draw(<Status urls={[`${name}-late.png`]} />)
    await vi.advanceTimersByTimeAsync(1200)
  }
  await expect.poll(() => host.textContent).toBe('late')
})

test('the dialogue box waits for its images, and a failure lasts until it names others', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { host, draw } = mount(<Status urls={['']} />)
  expect(host.textContent).toBe('ready')

  draw(<Status urls={[picture('box'), BROKEN]} />)
  expect(host.textContent).toBe('loading')
  await expect.poll(() => host.textContent).toBe('error')
  draw(<Status urls={[BROKEN, picture('box'), BROKEN]} />)
  expect(host.textContent).toBe('error')
  expect(warn).toHaveBeenCalledOnce()

  draw(<Status urls={[picture('name')]} />)
  expect(host.textContent).toBe('loading')
  await expect.poll(() => host.textContent).toBe('ready')
})
