/*
 * Checks that normalizing a pose keeps its valid fields, is stable when repeated and withstands
 * damaged input.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeCharacterPosePatch } from './pose-patch'

const authored = { x: '40', y: '', depth: 0, layer: 1.5, scale: 1.2, rotation: -8, alpha: 3, flipX: false }

test('an empty record gives the defaults: no patch', () => {
  expect(normalizeCharacterPosePatch({})).toBeUndefined()
})

test('normalising twice changes nothing', () => {
  const once = normalizeCharacterPosePatch(authored)
  // The empty `y` and the zero `depth` are gone, 1.5 rounds to 2 and an alpha of 3 is cut to 1.
  // toStrictEqual would also notice a key left with the value undefined.
  expect(once).toStrictEqual({ x: 40, layer: 2, scale: 1.2, rotation: -8, alpha: 1, flipX: false })
  expect(normalizeCharacterPosePatch(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeCharacterPosePatch, authored)).toEqual([])
})
