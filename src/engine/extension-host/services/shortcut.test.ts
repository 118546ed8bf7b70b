/*
 * Checks that parsing and then formatting gives one canonical text, and that a malformed shortcut
 * is refused with a fitting message.
 */
import { expect, test } from 'vitest'
import { formatShortcut, parseShortcut } from './shortcut'

// "Alt++1" splits into "Alt", "" and "1", and the empty piece is dropped.
test.each([
  ['Meta+Shift+Ctrl+KeyK', 'Ctrl+Shift+Meta+KeyK'],
  ['Ctrl + K', 'Ctrl+KeyK'],
  ['Alt++1', 'Alt+Digit1'],
  ['F12', 'F12'],
  ['MouseBack', 'MouseBack'],
])('%j is %j', (text, canonical) => {
  expect(formatShortcut(parseShortcut(text))).toBe(canonical)
})

test.each([
  [null, '不能为空: null'],
  ['+K', '不能以 + 开头'],
  ['Ctrl+', '不能以 + 结尾'],
  [' + ', '字符串非法'],
  ['Ctrl+Shift', '缺少主键: Ctrl+Shift'],
  ['Ctrl+Ctrl+K', '修饰键重复'],
  ['K+Ctrl', '主键必须在末尾: K+Ctrl'],
  ['Ctrl+ShiftLeft', '未知主键: "ShiftLeft" (in "Ctrl+ShiftLeft")'],
])('%j is refused', (text, message) => {
  expect(() => parseShortcut(text)).toThrow(message)
})
