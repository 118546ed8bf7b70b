import { expect, test } from 'vitest'
import { galleryImageRules } from './image-rules'

const rect = { x: 0, y: 0, w: 1, h: 1 }
const gallery = (customCss: string, props = {}) => ({
  id: 'cg',
  type: 'cg-gallery',
  rect,
  props,
  children: [{ id: 'part', type: 'rect', rect, style: { customCss } }],
})

test.each([
  ['.imgs { top: 0 } .my-canvas { top: 0 } [srcset] { top: 0 }', {}, true, 'auto'],
  ['[ src$=".png"] { top: 0 }', {}, false, 'auto'],
  ['& > img { top: 0 }', {}, true, 'legacy'],
  ['[role="dialog"] { top: 0 }', {}, true, 'legacy'],
  ['a:nth-child(2) { top: 0 }', {}, true, 'legacy'],
  ['a > * { top: 0 }', {}, true, 'legacy'],
  ['width: calc(2px*3)', {}, true, 'auto'],
  ['& > img { top: 0 }', { detailImageOptimization: 'bitmap' }, true, 'bitmap'],
  ['', { detailImageOptimization: 'legacy' }, false, 'legacy'],
])('CSS %j with %j', (css, props, allowsThumbnails, detailMode) => {
  expect(galleryImageRules(gallery(css, props))).toEqual({ allowsThumbnails, detailMode })
})
