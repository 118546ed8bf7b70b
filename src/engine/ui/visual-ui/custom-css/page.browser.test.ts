/*
 * Mounts pages in a real browser and reads computed styles, to show that the scoped CSS reaches
 * the right box where ids, keyframe names or page scale could mix things up.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

const styled = (id: string, customCss: string) => element(id, 'rect', { style: { customCss } })
const styleOf = (page: ReturnType<typeof mountTestPage>, id: string) => getComputedStyle(page.frame(id, '.vui-css'))

test('two open pages that share an element id keep their own CSS', () => {
  const pages = ['top: 1px', 'left: 2px'].map((css) => mountTestPage([styled('title', css)]))
  expect(pages.map((page) => styleOf(page, 'title').inset)).toEqual(['1px 0px -1px', '0px -2px 0px 2px'])
})

test('elements of one page that share an id keep their own CSS', () => {
  const page = mountTestPage(['top: 1px', 'left: 2px', 'margin: 3px'].map((css) => styled('title', css)))
  // The boxes are taken in document order, because their shared id cannot tell them apart.
  const boxes = [...page.root.querySelectorAll('.vui-css')].map((box) => getComputedStyle(box))
  expect(boxes.map(({ inset, margin }) => [inset, margin])).toEqual([
    ['1px 0px -1px', '0px'],
    ['0px -2px 0px 2px', '0px'],
    ['0px', '3px'],
  ])
})

test('an element plays the keyframes that it defines, and one that defines none borrows them', () => {
  const play = 'animation: fade 1s paused;'
  const page = mountTestPage([
    styled('first', `${play} @keyframes fade { from { opacity: 0.25 } }`),
    styled('second', `${play} @keyframes fade { from { opacity: 0.5 } }`),
    styled('borrower', play),
  ])
  // Paused at its start, each animation shows its `from` opacity. The borrower uses the shared
  // name, where the later definition wins, hence 0.5.
  expect(['first', 'second', 'borrower'].map((id) => styleOf(page, id).opacity)).toEqual(['0.25', '0.5', '0.5'])
})

// Half scale turns 100 into 50; scaling both the CSS and the box would give 25.
test('design pixels shrink with the page exactly once', () => {
  const page = mountTestPage([styled('box', 'width: 100px')], { size: { width: 200, height: 100 } })
  expect(page.frame('box', '.vui-css').getBoundingClientRect().width).toBe(50)
})
