/*
 * Applies compiled CSS to real elements in a browser and reads their computed styles, since
 * whether the guard beats an authored transition is decided by the cascade.
 */
import { expect, test } from 'vitest'
import { compileVisualUIParagraphReadCustomCss } from './compile'

test('read rows take the authored look, and change at once while motion is instant', () => {
  const { css } = compileVisualUIParagraphReadCustomCss('abc', 'transition: opacity 1s; opacity: 0.5')
  document.body.innerHTML = `<style>${css}</style>
    <div data-paragraph-read-scope="p-abc-7aigaz" data-paragraph-motion="animated">
      <p data-paragraph-read-presentation data-paragraph-read="true" data-paragraph-read-style="true"></p>
      <p data-paragraph-read-presentation data-paragraph-read="false"></p>
    </div>`
  // Computed style objects are live: the reads after the attribute changes see the new state
  // without a second query.
  const [page, read, unread] = [...document.querySelectorAll('div, p')].map((element) => getComputedStyle(element))
  expect([read?.opacity, read?.transitionDuration, unread?.opacity]).toEqual(['0.5', '1s', '1'])
  document.querySelector('div')?.setAttribute('data-paragraph-motion', 'instant')
  expect([page?.opacity, read?.transitionProperty]).toEqual(['1', 'none'])
})
