/*
 * Runs filters and find options over four small rows and joins the ids of the result, so that one
 * short string shows both what was selected and in which order.
 */
import { expect, test } from 'vitest'
import type { DatabaseFilter, DatabaseFindOptions } from '../../../sdk/api/database'
import { applyFindOptions, matchesFilter } from './query'

/**
 * The same field differs in kind between rows: `level` is a number or a text, `tags` a list, a
 * text or a number, and `spot` has its members in another order.
 */
const ROWS = [
  { id: 'a', name: 'key', score: 2, stats: { level: 5 }, tags: ['rare', 'old'], spot: { x: 1, y: 2 } },
  { id: 'b', name: 'Map', score: 9, stats: { level: '5' }, tags: 'rarely', spot: { y: 2, x: 1 } },
  { id: 'c', name: 'coin', tags: 7, note: null },
  { id: 'd', name: 'Bell', score: 2 },
]
const ids = (rows: { id: string }[]) => rows.map(({ id }) => id).join('')

test.each<[DatabaseFilter, string]>([
  [{}, 'abcd'],
  [{ name: undefined }, 'abcd'],
  [{ score: 2, name: 'key' }, 'a'],
  [{ note: null }, 'c'],
  [{ spot: { x: 1, y: 2 } }, 'a'],
  [{ 'tags.0': 'rare' }, ''],
  [{ 'stats.level': { $gte: 3 } }, 'a'],
  [{ score: { $gt: 2, $lte: 9 } }, 'b'],
  [{ name: { $lt: 'd' } }, 'cd'],
  [{ tags: { $contains: 'rare' } }, 'ab'],
  [{ score: { $exists: false } }, 'c'],
  [{ score: { $ne: 2 } }, 'bc'],
  [{ score: { $in: [9, null] } }, 'b'],
  [{ score: { $unknown: 1 } }, 'abcd'],
  [{ toString: { $exists: true } }, ''],
  [{ $and: [] }, 'abcd'],
  [{ $or: [] }, ''],
  [{ $or: [{ id: 'b' }, { $and: [{ score: 2 }, { name: 'Bell' }] }] }, 'bd'],
])('the filter %j selects "%s"', (filter, expected) => {
  expect(ids(ROWS.filter(matchesFilter(filter)))).toBe(expected)
})

// Capitals sort before small letters, hence "dbca" by name. Rows without a score come last
// ascending and first descending. A skip of 2.7 counts as 2, and one of -3 as 0.
test.each<[DatabaseFindOptions, string]>([
  [{ sort: { score: 1 } }, 'adbc'],
  [{ sort: { score: -1, name: 1 } }, 'cbda'],
  [{ sort: { name: 1 } }, 'dbca'],
  [{ sort: { 'stats.level': 1 } }, 'bacd'],
  [{ skip: 2.7 }, 'cd'],
  [{ skip: -3, limit: 1.9 }, 'a'],
  [{ skip: 2, limit: -1 }, ''],
  [{ sort: { score: 1 }, skip: 1, limit: 2 }, 'db'],
])('the options %j give "%s"', (options, expected) => {
  expect(ids(applyFindOptions(ROWS, options))).toBe(expected)
})
