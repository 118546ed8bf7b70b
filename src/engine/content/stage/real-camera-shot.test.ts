/*
 * Checks normalizeRealCameraShot on an empty record, on its own result and on damaged input.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { DEFAULT_REAL_CAMERA_SHOT, normalizeRealCameraShot } from './real-camera-shot'

/**
 * Size 0 rises to 0.1 and headroom -5 to -2. The text '1' is no number to the strict reader, so
 * framing falls back to 0. The missing approach becomes 0.5, and the blank focusId leaves no key.
 */
const authored = {
  size: 0,
  framing: '1',
  headroom: -5,
  aperture: 4,
  subjectId: ' mio ',
  focusId: ' ',
  framingMode: 'screen',
}

test('an empty record gives the defaults', () => {
  expect(normalizeRealCameraShot({})).toStrictEqual(DEFAULT_REAL_CAMERA_SHOT)
})

test('normalising twice changes nothing', () => {
  const once = normalizeRealCameraShot(authored)
  expect(once).toStrictEqual({
    size: 0.1,
    framing: 0,
    headroom: -2,
    approach: 0.5,
    aperture: 4,
    subjectId: 'mio',
    framingMode: 'screen',
  })
  expect(normalizeRealCameraShot(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeRealCameraShot, authored)).toEqual([])
})
