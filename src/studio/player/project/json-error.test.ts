import { expect, test } from 'vitest'
import { findJsonError } from './json-error'

test.each([
  ['{\n  "a": 1,\n}', 3, 1],
  ['{ "a": [1, 2,] }', 1, 14],
  ['{ "a": "x" "b": 2 }', 1, 12],
  ["{ 'a': 1 }", 1, 3],
  ['{ "a": tru }', 1, 8],
  ['{ "a": "x\ny" }', 1, 8],
  ['{ "a": { "b": [null, true, -1.5e3, {}, []] }', 1, 45],
  ['{} // end', 1, 4],
  ['<html>', 1, 1],
  ['', 1, 1],
])('%j stops being JSON in line %i, column %i', (text, line, column) => {
  expect(() => JSON.parse(text)).toThrow()
  expect(findJsonError(text)).toEqual({ line, column })
})
