/*
 * Pins how references split into extension and ui id, and the exact message for each malformed
 * form.
 */
import { expect, test } from 'vitest'
import { resolveUIRef } from './ui-reference'

test('a reference without an extension belongs to the default one', () => {
  expect(resolveUIRef('title-screen', 'x')).toEqual({ extensionId: 'x', uiId: 'title-screen' })
  expect(resolveUIRef('a.b/地图', 'x')).toEqual({ extensionId: 'a.b', uiId: '地图' })
})

// A colon does not separate: "ui:map" is read as one bare id and fails on its characters.
test.each([
  [undefined, 'ui-ref path 不能为空'],
  ['a/b/c', 'ui-ref path 含多个 "/": "a/b/c"'],
  ['/b', 'ui-ref extensionId 段为空: "/b"'],
  ['a/', 'ui-ref uiId 段为空: "a/"'],
  ['a/b c', 'ui-ref uiId 含非法字符: "b c"'],
  ['ui:map', 'ui-ref uiId 含非法字符: "ui:map"'],
])('%j is no reference', (path, message) => expect(() => resolveUIRef(path, 'x')).toThrow(message))
