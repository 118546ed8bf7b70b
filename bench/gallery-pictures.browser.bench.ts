/*
 * Mounts a gallery page of eight cards and watches which pictures the browser fetches. It first
 * counts full-size pictures loaded while nobody touches a card, then focuses every card and finds
 * how many of those pictures load at the same time. The browser's list of resource timings is the
 * source for both.
 */
import { sleep } from '@engine/base/signals'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'
import { report } from './figures'

const CARD_COUNT = 8
const PICTURE = new URL('../samples/demo/assets/images/scenes/station-platform.webp', import.meta.url).href
/** Longer than the time after which a gallery stops waiting for an idle moment. */
const SETTLED_MS = 1500

/**
 * All cards share one picture file, so the query tells the requests apart: `?small=3` is a
 * thumbnail and `?full=3` the full size.
 */
const pictureRequests = (size: string) =>
  performance.getEntriesByType('resource').filter(({ name }) => name.includes(`?${size}=`))

/** How many of the requests were under way when the busiest of them began. */
function mostAtOnce(requests: readonly PerformanceEntry[]): number {
  const isOpenAt = (time: number) => (entry: PerformanceEntry) =>
    entry.startTime <= time && time < entry.startTime + entry.duration
  // Overlap can only rise when a request begins, so looking at the start times is enough. Spans of
  // 0 to 10, 5 to 15 and 12 to 20 give 1, 2 and 2, hence 2.
  return Math.max(...requests.map(({ startTime }) => requests.filter(isOpenAt(startTime)).length))
}

test('the pictures of a page of cards', async () => {
  // The engine's modules have filled the browser's list.
  performance.clearResourceTimings()
  const makeBitmap = vi.spyOn(window, 'createImageBitmap')
  const entries = Array.from({ length: CARD_COUNT }, (_, index) => ({
    entryId: `scene-${index}`,
    layers: [{ assetPath: `${index}` }],
  }))
  const { container } = mountTestPage([element('gallery', 'cg-gallery', { rect: { x: 0, y: 0, w: 400, h: 200 } })], {
    variables: { 'qev.internal.default-shell.unlockedShared': entries },
    services: {
      resolveAssetUrl: (path) => `${PICTURE}?full=${path}`,
      resolveGalleryThumbnailUrl: (path) => `${PICTURE}?small=${path}`,
    },
  })
  await expect.poll(() => pictureRequests('small').length).toBe(CARD_COUNT)
  await sleep(SETTLED_MS)
  report('galleries: full-size pictures loaded for a page of cards', 'pictures', pictureRequests('full').length)

  for (const card of container.querySelectorAll<HTMLElement>('button')) card.focus()
  // The browser lists a request once it has ended, so with all eight listed their durations are
  // final.
  await expect.poll(() => pictureRequests('full').length).toBe(CARD_COUNT)
  report('galleries: full-size pictures loading at one time', 'pictures', mostAtOnce(pictureRequests('full')))
  report('galleries: display bitmaps made', 'bitmaps', makeBitmap.mock.calls.length)
})
