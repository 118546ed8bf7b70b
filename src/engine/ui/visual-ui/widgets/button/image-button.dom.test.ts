import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import * as React from 'react'
import { expect, test, vi } from 'vitest'

test.each([
  [{ imageHover: 'hover', imagePressed: 'pressed' }, ['hover', 'pressed', 'hover', 'normal']],
  [{ imageHover: 'hover', imagePressed: '' }, ['hover', 'hover', 'hover', 'normal']],
  [{ imagePressed: 'pressed' }, ['normal', 'pressed', 'normal', 'normal']],
])('with %j the pointer is answered by %j', (props, expected) => {
  const { find } = mountTestPage([element('a', 'button', { props: { image: 'normal', ...props } })])
  const body = find('[data-visual-ui-button-body]')
  // React draws a hover later than a press, and only its own `act` waits for both.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const shown = ['pointerover', 'pointerdown', 'pointerup', 'pointerout'].flatMap((type) => {
    React.act(() => void body.dispatchEvent(new MouseEvent(type, { bubbles: true })))
    const opaque = [...body.querySelectorAll('img')].filter(({ style }) => style.opacity === '1')
    return opaque.map((image) => image.getAttribute('src'))
  })
  expect(shown).toEqual(expected)
})

test('a picture that fails is reported until another is chosen', () => {
  const { find, frame, act, controller } = mountTestPage([element('a', 'button', { props: { image: 'one' } })])
  act(() => find('img').dispatchEvent(new Event('error')))
  expect(frame('a').textContent).toBe('图片加载失败')
  act(() => controller.patchElement('a', { props: { image: 'two' } }))
  expect(find('img').getAttribute('src')).toBe('two')
})
