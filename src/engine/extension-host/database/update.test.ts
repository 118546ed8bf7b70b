/*
 * Applies updates to one row and compares either the whole result or the message of the refusal.
 * The row is frozen, so an update that wrote into it directly would throw here.
 */
import { deepFreeze } from '@engine/base/records'
import { expect, test } from 'vitest'
import type { DatabaseUpdate } from '../../../sdk/api/database'
import { applyUpdate } from './update'

const ROW = deepFreeze({ id: 'a', count: 1, tags: ['x', 'y', 'x'], stats: { level: 5 } })

// Empty names in a path are skipped, so `stats..rank` means `stats.rank`. In the last case `$set`
// runs before `$inc` although it is written after it: 10 and then 11.
test.each<[DatabaseUpdate, object]>([
  [{ $set: { 'tags.first': 1, 'stats..rank': 'S' } }, { tags: { first: 1 }, stats: { level: 5, rank: 'S' } }],
  [{ $set: { 'toString.x': 1 } }, { toString: { x: 1 } }],
  [{ $unset: ['stats.level', 'no.such.field'] }, { stats: {} }],
  [{ $inc: { count: 2, gold: 3, 'stats..level': 1 } }, { count: 3, gold: 3, stats: { level: 6 } }],
  [{ $push: { tags: 'z', seen: 1 } }, { tags: ['x', 'y', 'x', 'z'], seen: [1] }],
  [{ $pull: { tags: 'x', seen: 1 } }, { tags: ['y'] }],
  [{ $inc: { count: 1 }, $set: { count: 10 } }, { count: 11 }],
])('%j', (update, changes) => {
  expect(applyUpdate(ROW, update)).toStrictEqual({ ...ROW, ...changes })
})

// `.id` and `id.x` both start at the id once empty names are gone. `JSON.parse` brings in an
// operand that the types would forbid.
test.each<[DatabaseUpdate, string]>([
  [{ $set: { id: 'b' } }, 'id 不允许通过 update 修改'],
  [{ $set: { '.id': 'b' } }, 'id 不允许通过 update 修改'],
  [{ $unset: ['id.x'] }, 'id 不允许通过 update 修改'],
  [{ $inc: { '.': 1 } }, '字段路径不能为空'],
  [{ $set: { count: undefined } }, '值必须可序列化为 JSON'],
  [{ $inc: { tags: 1 } }, 'tags 不是数字，不能使用 $inc'],
  [JSON.parse('{"$inc":{"count":"1"}}'), '增量必须是有限数字'],
  [{ $push: { count: 1 } }, 'count 不是数组，不能使用 $push'],
  [{ $pull: { count: 1 } }, 'count 不是数组，不能使用 $pull'],
  [{ $set: { '__proto__.polluted': 1 } }, '不允许包含 __proto__'],
  [{ $inc: { 'stats.constructor.prototype.polluted': 1 } }, '不允许包含 constructor'],
  [{ $unset: ['__proto__.toString'] }, '不允许包含 __proto__'],
])('%j is refused', (update, message) => {
  expect(() => applyUpdate(ROW, update)).toThrow(message)
  // A new object would inherit `polluted` if a path had reached the shared prototype.
  expect({}).not.toHaveProperty('polluted')
})
