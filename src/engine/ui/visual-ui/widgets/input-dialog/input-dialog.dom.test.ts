/*
 * Checks the input dialog through its DOM: what the field starts with, what confirming writes or
 * refuses, how the dialog closes and how it is painted. Nearly every test goes through `open`,
 * which mounts one dialog for the variable `v` and returns helpers that act as a user would. The
 * outcome is read from the host's mocks `setVariable` and `closeSelf`, or from the elements on the
 * page. The mocks do not take the dialog away, so a test can go on after it has closed.
 */
import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIStyle } from '@engine/types/visual-ui'
import { expect, test, vi } from 'vitest'

const GRADIENT = { type: 'linear-gradient', stops: [{ color: 'red' }, { color: 'blue' }] }

interface Options {
  props?: UnknownRecord
  variables?: UnknownRecord
  mode?: 'runtime' | 'editor'
}

/**
 * `invocation` is what the caller of the dialog passes, while `props` is what is authored on the
 * element. An invocation can name another variable, since it is spread after the default `v`.
 */
function open(invocation: UnknownRecord, { props, variables, mode = 'runtime' }: Options = {}) {
  const page = mountTestPage([element('ask', 'input-dialog', { props })], {
    variables,
    services: { mode, invocationProps: { variable: 'v', ...invocation } },
  })
  const field = () => page.root.querySelector('input')
  // An aria-label goes before the text, so the close button is found by its label and not by its ×
  // sign.
  const button = (name: string) =>
    [...page.root.querySelectorAll('button')].find(
      (one) => (one.getAttribute('aria-label') ?? one.textContent) === name,
    )
  return {
    ...page,
    field,
    button,
    press: (name: string) => page.act(() => button(name)?.click()),
    // Replaces the whole text and does not add to it. A value set by script is not cut by the
    // field's own length limit, so tests can enter texts that are too long.
    type(text: string) {
      // React ignores an input event for a value that was assigned through its own tracker.
      Reflect.set(HTMLInputElement.prototype, 'value', text, field())
      page.act(() => field()?.dispatchEvent(new Event('input', { bubbles: true })))
    },
    // Gives back the result of the dispatch, which is false once a handler has prevented the
    // default. That works only because the event is cancelable.
    key: (init: KeyboardEventInit, target: Element | null | undefined = field()) =>
      page.act(() => target?.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...init }))),
  }
}

test.each([
  ['a declared text variable that is still empty', { defaultValue: '{{x}}酱' }, { v: '', x: '澪' }, '澪酱'],
  ['the value of the variable', { defaultValue: '澪' }, { v: '唐' }, '唐'],
  ['a number, by the type of the variable', { defaultValue: 3 }, { v: 0 }, '0'],
  ['a default number', { valueType: 'number', defaultValue: 3 }, {}, '3'],
])('the field starts with %s', (_, invocation, variables, text) => {
  // An empty string in the variable gives way to the default, whose `{{x}}` is filled in, but the
  // number 0 is a value and stays, although the default is 3.
  expect(open(invocation, { variables }).field()?.value).toBe(text)
})

test.each([
  [{ valueType: 'string' }, '玩家姓名'],
  [{ valueType: 'number' }, ''],
  [{ valueType: 'bool', label: '' }, ''],
  [{ valueType: 'number', label: '年龄' }, '年龄'],
])('the question %o has the label "%s"', (invocation, label) => {
  const { root } = open(invocation)
  // Two selectors are needed, because a text question is drawn from a template and the other kinds
  // by the plain layout.
  const shown = root.querySelector('.vui-plain-dialog-label, [data-visual-ui-template-role="input-label"]')
  expect(shown?.textContent ?? '').toBe(label)
})

test.each([
  [{ required: false }, '  ', '  '],
  [{ valueType: 'number' }, ' 0x10 ', 16],
  [{ maxLength: undefined }, '字'.repeat(25), '字'.repeat(25)],
])('with %o, "%s" is written and the dialog closes', (invocation, text, value) => {
  // The authored limit of 20 applies unless the invocation has its own key. In the last case that
  // key is there with the value undefined, which lifts the limit, and 25 characters are written.
  const { type, press, host } = open(invocation, { props: { maxLength: 20 } })
  type(text)
  press('确认')
  expect([host.setVariable.mock.calls, host.closeSelf.mock.calls.length]).toEqual([[['v', value]], 1])
})

test.each([
  [{ variable: ' ' }, '澪', '请先为输入对话框选择一个变量'],
  [{ requiredText: '写点什么' }, '  ', '写点什么'],
  [{ minLength: 2, maxLength: 4, lengthErrorText: '{min} 到 {max} 个字' }, '澪', '2 到 4 个字'],
  [{ maxLength: 1, enforceMaxLength: false }, '😀', '最多只能输入 1 个字符'],
  [{ valueType: 'number', minValue: 10, maxValue: 1 }, '11', '数值不能大于 10'],
])('with %o, "%s" is refused until the next edit', (invocation, text, refusal) => {
  // The emoji is one character to the eye but two UTF-16 units, so a limit of 1 refuses it. Bounds
  // given the wrong way round are swapped: 10 and 1 make 10 the maximum, and 11 is refused.
  const { type, press, host, root, field } = open(invocation)
  type(text)
  press('确认')
  expect(root.querySelector('[role="alert"]')?.textContent).toBe(refusal)
  expect([field()?.getAttribute('aria-invalid'), host.setVariable.mock.calls]).toEqual(['true', []])
  // Any edit withdraws the refusal, even one that would be refused again on confirm.
  type('1')
  expect(root.textContent).not.toContain(refusal)
})

