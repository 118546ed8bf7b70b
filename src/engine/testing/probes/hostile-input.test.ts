/*
 * Tests the probe itself: each row is a normaliser with one planted mistake, for which the probe
 * must list at least one fault.
 */
import { readRecord } from '@engine/content/read'
import { expect, test } from 'vitest'
import { hostileInputFaults } from './hostile-input'

/**
 * A plain object on purpose: looking up `toString` here finds an inherited function instead of
 * undefined.
 */
const kinds: Record<string, number> = { near: 1 }

test.each<[string, (value: unknown) => unknown]>([
  [
    'looks a name up among inherited members',
    (value) => ({
      name: 'near',
      kind: typeof readRecord(value).name === 'string' ? kinds[`${readRecord(value).name}`] : 1,
    }),
  ],
  ['copies members by assignment', (value) => Object.assign({}, readRecord(value))],
  ['lets an infinite number through', (value) => ({ size: typeof value === 'string' ? Number(value) || 0 : 0 })],
  ['edits its input', (value) => Object.assign(readRecord(value), { read: true })],
])('a normaliser that %s is found out', (_, normalize) => {
  expect(hostileInputFaults(normalize, { place: { x: 1 }, name: 'near' })).not.toEqual([])
})
