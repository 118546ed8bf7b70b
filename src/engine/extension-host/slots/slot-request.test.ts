/*
 * Checks the two pure steps that come before a slot's screen is opened: finding its binding, and
 * turning slot, payload and config into a request. No engine is mounted; small config objects go
 * in and the results are compared directly.
 */
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import { expect, test } from 'vitest'
import { resolveSlotBinding } from './slot-binding'
import { describeSlotRequest } from './slot-request'

const { Input, Loading, Message, Save, Title, Toolbar } = INTERNAL_SYSTEM_SLOT
const SHELL = 'qev.internal.default-shell'

// An empty string counts as no binding, and a shell class becomes the document of the same name if
// a slot has one. The number 7 is dropped, and a slot that is not internal has no default.
test.each([
  [Save, undefined, `ui:@${SHELL}/save-screen`],
  [Save, '', `ui:@${SHELL}/save-screen`],
  [Title, `${SHELL}/title-screen`, `ui:@${SHELL}/title-screen`],
  [Title, `${SHELL}/other`, `${SHELL}/other`],
  [Title, 'town/title-screen', 'town/title-screen'],
  ['town.map', 'ui:map', 'ui:map'],
  ['town.map', 7, undefined],
])('%s configured as %j is bound to %s', (slot, configured, binding) => {
  expect(resolveSlotBinding(slot, { systemBindings: { [slot]: configured } })).toBe(binding)
})

// Undefined means the request leaves the setting open. Input needs `dismissible: true` for that,
// while Message loses it only through `false`.
test.each([
  [Title, {}, false],
  [Loading, {}, false],
  [Toolbar, {}, false],
  [Input, {}, false],
  [Input, { dismissible: true }, undefined],
  [Message, {}, undefined],
  [Message, { dismissible: false }, false],
  [Save, {}, undefined],
])('%s with %j has closeOnContextMenu %s', (slot, payload, expected) => {
  expect(describeSlotRequest(slot, payload, {}, {}).document.closeOnContextMenu).toBe(expected)
})

test('a configured order is completed by the default one, and without one nothing is sorted', () => {
  const ordersUnder = (systemSlotOrder?: string[]) =>
    [Toolbar, Loading, Title, 'town.map'].map(
      (slot) => describeSlotRequest(slot, {}, {}, { systemSlotOrder }).container.sortOrder,
    )
  // The repeated toolbar and the foreign slot drop out. With 11 slots in all, the toolbar at index
  // 0 gets 100 + 11 - 0 = 111 and the title, at index 10, gets 101.
  expect(ordersUnder([Toolbar, 'town.map', Toolbar])).toEqual([111, 110, 101, undefined])
  expect(ordersUnder(['town.map'])).toEqual(Array(4).fill(undefined))
})

test.each([
  [undefined, {}],
  [[1], { payload: [1] }],
  [0, { payload: 0 }],
  [{ mode: 'load' }, { mode: 'load' }],
])('the payload %j reaches the screen as a record of its own', (payload, expected) => {
  const { props } = describeSlotRequest(Save, payload, {}, {})
  expect(props).toEqual(expected)
  expect(props).not.toBe(payload)
})

test('the container of the toolbar leaves presses to the story, whatever is bound to it', () => {
  const passesThrough = (slot: string) => describeSlotRequest(slot, {}, {}, {}).container.pointerEventsPassthrough
  expect([Toolbar, Save].map(passesThrough)).toEqual([true, undefined])
})
