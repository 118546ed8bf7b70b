/*
 * Checks the CG gallery where real layout and scrolling are needed: which cards hold content while
 * a long list scrolls, and how large the opened picture is. openGallery mounts one gallery on a
 * page at half scale, with an entry for each cover it is given.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'

const PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="4" height="2"/>'

function openGallery(coverImages: readonly string[], props = {}) {
  // Titles count from 0, so the last of 100 entries is 第 99 张.
  const entries = coverImages.map((coverImage, index) => ({
    entryId: `cg-${index}`,
    title: `第 ${index} 张`,
    coverImage,
  }))
  return mountTestPage([element('cg', 'cg-gallery', { rect: { x: 0, y: 0, w: 400, h: 200 }, props })], {
    variables: { 'qev.internal.default-shell.unlockedShared': entries },
    size: { width: 200, height: 100 },
  })
}

test('a long scrolling gallery holds the pictures near the view, and missing ones do not keep it from showing', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const pictures = ['data:image/png,missing', ...Array(98).fill(PICTURE), 'data:image/png,missing']
  const { root, find, container } = openGallery(pictures, { navigationMode: 'scroll', cols: 4, rows: 2 })
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  // A card away from the view stays in the grid as an empty button, so counting the filled ones
  // tells how many pictures are held.
  const drawnCards = () => container.querySelectorAll('.vui-cg-card:not(:empty)').length
  // At most three screens of 4 × 2 cards, which is 24 of the 100.
  await expect.poll(drawnCards).toBeLessThanOrEqual(3 * 8)
  const last = find('.vui-cg-card:last-of-type')
  expect([last.ariaLabel, last.childElementCount]).toEqual(['第 99 张', 0])

  // Far beyond the end; the browser clamps it to the last row.
  find('[data-visual-ui-scroll-container]').scrollTop = 1e6
  await expect.poll(() => last.childElementCount).toBeGreaterThan(0)
  // The bound still holds after the jump, so the cards left behind must have dropped their
  // content.
  expect(drawnCards()).toBeLessThanOrEqual(3 * 8)
  expect(root.dataset.visualUiAssets).toBe('ready')
})

test('the opened picture fills the page, at the scale of the page', () => {
  const { root, find, click } = openGallery([PICTURE], { detailOverlayPadding: 40 })
  click(find('.vui-cg-card'))
  // Copied into a plain object, since toEqual compares own fields and those of a DOMRect are
  // getters on its prototype.
  const boxOf = (target: HTMLElement) => {
    const { x, y, width, height } = target.getBoundingClientRect()
    return { x, y, width, height }
  }
  const page = boxOf(root)
  expect(boxOf(find('.vui-cg-detail-canvas'))).toEqual(page)
  // The page is shown at half its design size.
  expect(boxOf(find('.vui-cg-detail-template'))).toEqual({ x: page.x + 20, y: page.y + 20, width: 160, height: 60 })
})
