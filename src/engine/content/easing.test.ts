import { CAMERA_EASING_VALUES, OPAnimateEasingType } from '@engine/types/easing'
import { expect, test } from 'vitest'
import { applyCameraEasing, normalizeCameraEasing, resolveEasing } from './easing'

test('every name is a finite curve with exact ends, and only the linear ones are straight', () => {
  for (const name of [...Object.values(OPAnimateEasingType), ...CAMERA_EASING_VALUES]) {
    const curve = resolveEasing(name)
    expect([-1, Number.NaN, 0, 1, 2].map(curve), name).toEqual([0, 0, 0, 1, 1])
    expect(Number.isFinite(curve(0.37)), name).toBe(true)
    expect(curve(0.37) === 0.37, name).toBe(name.startsWith('linear'))
  }
})

test.each([
  ['outBack', 0.5, 1.0876975],
  ['outBack(overshoot = 1.70158)', 0.5, 1.0876975],
  ['inBack', 0.5, -0.0876975],
  ['inOutQuad', 0.75, 0.875],
  ['in', 0.5, 0.5 ** 1.675],
  ['in(p = 3)', 0.5, 0.125],
  ['linear(0, 0.5 25%, 1)', 0.25, 0.5],
  ['steps(steps = 10)', 0.55, 0.5],
  ['steps(0)', 0.5, 0],
  ['easeIn', 0.5, 0.25],
  ['easeInOutCubic', 0.25, 0.0625],
  ['easeOutQuart', 0.5, 0.9375],
  ['constructor', 0.3, 0.3],
])('%s at %f is %f', (name, progress, expected) => expect(resolveEasing(name)(progress)).toBeCloseTo(expected, 7))

test('the camera knows only its own names', () => {
  expect(normalizeCameraEasing('easeOutBounce')).toBe('easeOutBounce')
  expect(normalizeCameraEasing('EaseOutBounce')).toBe('linear')
  expect(normalizeCameraEasing(3, 'easeIn')).toBe('easeIn')
  expect(applyCameraEasing(0.5, 'inQuad')).toBe(0.5)
})
