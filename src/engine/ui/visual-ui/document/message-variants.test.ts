/*
 * Checks how message box variants are named and how a mode is forced onto a document.
 */
import { deepFreeze } from '@engine/base/records'
import { expect, test } from 'vitest'
import {
  enforceVisualUIMessageMode,
  parseVisualUIMessageVariantName,
  visualUIMessageVariantBinding,
} from './message-variants'

// Just the last suffix is taken off, so a base name may itself end in one. A suffix with nothing
// before it names no variant.
test.each([
  ['box--alert', { baseFileName: 'box', mode: 'alert' }],
  ['box--alert--confirm', { baseFileName: 'box--alert', mode: 'confirm' }],
  ['--alert', undefined],
  ['box', undefined],
])('the file name %j', (name, expected) => expect(parseVisualUIMessageVariantName(name)).toEqual(expected))

test('only the binding of a document has variants', () => {
  const variants = ['ui:box', 'ui:', 'town/box'].map((binding) => visualUIMessageVariantBinding(binding, 'alert'))
  expect(variants).toEqual(['ui:box--alert', 'ui:', 'town/box'])
})

// The input is frozen, so the mode must be set on a copy, and the strict comparison would reveal a
// mode added to the group.
test('the mode reaches a nested message box of the copy, and nothing else', () => {
  const rect = { x: 0, y: 0, w: 1, h: 1 }
  const group = (props: Record<string, unknown>) => ({
    elements: [{ id: 'g', type: 'group', rect, children: [{ id: 'm', type: 'message-box', rect, props }] }],
  })
  const enforced = enforceVisualUIMessageMode(deepFreeze(group({ title: '提示', mode: 'alert' })), 'confirm')
  expect(enforced).toStrictEqual(group({ title: '提示', mode: 'confirm' }))
})
