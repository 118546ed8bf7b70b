/*
 * Runs the detail view and the card styles in a real browser, because the results depend on
 * picture decoding, canvas pixels and computed styles. Pictures are painted on the spot and passed
 * as data URLs. The detail tests read the mode and readiness that the view publishes in its data
 * attributes, and wait for decoding by polling.
 */
import { paint } from '@engine/testing/probes/pictures'
import { mount } from '@engine/testing/rigs/mount'
import { expect, test } from 'vitest'
import { paperArchiveFragmentCardClass, springBookGalleryCardClass } from './card-classes'
import { GalleryDetailLayerStack } from './detail-layer-stack'

/**
 * The layers' paths are data URLs already, so resolving one returns it unchanged.
 */
const services = { resolveAssetUrl: (path: string) => path }

function picture(width: number, height: number, color: string): string {
  return paint(width, height, (pen) => {
    pen.fillStyle = color
    pen.fillRect(0, 0, width, height)
  }).toDataURL()
}

/**
 * The box is twice as wide as it is high, so a square picture fitted with "contain" must leave
 * space at both sides.
 */
const detail = (paths: readonly string[], fit?: 'contain') => (
  <div style={{ width: 40, height: 20 }}>
    <GalleryDetailLayerStack
      item={{ layers: paths.map((assetPath) => ({ assetPath })) }}
      {...{ services, fit }}
      optimization="bitmap"
    />
  </div>
)

test('an opened picture is drawn once it is decoded, and at once when it is opened again', async () => {
  const item = [picture(80, 80, '#f00'), picture(20, 20, '#00f')]
  const { find, draw } = mount(detail(item))
  const media = () => find('[data-visual-ui-gallery-detail-media]').dataset
  expect(media().visualUiGalleryDetailReady).toBe('false')
  // Until the layers are decoded, the first one is shown by an ordinary image element.
  expect(find('img').getAttribute('src')).toBe(item[0])
  await expect.poll(() => media().visualUiGalleryDetailMode).toBe('bitmap')

  // Unmounts the view, so that the next draw mounts a new one, which can be ready at once only
  // through what was decoded before.
  draw(null)
  draw(detail(item.slice(0, 1), 'contain'))
  expect(media().visualUiGalleryDetailMode).toBe('bitmap')
  const canvas = find('canvas')
  // Without a canvas or a context this gives an empty array, and the comparison below fails
  // instead of throwing.
  const pixel = (x: number) => [
    ...((canvas instanceof HTMLCanvasElement && canvas.getContext('2d')?.getImageData(x, 10, 1, 1).data) || []),
  ]
  // The 80 by 80 picture shrinks to 20 by 20 and covers x from 10 to 30: x 5 is transparent, x 20
  // is red.
  expect([pixel(5), pixel(20)]).toEqual([
    [0, 0, 0, 0],
    [255, 0, 0, 255],
  ])
})

test('a picture of more layers than the cache keeps is shown whole', async () => {
  // The index in the red channel makes ten different URLs, so no layer can share the cached
  // picture of another.
  const paths = Array.from({ length: 10 }, (_, index) => picture(10, 10, `rgb(${index}, 0, 0)`))
  const { find } = mount(detail(paths))
  await expect
    .poll(() => find('[data-visual-ui-gallery-detail-media]').dataset.visualUiGalleryDetailMode)
    .toBe('bitmap')
})

test('a picture that cannot be loaded is left to an image element', async () => {
  const { find } = mount(detail(['data:image/png,broken']))
  await expect.poll(() => find('[data-visual-ui-gallery-detail-media]').dataset.visualUiGalleryDetailMode).toBe('image')
})

test.each([
  [springBookGalleryCardClass, 'cg-view-label', 'data-visual-ui-gallery-featured'],
  [paperArchiveFragmentCardClass, 'fragment-view-label', 'data-visual-ui-fragment-featured'],
])('a card of the look %s shows its label only while featured', async (className, role, featured) => {
  // An inline opacity normally beats a class rule, so the 0 expected below shows that the class
  // overrides it while the card is not featured.
  const card = (isFeatured: boolean) => (
    <button type="button" className={className} {...{ [featured]: isFeatured }}>
      <div data-visual-ui-template-role={role} style={{ opacity: 0.8 }} />
    </button>
  )
  const { find, draw } = mount(card(false))
  const opacity = () => getComputedStyle(find(`[data-visual-ui-template-role]`)).opacity
  expect(opacity()).toBe('0')
  draw(card(true))
  await expect.poll(opacity).toBe('0.8')
})
