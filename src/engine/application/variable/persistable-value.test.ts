/*
 * Holds the save side and the load side to the same rules. Each awkward value must make the load
 * check throw, while the copy made for a save must pass that check. The last test covers when
 * making the copy warns.
 */
import { expect, test, vi } from 'vitest'
import { clonePersistableVariableSnapshot } from './persistable-snapshot'
import { assertPersistableSaveValue } from './persistable-value'

const sword = { damage: 3 }
const cyclic: Record<string, unknown> = { name: 'ring' }
cyclic.self = cyclic

/**
 * Each row holds a title, the value, a part of the expected error and what the save keeps. For the
 * class instance undefined means that the snapshot has no such entry.
 */
const awkward = [
  ['negative zero', { a: [-0] }, 'v.a[0] 必须是可稳定持久化的有限数字', { a: [0] }],
  ['NaN in a list', [1, Number.NaN, 3], 'v[1] 必须是', [1, null, 3]],
  ['an absent member', { a: undefined, b: 1 }, 'v.a 不支持持久化 undefined 类型', { b: 1 }],
  ['one object twice', [sword, sword], 'v[1] 不能包含重复对象引用', [sword, sword]],
  ['a cycle', cyclic, 'v.self 不能包含循环引用', { name: 'ring' }],
  ['a list with holes', new Array(2), 'v 必须是连续数组', [null, null]],
  ['a class instance', new Date(), 'v 不支持持久化 Date', undefined],
  ['a symbol member', { [Symbol('s')]: 1 }, 'Symbol', {}],
] as const

test.each(awkward)('%s is refused by a load, and so never gets into a save', (_, value, message, saved) => {
  expect(() => assertPersistableSaveValue(value, 'v')).toThrow(message)
  const snapshot = clonePersistableVariableSnapshot([['v', value]], 'slot')
  expect(snapshot.v).toEqual(saved)
  expect(() => assertPersistableSaveValue(snapshot, 'save')).not.toThrow()
})

test('only a real loss is warned of, by the name of the variable', () => {
  const warn = vi.spyOn(console, 'warn')
  // The sword under two names and the absent member pass silently; only the infinity counts as a
  // loss.
  const variables = Object.entries({ gold: Number.POSITIVE_INFINITY, hand: sword, bag: [sword, { a: undefined }] })
  expect(Object.keys(clonePersistableVariableSnapshot(variables, 'slot'))).toEqual(['hand', 'bag'])
  expect(warn.mock.calls).toEqual([[expect.stringContaining('"gold"')]])
})
