/*
 * Covers the choices that a camera patch may hold, for the whole camera and for a single object:
 * what is dropped, what is translated and what is clamped.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeCameraPatch, normalizeObjectCameraPatch } from './camera-patch'

const authored = {
  targets: ['characters', 'characters'],
  colorToneMode: 'sepia',
  speedLinesMode: 'vertical',
  speedLinesAngle: 30,
  godrayParallel: 'spotlight',
  lutPreset: 'dusk',
}

test('an empty record gives the defaults: it changes nothing', () => {
  expect([normalizeCameraPatch({}), normalizeObjectCameraPatch({})]).toStrictEqual([{}, {}])
})

test('normalising twice changes nothing', () => {
  const once = normalizeCameraPatch(authored)
  // The authored angle of 30 outranks the 90 that "vertical" implies, so it survives both passes.
  expect(once).toStrictEqual({ ...authored, targets: ['characters'], speedLinesMode: 'directional' })
  expect(normalizeCameraPatch(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeCameraPatch, authored)).toEqual([])
})

// `zoom` vanishes because the normaliser reads no such field, and "ui" is no target. The angle
// "10" is text and does not count, so "vertical" supplies 90; 200 is clamped to 180.
test.each([
  [{ zoom: 2, targets: ['ui'], godrayParallel: 'yes' }, {}],
  [
    { speedLinesMode: 'vertical', speedLinesAngle: '10' },
    { speedLinesMode: 'directional', speedLinesAngle: 90 },
  ],
  [
    { speedLinesMode: 'horizontal', speedLinesAngle: 200 },
    { speedLinesMode: 'directional', speedLinesAngle: 180 },
  ],
  [
    { godrayParallel: 'false', lutPreset: ' dusk ' },
    { godrayParallel: false, lutPreset: ' dusk ' },
  ],
])('the camera patch %j', (value, expected) => expect(normalizeCameraPatch(value)).toStrictEqual(expected))

test('an object patch has no scope and trims its colour table', () => {
  expect(normalizeObjectCameraPatch({ targets: ['scene'], lutPreset: ' dusk ' })).toStrictEqual({ lutPreset: 'dusk' })
})
