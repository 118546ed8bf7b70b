import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import {
  clampRenderScaleToTextureSize,
  DEFAULT_GRAPHICS_RENDERING_SETTINGS,
  normalizeGraphicsRenderingSettings,
  resolveRenderScale,
} from './graphics'

const authored = {
  mode: 'fixed',
  fixedScale: 2,
  antialias: false,
  imageSampling: 'pixel',
  effectQuality: { default: 'low' },
}

test('an empty record gives the defaults', () => {
  expect(normalizeGraphicsRenderingSettings({})).toStrictEqual(DEFAULT_GRAPHICS_RENDERING_SETTINGS)
})

test('normalising twice changes nothing', () => {
  const once = normalizeGraphicsRenderingSettings(authored)
  expect(once).toMatchObject({ ...authored, effectQuality: 'low' })
  expect(normalizeGraphicsRenderingSettings(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeGraphicsRenderingSettings, authored)).toEqual([])
})

test('graphics settings take only exact values, and the older stored form', () => {
  const settings = normalizeGraphicsRenderingSettings({ frameRate: { default: 144 }, fixedScale: '2' })
  expect(settings).toMatchObject({ frameRate: 144, fixedScale: 1 })
})

test.each([
  [2.5, undefined, 3],
  [0.75, undefined, 1],
  [0.75, 0.5, 0.75],
])('device pixel ratio %d with minimum %s draws at %d', (ratio, minimum, expected) => {
  expect(resolveRenderScale({ autoMaxScale: 3 }, ratio, 1, minimum)).toBe(expected)
})

test.each([
  [4096, false, 2],
  [1024, false, 1],
  [1024, true, 1024 / 1920],
])('scale 3 under a texture limit of %d (fractions: %s) becomes %d', (limit, fractional, expected) => {
  expect(clampRenderScaleToTextureSize(3, 1920, 1080, limit, fractional)).toBe(expected)
})
