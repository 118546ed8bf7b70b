import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test, vi } from 'vitest'

function open(invocation: UnknownRecord, fields: UnknownRecord = {}, mode: 'runtime' | 'editor' = 'runtime') {
  const onResolve = vi.fn()
  const invocationProps = { mode: 'confirm', confirmText: '好', onResolve, ...invocation }
  const page = mountTestPage([element('box', 'message-box', fields)], {
    variables: { name: '澪' },
    services: { mode, invocationProps },
  })
  const role = (name: string) => page.root.querySelector(`[data-visual-ui-template-role="message-${name}"]`)
  return {
    ...page,
    onResolve,
    text: (name: string) => role(name)?.textContent,
    labels: () => [...page.root.querySelectorAll('button')].map((button) => button.getAttribute('aria-label')),
    press: (label: string) => page.click(page.find(`button[aria-label="${label}"]`)),
    escape: () => page.find('button').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
  }
}

test.each([
  ['好', true],
  ['取消', false],
  ['关闭', false],
])('"%s" answers %s once, and the box closes without waiting for the caller', (label, result) => {
  const { press, onResolve, host } = open({})
  onResolve.mockReturnValue(new Promise(() => {}))
  press(label)
  press('好')
  expect(onResolve.mock.calls).toEqual([[result]])
  expect(host.closeSelf).toHaveBeenCalledOnce()
})

test('an alert has no cancel button and tells no result', () => {
  const { labels, press, onResolve, host } = open({ mode: 'alert' })
  expect(labels()).toEqual(['关闭', '好'])
  press('好')
  expect([onResolve.mock.calls.length, host.closeSelf.mock.calls.length]).toEqual([0, 1])
})

test.each([
  [true, ['关闭', '取消', '好'], [[false]]],
  [false, ['取消', '好'], []],
])('dismissible %s', (dismissible, buttons, answers) => {
  const page = open({ dismissible })
  page.escape()
  expect([page.labels(), page.onResolve.mock.calls]).toEqual([buttons, answers])
  expect(page.host.closeSelf).toHaveBeenCalledTimes(answers.length)
})

test.each([
  ['is missing', undefined, 'warn', '缺少 invocationProps.onResolve'],
  ['throws', () => JSON.parse(''), 'error', '消息框提交结果失败'],
  ['rejects', () => Promise.reject(new Error('no')), 'error', '消息框提交结果失败'],
] as const)('the box closes although onResolve %s', async (_, onResolve, level, text) => {
  const logged = vi.spyOn(console, level)
  const { press, host } = open({ onResolve })
  press('好')
  expect(host.closeSelf).toHaveBeenCalledOnce()
  await expect.poll(() => logged.mock.calls.join()).toContain(text)
})

test('the texts and the tone of the caller lie over those of the element', () => {
  const props = { title: '旧', toneColors: { danger: 'red' } }
  const page = open({ title: '{{name}}？', message: '{{message.cancel}}', tone: 'danger' }, { props })
  expect(['eyebrow', 'title', 'description'].map(page.text)).toEqual(['警告', '澪？', undefined])
  expect(page.text('message')).not.toBe('取消')
  expect(page.find('button[aria-label="好"]').style.background).toBe('red')
})

test("a message has its author's own answers, but none that a theme's page has for another question", () => {
  const props = { description: '返回后可从最近的存档继续游戏。', confirmText: '返回标题', cancelText: '先不要' }
  const own = open({ confirmText: undefined, message: '信已寄出。' }, { props })
  expect([own.text('description'), own.labels()]).toEqual([undefined, ['关闭', '先不要', '确认']])
})

test.each([
  [{ tone: 'info' }, '好'],
  [{ tone: 'warning' }, '取消'],
  [{ tone: 'danger' }, '取消'],
  [{ tone: 'danger', mode: 'alert' }, '好'],
])('with %o the focus starts on "%s"', async (invocation, label) => {
  open(invocation)
  await expect.poll(() => document.activeElement?.getAttribute('aria-label')).toBe(label)
})

test('a template element without a role runs its own click action', async () => {
  const cross = element('cross', 'text', { props: { text: '×' }, events: { onClick: { type: 'ui.close' } } })
  const template = element('t', 'group', { props: { __smartTemplateKind: 'message-content' }, children: [cross] })
  const { click, find, host, onResolve } = open({}, { children: [template] })
  click(find('[data-visual-ui-template-action="cross"]'))
  await expect.poll(() => host.closeSelf).toHaveBeenCalledOnce()
  expect(onResolve).not.toHaveBeenCalled()
})

test('the preview shows what the author wrote and takes no answer', () => {
  const { press, text, host } = open({ title: '新' }, { props: { title: '旧' } }, 'editor')
  press('知道了')
  expect([text('title'), host.closeSelf.mock.calls]).toEqual(['旧', []])
})

test.each([
  ['the picture of the box', '{{message.background}}', 'box.png', true],
  ['no picture', '{{message.background}}', undefined, false],
  ['a picture of its own', 'card.png', undefined, true],
])('a template shows %s', (_, asset, backgroundImage, isShown) => {
  const role = { __smartTemplateRole: 'message-background' }
  const picture = element('picture', 'image', { props: { asset, ...role } })
  const template = element('t', 'group', { props: { __smartTemplateKind: 'message-content' }, children: [picture] })
  const { root } = open({ backgroundImage }, { children: [template] })
  expect(root.querySelector('[data-visual-ui-template-role="message-background"]') !== null).toBe(isShown)
})

test.each([
  ['#fb7185', '#fb7185'],
  ['rgba(255,255,255,0.14)', '#f7f4f9'],
])('a panel with the border %s marks its buttons with %s', (borderColor, accent) => {
  const { find } = open({}, { style: { borderColor, color: '#f7f4f9' } })
  expect(find('[data-visual-ui-smart="message-box"]').style.getPropertyValue('--vui-dialog-accent')).toBe(accent)
})
