/*
 * Repairs regions on a page of 100 by 60 and compares the whole text, so lines that need no change
 * must come back as they were.
 */
import { expect, test } from 'vitest'
import { repairSpine38AtlasRegions } from './atlas-repair'

const PAGE = '\r\npage.png\r\nsize: 100,60\r\nfilter: Linear,Linear\r\n'

test.each([
  [
    'past the right edge',
    'arm\n  rotate: false\n  xy: 73, 0\n  size: 30,20\n  orig: 30, 20',
    'size: 30,20',
    'size: 27, 20',
  ],
  ['rotated, past the bottom', 'arm\n\trotate: TRUE\n\txy: 0, 40\n\tsize: 30, 70', 'size: 30, 70', 'size: 20, 70'],
  [
    'given as bounds',
    'arm\nrotate: 270\nbounds:90,0,10,20\nleg\nbounds:0,0,5,5',
    'bounds:90,0,10,20',
    'bounds: 90, 0, 10, 10',
  ],
  ['that fits', 'arm\n  xy: 70,40\n  size: 30,20', '', ''],
  ['without a place', 'arm\n  size: 300,20', '', ''],
  ['on a second page without a size', '\nother.png\narm\n  xy: 90,0\n  size: 30,20', '', ''],
])('a region %s', (_, region, line, repaired) => {
  // The repair joins lines with a plain line feed, so the expected page loses its carriage
  // returns.
  expect(repairSpine38AtlasRegions(PAGE + region)).toBe(PAGE.replaceAll('\r', '') + region.replace(line, repaired))
})
