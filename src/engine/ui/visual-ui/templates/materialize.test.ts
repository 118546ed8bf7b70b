/*
 * Checks how sub-templates are filled from a table of tokens, how roles and markers bind content,
 * and how a toolbar button finds its action. The content and role cases run on frozen templates,
 * so writing to the stored element would throw.
 */
import { deepFreeze } from '@engine/base/records'
import { templateElement } from '@engine/testing/fixtures/templates'
import { expect, test } from 'vitest'
import { visualUIToolbarTemplateAction } from './bindings'
import { materializeVisualUISubTemplate, materializeVisualUISubTemplateElement } from './materialize'

/**
 * The value of "slot.text" holds a replacement pattern of String.replace and a token of its own;
 * both must come out literally. "slot.image" is a key without a value, which differs from a
 * missing key: it gives an empty text.
 */
const tokens = {
  'slot.index': '07',
  'slot.text': '$& {{slot.index}}',
  'slot.image': undefined,
  'message.title': '提示',
}

// An explicit binding marker beats the role, and an empty one switches the role's binding off. In
// records the values are filled but the keys stay as typed.
test.each([
  ['a token inside a text', 'text', { text: '#{{slot.index}}' }, { text: '#07' }],
  ['a value is inserted as it is', 'text', { text: '> {{slot.text}}' }, { text: '> $& {{slot.index}}' }],
  [
    'unknown tokens stay for the game’s variables',
    'text',
    { text: '{{hp}} {{toString}}' },
    { text: '{{hp}} {{toString}}' },
  ],
  ['a sole token that nobody provides stays', 'text', { text: '{{entry.text}}' }, { text: '{{entry.text}}' }],
  ['a sole token binds the whole content', 'text', { text: ' {{slot.index}} ' }, { text: '07' }],
  ['an absent value is empty', 'image', { asset: '{{slot.image}}' }, { asset: '' }],
  [
    'the binding marker beats typed text',
    'image',
    { asset: 'a.png', __smartTemplateContentBinding: ' slot.index ' },
    { asset: '07' },
  ],
  [
    'a message role beats typed text',
    'button',
    { text: 'mine', __smartTemplateRole: 'message-title' },
    { text: '提示' },
  ],
  [
    'an empty marker unbinds',
    'text',
    { text: 'mine', __smartTemplateRole: 'message-title', __smartTemplateContentBinding: '' },
    { text: 'mine' },
  ],
  [
    'lists and records at any depth',
    'tabs',
    { tabs: [{ '{{slot.index}}': '{{slot.index}}' }, 3] },
    { tabs: [{ '{{slot.index}}': '07' }, 3] },
  ],
])('%s', (_, type, props, expected) => {
  const stored = deepFreeze(templateElement(type, { props }))
  expect(materializeVisualUISubTemplateElement(stored, { tokens }).props).toMatchObject(expected)
})

test('roles hide and restyle elements at every depth, and what the author hid stays hidden', () => {
  // The token in the colour shows the order of steps: roleStyle gets the filled "07" as its style
  // but still sees the raw token on the stored element.
  const nested = templateElement('text', { props: { __smartTemplateRole: 'time' }, style: { color: '{{slot.index}}' } })
  const stored = deepFreeze([
    templateElement('group', { hidden: false, children: [nested] }),
    templateElement('rect', { hidden: true }),
  ])
  const [group, rect] = materializeVisualUISubTemplate(stored, {
    tokens,
    hiddenRoles: new Set(['time']),
    roleStyle: (role, style, element) => ({ ...style, role, was: element.style?.color }),
  })
  // A stored `hidden: false` is dropped from the result, not copied.
  expect(group).not.toHaveProperty('hidden')
  expect(group?.style).toEqual({ role: null })
  expect(group?.children?.[0]).toMatchObject({
    hidden: true,
    style: { color: '07', role: 'time', was: '{{slot.index}}' },
  })
  // The rect has no role in hiddenRoles, so its hidden flag can only come from the template.
  expect(rect?.hidden).toBe(true)
})

// An action marker beats the role's suffix, and an empty marker means no action. The name
// "constructor" must not be found as an inherited member, and a text element runs nothing even
// with a marker.
test.each([
  ['button', { __smartTemplateRole: 'toolbar-action-save' }, 'save'],
  ['button', { __smartTemplateRole: 'toolbar-action-save', __smartTemplateAction: 'mute' }, 'mute'],
  ['button', { __smartTemplateRole: 'toolbar-action-save', __smartTemplateAction: '' }, null],
  ['button', { __smartTemplateRole: 'toolbar-action-constructor' }, null],
  ['text', { __smartTemplateAction: 'save' }, null],
])('a %s with %o runs %s', (type, props, action) => {
  expect(visualUIToolbarTemplateAction(templateElement(type, { props }))).toBe(action)
})