test('a variable that cannot be written keeps the dialog open', () => {
  vi.spyOn(console, 'error')
  const { press, host, root } = open({ defaultValue: '澪' })
  // The write throws here. The dialog has to turn that into a notice and may close only after a
  // write that went through, or the answer would be lost.
  host.setVariable.mockImplementation(() => JSON.parse(''))
  press('确认')
  expect(root.textContent).toContain('无法写入这个变量，请检查变量配置')
  expect(host.closeSelf).not.toHaveBeenCalled()
})

test('the counter counts characters', () => {
  // The emoji makes the string 3 units long, yet the counter says 2.
  expect(open({ defaultValue: '澪😀', maxLength: 20 }).root.textContent).toContain('2 / 20 个字符')
})

test('the step buttons keep within the bounds', () => {
  const { press, field } = open({ valueType: 'number', defaultValue: 0.2, step: 0.1, maxValue: 0.3 })
  const after = (name: string) => {
    press(name)
    return field()?.value
  }
  // In floating point 0.2 + 0.1 is 0.30000000000000004 and 0.3 - 0.1 is 0.19999999999999998, so
  // the expected texts also show that a step is rounded. The second step up stays at the maximum.
  expect(['增加', '增加', '减少'].map(after)).toEqual(['0.3', '0.3', '0.2'])
})

test('a yes or no is chosen by a click or an arrow key, and written on confirm', async () => {
  const { press, key, button, host } = open({ valueType: 'bool', trueText: '去' })
  // The focus comes some time after mounting, so it is polled for and not read at once.
  await expect.poll(() => document.activeElement).toBe(button('去'))
  press('去')
  key({ key: 'ArrowRight' }, button('去'))
  expect([document.activeElement, button('否')?.getAttribute('aria-checked')]).toEqual([button('否'), 'true'])
  press('去')
  press('确认')
  // Three choices were made before the confirm, yet there is one write, with the last of them.
  expect(host.setVariable.mock.calls).toEqual([['v', true]])
})

test.each([
  ['string', true, 3],
  ['string', false, 0],
  ['number', true, 3],
  ['number', false, 0],
])('a %s dialog with dismissible %s is closed in %i ways, and writes nothing', (valueType, dismissible, ways) => {
  // Cancel button, close button and Escape are tried in one dialog, and each adds a call to
  // `closeSelf`, hence 3. Without `dismissible` the two buttons are not drawn, so those presses do
  // nothing, and Escape is ignored.
  const { press, key, host } = open({ valueType, dismissible })
  press('取消')
  press('关闭输入框')
  key({ key: 'Escape' })
  expect([host.closeSelf.mock.calls.length, host.setVariable.mock.calls]).toEqual([ways, []])
})

test('the Enter that picks a candidate of an input method does not submit', () => {
  const { key } = open({})
  // Key code 229 is what browsers send while an input method is handling the key. The first Enter
  // has its default prevented, which is what would submit the form, and the second keeps it.
  expect([key({ key: 'Enter', keyCode: 229 }), key({ key: 'Enter' })]).toEqual([false, true])
})

test('a number is asked for in the colours of the template that text questions are drawn from', () => {
  const part = (role: string, style: VisualUIStyle) =>
    element(role, 'rect', { props: { __smartTemplateRole: role }, style })
  const template = element('template', 'group', {
    props: { __smartTemplateKind: 'input-content' },
    children: [
      part('input-field-surface', { fill: '#eeeeee', borderColor: 'transparent' }),
      part('input-control', { fill: 'transparent', color: '#222222' }),
      part('input-confirm', { fill: '#116622', color: '#ffffff' }),
      part('input-error', { color: '#aa0000' }),
    ],
  })
  // The dialog's own fill is white, so the expected colours can only come from the template parts.
  const style = { fill: '#ffffff', color: '#222222', borderColor: 'transparent' }
  const services = { invocationProps: { variable: 'v', valueType: 'number' } }
  const { root } = mountTestPage([element('ask', 'input-dialog', { style, children: [template] })], { services })
  const colors = root.querySelector('form')?.style
  const names = ['input-background', 'input-border', 'accent', 'on-accent', 'error-color']
  // The border of the surface is transparent, and the fill of the surface is used in its place.
  expect(names.map((name) => colors?.getPropertyValue(`--vui-dialog-${name}`))).toEqual([
    '#eeeeee',
    '#eeeeee',
    '#116622',
    '#ffffff',
    '#aa0000',
  ])
})

test('painted text lies over the field only while nobody edits it', async () => {
  const props = { textAppearances: { value: { textFill: GRADIENT } } }
  const { root, field, act } = open({ valueType: 'number', defaultValue: 7 }, { props })
  const overlay = () => root.querySelector('[data-visual-ui-text-role="value-overlay"]')?.textContent
  // The field takes the focus on opening, so the overlay is absent at first. After the blur the
  // overlay shows the 7 and the native text turns transparent, or both would be seen.
  await expect.poll(() => [document.activeElement, overlay()]).toEqual([field(), undefined])
  act(() => field()?.blur())
  expect([overlay(), field()?.style.color]).toEqual(['7', 'transparent'])
})

test('the preview shows what the author wrote and takes no input', () => {
  // The same setting is given in both places to show which one wins: in the editor it is the
  // authored one.
  const props = { variable: 'v', defaultValue: '旧' }
  const { field, button } = open({ defaultValue: '新' }, { props, mode: 'editor' })
  expect([field()?.value, field()?.readOnly, button('确认')?.disabled]).toEqual(['旧', true, true])
})
