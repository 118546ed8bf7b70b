/*
 * Checks how `applyParamDefaults` prepares parameters and which warning codes it reports, and
 * which value `listItemDefault` gives a new row field. The cases are mostly tables, so a new rule
 * usually needs just another row.
 */
import { expect, test } from 'vitest'
import { listItemDefault } from './list-params'
import { applyParamDefaults } from './param-defaults'

const item = { amount: { type: 'number', min: 5 } }

// `null` stays because the parameter is no list, and `other` is not added because it has no
// default. `toBe` demands the same object, not an equal copy.
test('parameters with nothing to fill come back as the same record', () => {
  const params = { name: null, extra: 1 }
  expect(applyParamDefaults(params, { name: { type: 'string', default: 'x' }, other: { type: 'string' } })).toBe(params)
})

// The columns are title, declaration, given value, expected value and warning codes. In the third
// row `null` is replaced by the default `[{}]`, whose row is then filled as well, giving `amount`
// 5.
test.each([
  ['a plain default', { type: 'string', default: 'x' }, undefined, 'x', []],
  ['rows lacking a field', { type: 'list', item }, [{}, { amount: 1 }, 7], [{ amount: 5 }, { amount: 1 }, 7], []],
  ['null for a list', { type: 'list', item, default: [{}] }, null, [{ amount: 5 }], ['null-as-missing']],
  ['text for a list', { type: 'list', item }, 'rows', 'rows', ['list-not-array']],
  ['no row declaration', { type: 'list' }, [{}], [{}], ['list-item-invalid']],
  [
    'one faulty field',
    { type: 'list', item: { ...item, at: { type: 'date' } } },
    [{}],
    [{ amount: 5 }],
    ['list-item-invalid'],
  ],
  ['data that cannot be copied', { type: 'data' }, { parse: Number }, { parse: Number }, ['clone-failed']],
])('%s', (_, declaration, value, expected, expectedCodes) => {
  const codes: string[] = []
  const prepared = applyParamDefaults({ p: value }, { p: declaration }, (_param, code) => codes.push(code))
  expect(prepared.p).toEqual(expected)
  expect(codes).toEqual(expectedCodes)
})

test('a method cannot change the declared default through its parameter', () => {
  const declared = { nested: {} }
  const { p } = applyParamDefaults({}, { p: { type: 'data', default: declared } })
  expect(p).toEqual(declared)
  // Equal content in a different object: handing out the declared one would let a method alter the
  // default for later calls.
  expect(p).not.toBe(declared)
})

// In the first row 0 is lowered to -3; in the second 0 is raised to 5 and then lowered to 3.
test.each([
  [{ type: 'number', max: -3 }, -3],
  [{ type: 'number', min: 5, max: 3 }, 3],
  [{ type: 'boolean' }, false],
  [{ type: 'enum', options: [{ label: 'A', value: 'a' }] }, 'a'],
  [{ type: 'asset' }, ''],
])('the row field %j starts as %j', (field, expected) => expect(listItemDefault(field)).toBe(expected))
