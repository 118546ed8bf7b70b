import { beforeEach, expect, test, vi } from 'vitest'
import { GalleryImagePipeline } from './image-pipeline'

/** An image element whose loading the test ends. */
class FakeImage {
  static started: FakeImage[] = []
  complete = true
  naturalWidth = 100
  naturalHeight = 100
  onload?: () => void
  onerror?: (error: unknown) => void
  #src = ''

  get src() {
    return this.#src
  }

  set src(src: string) {
    this.#src = src
    FakeImage.started.push(this)
  }
}

const started = () => FakeImage.started.map(({ src }) => src).join(' ')

function finish(url: string, size = 100) {
  const image = FakeImage.started.findLast(({ src }) => src === url)
  Object.assign(image ?? {}, { naturalWidth: size, naturalHeight: size })
  image?.onload?.()
}

beforeEach(() => {
  FakeImage.started = []
  vi.stubGlobal('Image', FakeImage)
})

test('two full-size pictures load at a time, and the one that the player opens goes first', async () => {
  const images = new GalleryImagePipeline()
  for (const url of ['a', 'b', 'c', 'd']) void images.loadDetail(url, 'low')
  const opened = images.loadDetail('d', 'high')
  expect(started()).toBe('a b')
  finish('b')
  await expect.poll(started).toBe('a b d')
  finish('d')
  expect(await opened).toBe(true)
  await expect.poll(started).toBe('a b d c')
})

test('a picture that failed is left to plain image elements until it is asked for again', async () => {
  const images = new GalleryImagePipeline()
  const loads = [images.loadDetail('a', 'high'), images.loadDetail('b', 'high')]
  finish('a')
  expect(await loads[0]).toBe(true)
  expect(images.preparedMode(['a', 'b'])).toBe('loading')
  FakeImage.started[1]?.onerror?.('gone')
  expect(await loads[1]).toBe(false)
  expect(images.preparedMode(['a', 'b'])).toBe('image')
  expect(images.preparedImages(['a', 'b'])).toBeUndefined()

  const retried = images.loadDetail('b', 'high')
  expect(images.preparedMode(['a', 'b'])).toBe('loading')
  finish('b')
  expect(await retried).toBe(true)
  expect(images.preparedMode(['a', 'b'])).toBe('bitmap')
  expect(images.preparedImages(['a', 'b'])).toEqual([FakeImage.started[0], FakeImage.started[2]])
})

test('the picture used longest ago goes first: by number, and by size', async () => {
  const images = new GalleryImagePipeline()
  const load = async (url: string, size?: number) => {
    const loaded = images.loadDetail(url, 'high')
    finish(url, size)
    await loaded
  }
  const kept = () => [...'abcdefghijk'].filter((url) => images.preparedMode([url]) === 'bitmap').join('')
  for (const url of 'abcdefgh') await load(url)
  await images.loadDetail('a', 'high')
  await load('i')
  expect(kept()).toBe('acdefghi')
  // More than the whole budget, and still kept: somebody is about to look at it.
  await load('j', 10_000)
  expect(kept()).toBe('j')
})
