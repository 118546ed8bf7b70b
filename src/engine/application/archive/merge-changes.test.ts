/*
 * Checks `mergeVariables` as a three-way merge: each table row wraps its values as one variable,
 * and a separate test covers play time.
 */
import { PLAY_TIME_VARIABLE } from '@engine/types/variables'
import { expect, test } from 'vitest'
import { mergeVariables } from './merge-changes'

/**
 * The first scene also names the layer's picture, so `album('b', 'a')` differs from `album('a',
 * 'b')` in more than order.
 */
const album = (...scenes: string[]) => ({
  entryId: 'album',
  layers: [{ assetPath: `${scenes[0]}.png` }],
  scenes: scenes.map((sceneId) => ({ sceneId })),
})

// Merged lists start from the stored order and append this page's additions: stored a, c plus own
// b gives a, c, b. Elements without ids, or with repeated ones, make the own list stand whole.
test.each<[string, before: unknown, own: unknown, stored: unknown, merged: unknown]>([
  ['lists that both grew', ['a'], ['a', 'b'], ['a', 'c'], ['a', 'c', 'b']],
  ['lists that both began', undefined, ['a'], ['a', 'b'], ['a', 'b']],
  ['a removal on each side', ['a', 'b', 'c'], ['b', 'c'], ['a', 'b'], ['b']],
  ['scores, whose places matter', [1, 2], [3, 4], [5, 6], [3, 4]],
  [
    'flags, whose places matter',
    [false, false, false],
    [true, false, false],
    [false, false, true],
    [true, false, false],
  ],
  ['a list with the same text twice', ['a'], ['a', 'a'], ['a', 'b'], ['a', 'a']],
  ['a list that grew after another page erased all', ['a'], ['a', 'b'], undefined, ['b']],
  ['an album that both grew', [album('a')], [album('a', 'b')], [album('a', 'c')], [album('a', 'c', 'b')]],
  [
    'an album that both began',
    [],
    [album('a')],
    [album('b')],
    [{ ...album('a'), scenes: [{ sceneId: 'b' }, { sceneId: 'a' }] }],
  ],
  ['rows of a table', { upserts: {} }, { upserts: { a: 1 } }, { upserts: { b: 1 } }, { upserts: { a: 1, b: 1 } }],
  ['a value that only the other page changed', 1, 1, 2, 2],
  ['a value that both changed', 1, 3, 2, 3],
  ['a value that the other page removed', 1, 1, undefined, undefined],
])('%s', (_, before, own, stored, merged) => {
  // Undefined stands for a variable that is absent, not one holding undefined.
  const variablesWith = (value: unknown) => (value === undefined ? {} : { value })
  expect(
    mergeVariables({ before: variablesWith(before), own: variablesWith(own), stored: variablesWith(stored) }),
  ).toEqual(variablesWith(merged))
})

test('of two play times the longer one holds, since open pages count the same seconds', () => {
  const profile = (seconds: number) => ({ [PLAY_TIME_VARIABLE]: seconds })
  // This page added 3 seconds to 5, yet the result is the larger of 8 and 60, not 63.
  expect(mergeVariables({ before: profile(5), own: profile(8), stored: profile(60) })).toEqual(profile(60))
})
