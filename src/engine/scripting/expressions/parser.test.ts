import { expect, test } from 'vitest'
import { tokenize } from './parser'

test('tokens tell their kind and place, and comments are none', () => {
  const tokens = [...tokenize('var("a") /* b */ > 1n && /c/')]
  expect(tokens.map(({ kind }) => kind)).toEqual(['var', '(', 'string', ')', '</>/<=/>=', 'bigint', '&&', 'regexp'])
  expect(tokens[2]).toMatchObject({ value: 'a', start: 4, end: 7 })
})

test('a reserved word written with an escape can be seen before it fails', () => {
  const tokens = tokenize('v\\u0061r("a")')
  expect(tokens.next().value).toMatchObject({ kind: 'var', start: 0, end: 8 })
  expect(() => tokens.next()).toThrow(SyntaxError)
})
