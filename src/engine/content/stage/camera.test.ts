/*
 * Pins the sizes of the derived field lists, so that a change to the camera's defaults shows up
 * here.
 */
import { expect, test } from 'vitest'
import { CAMERA_FIELDS, CAMERA_TWEEN_FIELDS, isCameraTweenField } from './camera'

test('the field lists derived from the defaults include those that have no value at rest', () => {
  expect([CAMERA_FIELDS.length, CAMERA_TWEEN_FIELDS.length]).toEqual([133, 120])
  expect(['focalDistance', 'lutPreset', 'shakeOffsetY'].map(isCameraTweenField)).toEqual([true, false, false])
})
