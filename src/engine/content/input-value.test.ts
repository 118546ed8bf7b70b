import { expect, test } from 'vitest'
import {
  normalizeInputLengthBounds,
  normalizeInputNumberBounds,
  parseInputNumber,
  parseRecordedInputValue,
  resolveInputValueType,
  steppedInputNumber,
} from './input-value'

test.each([
  ['bool', 3, 'bool'],
  ['int', 3, 'number'],
  [undefined, [], 'string'],
])('configured %j over the value %j asks for a %s', (configured, current, type) => {
  expect(resolveInputValueType(configured, current)).toBe(type)
})

test('bounds never contradict each other', () => {
  expect(normalizeInputLengthBounds(9, 4.5)).toEqual({ minLength: 4, maxLength: 4 })
  expect(normalizeInputLengthBounds(-1, 0)).toEqual({ minLength: 0, maxLength: undefined })
  expect(normalizeInputNumberBounds('5', 0)).toEqual({ minValue: 0, maxValue: 5 })
  expect(normalizeInputNumberBounds(5, null)).toEqual({ minValue: 5, maxValue: undefined })
})

test.each([
  [' -1.5e2 ', -150],
  ['0x1f', 31],
  ['-0', 0],
  [' ', undefined],
  ['3 个', undefined],
  ['Infinity', undefined],
])('%j reads as %j', (text, number) => expect(parseInputNumber(text)).toBe(number))

test.each([
  ['0.2', 0.1, 0.3],
  ['x', -1, -1],
  ['9.5', 1, 10],
])('%j stepped by %j is %j', (text, change, next) => {
  expect(steppedInputNumber(text, change, { minValue: undefined, maxValue: 10 })).toBe(next)
})

test.each([
  ['string', ' 12 '],
  ['number', 0.5],
  ['bool', true],
  ['bool', false],
] as const)('a recorded %s comes back as %j', (type, value) => {
  expect(parseRecordedInputValue(String(value), type)).toBe(value)
})
