import { expect, test } from 'vitest'
import { BoundedCache } from './bounded-cache'

test('a full cache drops its oldest entry, and replacing an entry drops none', () => {
  const cache = new BoundedCache<string, number>(2)
  for (const [index, key] of ['a', 'b', 'c', 'c'].entries()) cache.set(key, index)
  expect(['a', 'b', 'c'].map((key) => cache.get(key))).toEqual([undefined, 1, 3])
})
