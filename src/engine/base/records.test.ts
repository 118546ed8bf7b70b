import { expect, test } from 'vitest'
import { deepEqual, deepMerge, dropAbsent } from './records'

test('a merge goes deep, replaces lists and changes neither side', () => {
  const base = { text: { size: 28, shadows: [1, 2] }, name: 'a' }
  const merged = deepMerge(base, { text: { shadows: [3] }, name: undefined })
  expect(merged).toEqual({ text: { size: 28, shadows: [3] }, name: 'a' })
  expect(base.text.shadows).toEqual([1, 2])
})

test('hostile keys reach no prototype', () => {
  const hostile = JSON.parse('{"a":{"__proto__":{"owned":1},"constructor":{"prototype":{"owned":1}}}}')
  expect(JSON.stringify(deepMerge({}, hostile))).toBe('{"a":{}}')
  expect(dropAbsent(hostile).a.owned).toBeUndefined()
})

test.each([
  [{ a: undefined }, {}, true],
  [{}, { a: null }, false],
  [{ a: [1, { b: NaN }] }, { a: [1, { b: NaN, c: undefined }] }, true],
  [[1], [1, undefined], false],
  [{ constructor: undefined }, Object.create(null), true],
])('%j equals %j: %s', (a, b, expected) => {
  expect([deepEqual(a, b), deepEqual(b, a)]).toEqual([expected, expected])
})
