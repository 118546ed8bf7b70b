/*
 * Sends an authored schema through `readProjectDatabase` and then checks the exact issues, in
 * order, that the validator reports. Reader and validator are thus tested together.
 */
import { expect, test } from 'vitest'
import { readProjectDatabase } from './project-database'
import { validateDatabaseDocument } from './validation'

/**
 * Some entries are there to be dropped by the reader: the 7 in `required`, the property `odd`, the
 * `timeline` column and the two nulls.
 */
const AUTHORED_SCHEMA = {
  type: 'object',
  required: ['id', 'name', 7],
  properties: {
    name: { type: ['string', 'null'] },
    sizes: { items: { enum: [1, 2] } },
    box: { additionalProperties: false },
    odd: 'nonsense',
  },
  columns: [
    { key: 'kind', label: 'Kind', type: 'select', options: [{ label: 'Key', value: 'key' }, null] },
    { key: 'price', type: 'number' },
    { key: 'icon', type: 'image' },
    { key: 'sold', type: 'boolean' },
    { key: 'scene', type: 'fragment' },
    { key: 'future', type: 'timeline' },
    null,
  ],
}
const schema = readProjectDatabase({ collections: { items: { schema: AUTHORED_SCHEMA } } }).collections.items?.schema

// An empty price and a null icon count as not filled in. Inside `box` even an `id` is refused, as
// only the one at the root is exempt.
test.each([
  [{ kind: 'key', price: '', icon: null, future: 1, odd: 1, scene: { chapterId: 'c', fragmentId: 'f' } }, []],
  [{ id: ' ' }, ['id id 必须是非空字符串']],
  [{ a: [Infinity], b: undefined }, ['$.a[0] 数字必须是有限值', '$.b 不允许 undefined']],
  [{ a: () => {} }, ['$.a 值必须可序列化为 JSON']],
  [{ name: [] }, ['$.name 类型应为 string | null，实际为 array']],
  [{ sizes: [1, 3] }, ['$.sizes[1] 值不在允许的枚举中']],
  [{ box: { id: 1, toString: 1 } }, ['$.box.id 契约不允许此字段', '$.box.toString 契约不允许此字段']],
  [{ kind: 'door', price: '3' }, ['Kind Kind不在可选项中', 'price price应为数字']],
  [{ icon: 0, sold: 1, scene: {} }, ['icon icon应为文字', 'sold sold应为开关', 'scene scene应为剧情片段']],
])('%j', (fields, expected) => {
  // The valid id and name come first, so that a case can override them.
  const issues = validateDatabaseDocument({ id: 'a', name: 'key', ...fields }, schema)
  expect(issues.map(({ path, message }) => `${path} ${message}`)).toEqual(expected)
})

test('a missing field is named, but never the id', () => {
  expect(validateDatabaseDocument({ id: 'a' }, schema)).toEqual([{ path: '$.name', message: '缺少必填字段' }])
})
