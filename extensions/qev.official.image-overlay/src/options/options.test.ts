/*
 * Checks how loose block parameters become overlay options and how position texts become
 * percentages. Each row pairs an input with its expected result, and the two normalizers are
 * called directly, without a screen.
 */
import { expect, test } from 'vitest'
import { normalizeImageOverlayOptions, type OverlayOptions, type OverlayParams } from './options'
import { normalizeImageOverlayPosition } from './position'

// Seconds become rounded milliseconds, so a delay of 0.3333 gives 333. A value of the wrong type
// takes the default, as the text '5' gives a hold of 3000, while a number out of range is clamped:
// 5000 seconds become 3600, or 3,600,000 ms.
test.each<[OverlayParams, Partial<OverlayOptions>]>([
  [{}, { images: [], delayMs: 0, enterMs: 350, holdMs: 3000, exitMs: 250, maxWidth: 100, closeOnClick: true }],
  [
    { image: ' ', gallery: true, image20: 'c', image3: ' b ', image21: 'd' },
    { image: 'b', images: ['b', 'c'] },
  ],
  [
    { image: 'a', gallery: 'true', image2: 'b' },
    { gallery: false, images: ['a'] },
  ],
  [
    { holdDuration: '5', delay: 0.3333, enterDuration: 0.0005 },
    { holdMs: 3000, delayMs: 333, enterMs: 1 },
  ],
  [
    { holdDuration: 5000, exitDuration: -1, delay: Number.NaN },
    { holdMs: 3_600_000, exitMs: 0, delayMs: 0 },
  ],
  [
    { scale: 50, maxWidth: 80 },
    { maxWidth: 50, maxHeight: 50 },
  ],
  [
    { scale: 100, maxWidth: 80 },
    { separateSize: true, maxWidth: 80, maxHeight: 100 },
  ],
  [
    { scale: 100, maxWidth: 80, separateSize: false },
    { maxWidth: 100, maxHeight: 100 },
  ],
  [
    { scale: 3, maxHeight: 2000, separateSize: true },
    { scale: 5, maxWidth: 100, maxHeight: 1000 },
  ],
  [
    { backdropOpacity: 1, modal: 1, closeOnClick: 'false' },
    { backdropOpacity: 0.9, modal: false, closeOnClick: true },
  ],
  [
    { enterEffect: 'Fade', exitEffect: 'blur', anchor: 'middle' },
    { enterEffect: 'scale', exitEffect: 'blur', anchor: 'center' },
  ],
])('the parameters %j give %j', (params, expected) => {
  // Only the options named in a row are compared.
  expect(normalizeImageOverlayOptions(params)).toMatchObject(expected)
})

// Pixels count against 1280 by 720: 320 is 25%, and bottom-36px is 100 - 5 = 95%. One unreadable
// half sends the whole pair to the centre.
test.each([
  [' TOP ', 50, 10, '(50%,10%)'],
  ['(top,left)', 0, 0, '(0%,0%)'],
  [' ( RIGHT, bottom-36px ) ', 100, 95, '(100%,95%)'],
  ['(left+64, top+10%)', 5, 10, '(5%,10%)'],
  ['(320px, 540)', 25, 75, '(25%,75%)'],
  ['(150%, -20)', 100, 0, '(100%,0%)'],
  ['(33.333%, 66.666%)', 33.333, 66.666, '(33.3%,66.7%)'],
  ['(center + 10px, 5%)', 50, 50, '(50%,50%)'],
  ['(10%,20%,30%)', 50, 50, '(50%,50%)'],
  ['(+5%,5%)', 50, 50, '(50%,50%)'],
  ['constructor', 50, 50, '(50%,50%)'],
  [20, 50, 50, '(50%,50%)'],
])('the position %j is at %d, %d', (value, positionX, positionY, position) => {
  expect(normalizeImageOverlayPosition(value)).toEqual({ position, positionX, positionY })
})
