/*
 * Checks which link payloads are read, and in what form, and which are refused with null.
 */
import { expect, test } from 'vitest'
import { decodeDialogueHyperlinkAction } from './hyperlink-action'

const decode = (action: unknown) => decodeDialogueHyperlinkAction(encodeURIComponent(JSON.stringify(action)))

// The second column holds just what decoding changes: trimmed spaces, the slash a normalized
// address gets, and "{}" for absent parameters. Given parameters keep their text.
test.each([
  [{ type: 'external', url: ' https://example.com ' }, { url: 'https://example.com/' }],
  [{ type: 'ui', target: ' ui:map ' }, { target: 'ui:map' }],
  [{ type: 'method', target: 'notes/open' }, { paramsJson: '{}' }],
  [{ type: 'method', target: 'notes/open', paramsJson: '{ "page": 2 }' }, {}],
])('reads %j', (action, changes) => expect(decode(action)).toEqual({ ...action, ...changes }))

// "[]" is valid JSON but no record, and the last row's parameters are an object where text is
// required.
test.each([
  null,
  { type: 'script', target: 'a/b' },
  { type: 'external', url: 'javascript:alert(1)' },
  { type: 'ui', target: ' ' },
  { type: 'method', target: 'a/b/c' },
  { type: 'method', target: 'a/' },
  { type: 'method', target: 'a b/c' },
  { type: 'method', target: 'a/b', paramsJson: '[]' },
  { type: 'method', target: 'a/b', paramsJson: '{' },
  { type: 'method', target: 'a/b', paramsJson: {} },
])('refuses %j', (action) => expect(decode(action)).toBeNull())

// %E0 begins a multi-byte character that never ends, so decodeURIComponent throws.
test('refuses a payload that does not decode', () => expect(decodeDialogueHyperlinkAction('%E0')).toBeNull())
