import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import { expect, test, vi } from 'vitest'
import { createToolbarButton, TOOLBAR_COMPOSITION_SCHEMA } from '../../../elements/toolbar-composition'

type Action = Parameters<typeof createToolbarButton>[0]

function button(action: Action, props?: VisualUIProps, fields?: Partial<VisualUIElement>) {
  const created = createToolbarButton(action)
  return { ...created, id: `${action}`, props: { ...created.props, ...props }, ...fields }
}

function toolbar(children: object[], props?: VisualUIProps) {
  const rect = { x: 0, y: 0, w: 500, h: 100 }
  return element('bar', 'toolbar', {
    rect: { ...rect, w: 1000 },
    props: { compositionSchema: TOOLBAR_COMPOSITION_SCHEMA, ...props },
    children: [element('content', 'group', { rect, props: { __smartTemplateKind: 'toolbar-content' }, children })],
  })
}

function mountButtons(...args: Parameters<typeof mountTestPage>) {
  const page = mountTestPage(...args)
  const find = (id: string, inner = '') => page.find(`[data-toolbar-button="${id}"] ${inner}`)
  return {
    ...page,
    find,
    press: (id: string) => page.click(find(id)),
    isUsable: (id: string) => find(id).matches(':enabled'),
    stateOf: (id: string) => find(id).dataset.toolbarState,
  }
}

test('a flow toolbar lines up its shown buttons and stretches its decoration', () => {
  const visibleIf = {
    logic: 'all',
    conditions: [{ source: 'game', target: 'on', valueType: 'bool', operator: 'truthy' }],
  }
  const decoration = element('line', 'rect', { rect: { x: 50, y: 0, w: 250, h: 2 } })
  const children = [decoration, button('skip'), { ...button('hide'), visibleIf }, button('auto'), button('save')]
  const { root, frame } = mountButtons([toolbar(children, { toolbarLayout: 'flow' })])
  const lefts = [...root.querySelectorAll('button')].map(({ style }) => Math.round(Number.parseFloat(style.left) * 10))
  expect(lefts).toEqual([271, 425, 579])
  expect(frame('bar', '[data-visual-ui-template-element="line"]').style).toMatchObject({ left: '10%', width: '50%' })
})

test('a running action locks every button of the screen, and they work again after it has failed', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const page = mountButtons([toolbar([button('save', { busyColor: 'red' }), button('load')]), button('auto')])
  let fail = (_: Error) => {}
  page.host.invokeSlot.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))
  const ids = ['save', 'load', 'auto']

  page.press('save')
  expect(ids.map(page.stateOf)).toEqual(['busy', 'normal', 'normal'])
  expect(ids.filter(page.isUsable)).toEqual([])

  fail(new Error('no screen'))
  await expect.poll(() => ids.every(page.isUsable)).toBe(true)
  expect(logged.mock.calls.join()).toContain('toolbar action failed')
  page.press('auto')
  expect([page.stateOf('auto'), page.find('auto').getAttribute('aria-pressed')]).toEqual(['active', 'true'])
})

test('a click within the debounce time is dropped, and does not lengthen it', async () => {
  const page = mountButtons([button('hide', { debounceMs: 300 })])
  const now = vi.spyOn(performance, 'now')
  const counts: number[] = []
  for (const timeMs of [0, 200, 350]) {
    now.mockReturnValue(timeMs)
    page.press('hide')
    counts.push(page.host.dialogue.hideBox.mock.calls.length)
    await expect.poll(() => page.isUsable('hide')).toBe(true)
  }
  expect(counts).toEqual([1, 1, 2])
})

test('a lone custom button sounds, and runs its event once', () => {
  const events = { onClick: { type: 'ui.open', target: 'map' } }
  const { press, host } = mountButtons([button('custom', { clickSound: 'tick.mp3' }, { events })])
  press('custom')
  expect(host.openVisualUI).toHaveBeenCalledOnce()
  expect(host.playSound).toHaveBeenCalledOnce()
})

test("a custom button can change the page's own state", () => {
  const events = { onClick: { type: 'value.toggle', source: 'ui', target: 'open', valueType: 'bool' } }
  const state = [{ id: 'open', name: 'open', type: 'bool', initialValue: false }]
  const { press, controller } = mountButtons([toolbar([button('custom', {}, { events })])], { document: { state } })
  press('custom')
  expect(controller.getStateValue('open')).toBe(true)
})

test.each([
  ['"custom" without an event', { toolbarAction: 'custom' }, 'normal'],
  ['an unknown action', { toolbarAction: 'fly' }, 'normal'],
  ['a button that is switched off', { toolbarDisabled: true }, 'disabled'],
])('%s cannot be used', (_, props, state) => {
  const { isUsable, stateOf } = mountButtons([button('auto', props)])
  expect([isUsable('auto'), stateOf('auto')]).toEqual([false, state])
})

test('each picture is mounted once, the state picks one, and it replaces the surface', () => {
  const { find, act } = mountButtons([button('save', { image: 'a.png', imageHover: 'b.png' })])
  const layers = () =>
    [...find('save').querySelectorAll('img')].map((it) => `${it.dataset.toolbarImageState} ${it.style.opacity}`)
  expect(layers()).toEqual(['normal 1', 'hover 0'])
  act(() => find('save').dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true })))
  expect(layers()).toEqual(['normal 0', 'hover 1'])
  expect(find('save').querySelector('[data-visual-ui-template-role="toolbar-surface"]')).toBeNull()
})

test("a state restyles the parts, and a part's own props come last", () => {
  const base = button('auto', { activeColor: 'red', normalBorderColor: 'blue', activeBorderWidth: 99 })
  const children = base.children?.map((part, index) =>
    index === 1 ? { ...part, props: { ...part.props, activeColor: 'green' } } : part,
  )
  const { find, press } = mountButtons([{ ...base, children }])
  press('auto')
  const styleOf = (role: string, inner: string) =>
    find('auto', `[data-visual-ui-template-role="toolbar-${role}"] ${inner}`).style
  expect(styleOf('surface', 'div').border).toBe('24px solid blue')
  expect([styleOf('icon', 'span').color, styleOf('label', 'span').color]).toEqual(['green', 'red'])
})

test.each([
  [true, '◇连播'],
  [false, '◇'],
])('with showLabels %s a button of its own label reads "%s" and keeps its name', (showLabels, text) => {
  const { find } = mountButtons([toolbar([button('auto', { toolbarLabel: '连播' })], { showLabels })])
  expect([find('auto').textContent, find('auto').getAttribute('aria-label')]).toEqual([text, '连播'])
})

test('in the editor a button is not disabled, and runs nothing', () => {
  const { press, isUsable, host } = mountButtons([button('hide')], { services: { mode: 'editor' } })
  press('hide')
  expect(isUsable('hide')).toBe(true)
  expect(host.dialogue.hideBox).not.toHaveBeenCalled()
})
