/*
 * Checks the markup of gallery cards and of the pager without real pictures or layout. Image
 * failures are dispatched by hand, and one mounted root is redrawn with new props, so the state a
 * component keeps between draws is tested too.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { mount } from '@engine/testing/rigs/mount'
import { flushSync } from 'react-dom'
import { expect, test, vi } from 'vitest'
import { GalleryLayerStack } from './layer-stack'
import { GalleryPager } from './pager'

const of = {
  el: { id: 'gallery', type: 'cg-gallery', rect: { x: 0, y: 0, w: 100, h: 100 } },
  services: createFakeVisualUIServices().services,
}
/**
 * Each resolver adds a prefix of its own, so a source reveals which of the two produced it.
 */
const services = {
  resolveAssetUrl: (path: string) => `/${path}`,
  resolveGalleryThumbnailUrl: (path: string) => `/thumbs/${path}`,
}
const entry = (...paths: string[]) => ({ layers: paths.map((assetPath) => ({ assetPath })) })

test('a card falls back from the small copy to the picture, and then to a placeholder', () => {
  const { host, find, draw } = mount(<GalleryLayerStack item={entry('a')} services={services} alt="Gate" />)
  const sources = () => [...host.querySelectorAll('img')].map((image) => image.getAttribute('src'))
  // The flush applies the state change of the error handler before the sources are read again.
  const fail = () => flushSync(() => find('img').dispatchEvent(new Event('error')))
  expect(sources()).toEqual(['/thumbs/a'])
  fail()
  expect(sources()).toEqual(['/a'])
  fail()
  expect(sources()).toEqual([])
  expect(find('[role="img"]').getAttribute('aria-label')).toBe('Gate')
  // Both steps run on the same mounted card: going to "b" and back to "a" must forget that "a"
  // failed.
  for (const path of ['b', 'a']) draw(<GalleryLayerStack item={entry(path)} services={services} />)
  expect(sources(), 'it may load the next time').toEqual(['/thumbs/a'])

  draw(<GalleryLayerStack item={entry('b', 'c')} services={services} alt="Sea" />)
  expect(sources()).toEqual(['/thumbs/b', '/thumbs/c'])
  // Only the first layer carries the description, so a screen reader does not announce the card
  // once per layer.
  expect([...host.querySelectorAll('img')].map((image) => image.alt)).toEqual(['Sea', ''])
  // A thumbnail of the entry's own replaces its layers and goes through the ordinary resolver,
  // hence "/t" and not "/thumbs/t".
  draw(<GalleryLayerStack item={{ ...entry('b'), thumbnailImage: 't' }} services={services} quality="thumbnail" />)
  expect(sources()).toEqual(['/t'])
})

test('the pager steps between the first and the last page', () => {
  const onChange = vi.fn()
  const pager = (page: number, totalPages: number, props = {}) => (
    <GalleryPager
      {...{ of, page, totalPages, onChange }}
      accentColor="#e3a64b"
      renderTemplateElement={() => null}
      {...props}
    />
  )
  const { host, draw, find } = mount(pager(0, 1))
  const disabled = () => [...host.querySelectorAll('button')].map((button) => button.disabled)
  expect(host.textContent).toBe('')
  draw(pager(0, 1, { showSinglePage: true }))
  // Pages count from 0 but are shown from 1 with two digits, so page 0 of 1 reads "01 / 01".
  expect(host.textContent).toBe('←01 / 01→')
  expect(disabled()).toEqual([true, true])
  draw(pager(1, 3))
  expect(disabled()).toEqual([false, false])
  // The page comes from the props and the mock redraws nothing, so both clicks start from page 1
  // and ask for 2 and 0.
  find('[aria-label="下一页"]').click()
  find('[aria-label="上一页"]').click()

  draw(pager(11, 12, { presentation: 'numbers' }))
  // Twelve two-digit labels run together, without arrows or a total.
  expect(host.textContent).toBe('010203040506070809101112')
  expect(find('[aria-current="page"]').textContent).toBe('12')
  find('button').click()
  // The third call comes from the first number button, which asks for page 0.
  expect(onChange.mock.calls).toEqual([[2], [0], [0]])
})
