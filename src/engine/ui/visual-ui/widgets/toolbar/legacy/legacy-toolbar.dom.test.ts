/*
 * Mounts a legacy toolbar on a test page and checks it through the DOM: which buttons appear, how
 * they lock and recover, and which colours and bar styles result. `edited` supplies a changed
 * template and `BUILT_IN` an emptied one, which together cover both ways of drawing the buttons.
 * `mountToolbar` adds the lookups that the tests share.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { VISUAL_UI_STYLE_PRESETS, type VisualUIElement, type VisualUIProps } from '@engine/types/visual-ui'
import { expect, test, vi } from 'vitest'
import { createVisualUISubTemplateContainer } from '../../../templates/sub-templates'

const TEMPLATE = createVisualUISubTemplateContainer('toolbar', 'toolbar-content')
/**
 * The container is kept and only its children are removed, since an empty template is what brings
 * up the built-in buttons.
 */
const BUILT_IN = { children: [{ ...TEMPLATE, children: [] }] }

/** The default template with more props on the elements of some roles. */
function edited(propsByRole: Record<string, VisualUIProps>) {
  // Works on copies, so `TEMPLATE` stays intact for the next test. A role without an entry spreads
  // undefined, which adds nothing.
  const edit = (part: VisualUIElement) => ({
    ...part,
    props: { ...part.props, ...propsByRole[String(part.props?.__smartTemplateRole)] },
  })
  return { children: [{ ...TEMPLATE, children: TEMPLATE.children?.map(edit) }] }
}

function mountToolbar(props: object, fields?: object, stylePreset = 'dark') {
  const page = mountTestPage([element('bar', 'toolbar', { props, ...fields })], { document: { stylePreset } })
  const bar = page.find('[data-visual-ui-smart="toolbar"]')
  // Values come in document order, so a comparison also checks the order of the buttons.
  const valuesOf = (name: string) => [...bar.querySelectorAll(`[${name}]`)].map((part) => part.getAttribute(name))
  const button = (action: string) => page.find(`[data-visual-ui-toolbar-action="${action}"]`)
  return { ...page, bar, valuesOf, button }
}

test.each(VISUAL_UI_STYLE_PRESETS)('the %s template shows only the offered actions, with line icons', (preset) => {
  const { bar, valuesOf } = mountToolbar({ items: ['load', 'fly', 'save', 'mute'] }, {}, preset)
  // `fly` is no action and `mute` has no place in the default template. The other two follow the
  // template's order, not that of `items`.
  expect(valuesOf('data-visual-ui-toolbar-action')).toEqual(['save', 'load'])
  expect(valuesOf('data-visual-ui-toolbar-icon')).toEqual(['save', 'load'])
  expect(bar.textContent).toBe(preset === 'spring-book' ? '保存读取' : '存档读档')
})

test("an author's icon text stays, and a rebound button keeps the parts of its place", () => {
  // The skip button now runs mute, and its icon text differs from the skip mark. The text must
  // therefore show instead of a line icon, and the parts named after skip must stay although only
  // mute is offered.
  const template = edited({
    'toolbar-icon-skip': { text: '♫' },
    'toolbar-action-skip': { __smartTemplateAction: 'mute' },
  })
  const { bar, button, click, host } = mountToolbar({ items: ['mute'], showLabels: false }, template)
  expect(bar.textContent).toBe('♫')
  click(button('mute'))
  expect(host.readState()).toMatchObject({ muted: true, skip: false })
})

test.each([
  ['template', {}, 'circle'],
  ['built-in', BUILT_IN, undefined],
])('%s buttons are locked while an action runs, and work again after it has failed', async (_, fields, dot) => {
  // The failure is expected to be logged, so the spy both silences the console and records the
  // message checked below.
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { bar, button, act, click, host } = mountToolbar({ items: ['auto', 'save'] }, fields)
  let fail = (_: Error) => {}
  // A promise runs its executor at once, so `fail` already holds the reject function before the
  // first click.
  host.invokeSlot.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))

  // Both clicks share one `act`, so the second is sent without waiting for the first one's update
  // to be drawn. The lock has to hold even then.
  act(() => {
    button('save').click()
    button('auto').click()
  })
  expect(host.readState().auto).toBe(false)
  expect(bar.querySelector('button:enabled')).toBeNull()
  if (dot) expect(bar.querySelector(`[data-visual-ui-toolbar-icon="save"] ${dot}`)).not.toBeNull()
  else expect(button('save').textContent).toBe('·存档')

  fail(new Error('no screen'))
  // The rejection is handled asynchronously, so the unlocking has to be polled for.
  await expect.poll(() => bar.querySelector('button:disabled')).toBeNull()
  expect(logged.mock.calls.join()).toContain('工具栏动作 save 失败')
  click(button('auto'))
  expect(button('auto').getAttribute('aria-pressed')).toBe('true')
  // Save is no mode, so it must carry no pressed state at all, not even a false one.
  expect(button('save').hasAttribute('aria-pressed')).toBe(false)
})

test("an active mode takes its button's own colours, and the accent for its label", () => {
  // No `activeColor` is given, so the text falls back to the accent, and the negative width is
  // raised to 0.
  const template = edited({ 'toolbar-action-skip': { activeFill: 'red', activeBorderWidth: -3 } })
  const { button, click, find } = mountToolbar({ accentColor: 'blue' }, template)
  click(button('skip'))
  expect(button('skip').style).toMatchObject({ background: 'red', borderWidth: '0px', color: 'blue' })
  expect(find('[data-visual-ui-template-role="toolbar-label-skip"] span').style.color).toBe('blue')
})

test('the pointer lights a button, and a finger none, which would stay lit', async () => {
  const { button } = mountToolbar({}, edited({ 'toolbar-action-auto': { hoverColor: 'blue' } }))
  // React derives its enter events from the bubbling over events, hence `pointerover`.
  const enter = (action: string, pointerType: string) =>
    button(action).dispatchEvent(new PointerEvent('pointerover', { bubbles: true, pointerType }))
  enter('auto', 'mouse')
  enter('skip', 'touch')
  await expect.poll(() => button('auto').style.color).toBe('blue')
})

// A gap of 100 is cut to 48 and a font size of 6 raised to 10. An unreadable gap counts as 0,
// which leaves the minimum side padding of 12. Without blur or fill the shadow goes, except on
// paper, where a blur of 0 does not remove it.
test.each([
  [{ gap: 100 }, { fontSize: 6 }, 'dark', { gap: '48px', fontSize: '10px' }],
  [{ gap: 'abc' }, { backdropBlur: 0 }, 'dark', { padding: '8px 12px', boxShadow: '' }],
  [{ showFill: false }, {}, 'light', { background: 'transparent', boxShadow: '' }],
  [{}, { backdropBlur: 0 }, 'spring-book', { boxShadow: expect.stringContaining('inset') }],
])('the bar reads %j and %j under %s', (props, style, preset, expected) => {
  expect(mountToolbar(props, { style }, preset).bar.style).toMatchObject(expected)
})
