import { expect, test } from 'vitest'
import { parseDataListSource } from './data-list-source'

test.each([
  ['ext:town.items', { kind: 'ext', varName: 'town.items' }],
  ['db:a/b/c', { kind: 'database', extensionId: 'a/b', alias: 'c' }],
  ['ext:', undefined],
  ['database:a/b', { kind: 'database', extensionId: 'a', alias: 'b' }],
  ['db://a/b', { kind: 'database', extensionId: 'a', alias: 'b' }],
  ['db:a/', undefined],
  ['db:/a', undefined],
  ['a/b', undefined],
])('%j', (source, expected) => expect(parseDataListSource(source)).toEqual(expected))
