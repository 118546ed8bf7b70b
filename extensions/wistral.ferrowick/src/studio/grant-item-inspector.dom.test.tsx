import { ReactiveStore } from '@engine/base/reactive-store'
import { fake } from '@engine/testing/fakes/fake'
import { type FakeMethodCall, type FakeStudio, StudioProvider } from '@engine/testing/fakes/studio-ui'
import { mount } from '@engine/testing/rigs/mount'
import { act } from 'react'
import { expect, test } from 'vitest'
import { inspectors } from '.'

const ITEMS = [
  { id: 'tea', name: '茶包' },
  { id: 'row-2', key: ' pen ', name: '钢笔' },
  { id: 'pen', name: '第二行' },
  { id: 'old', name: '旧刊' },
  { id: 'new', name: '旧刊' },
  { id: 'nameless', name: ' ' },
]

function openInspector(itemId: unknown, call: Partial<FakeMethodCall> = {}, locale = 'zh-CN') {
  const params = new ReactiveStore<Record<string, unknown>>({ 物品标识: itemId })
  const methodCall = { params, collections: { items: ITEMS }, ...call }
  const Inspector = inspectors['grant-item']
  const { host } = mount(
    <StudioProvider value={fake<FakeStudio>({ locale, methodCall })}>
      <Inspector />
    </StudioProvider>,
  )
  const select = host.querySelector('select')
  if (!select) throw new Error('There is no picker.')
  const [placeholder, ...options] = select.options
  return { params, host, select, placeholder: placeholder?.text, labels: options.map(({ text }) => text) }
}

test('an author picks among the items that the game will find, and the choice is stored', () => {
  const { host, select, labels, placeholder, params } = openInspector(undefined)
  expect(labels).toEqual(['茶包', '钢笔', '旧刊 · old', '旧刊 · new'])
  expect([select.value, placeholder]).toEqual(['', '请选择物品'])
  expect(host.querySelector('input[name="数量"]')).not.toBeNull()
  act(() => {
    select.value = 'pen'
    select.dispatchEvent(new Event('change', { bubbles: true }))
  })
  expect([params.getState().物品标识, select.value]).toEqual(['pen', 'pen'])
})

const BOUND = { 物品标识: { variable: 'gift', isInvalid: true } }

test.each<[string, unknown, Partial<FakeMethodCall>, object]>([
  ['a stored id with spaces', ' tea ', {}, { value: 'tea', disabled: false }],
  ['an id that is gone', 'sword', {}, { value: '', disabled: false, note: '找不到当前物品' }],
  [
    'an id that the studio refuses',
    'tea',
    { paramStates: { 物品标识: { isInvalid: true } } },
    { note: '找不到当前物品' },
  ],
  ['a bound variable', 'tea', { paramStates: BOUND }, { value: '', placeholder: '$gift', note: undefined }],
  ['a read-only block', 'tea', { readOnly: true }, { value: 'tea', disabled: true }],
  [
    'an unreadable collection',
    'sword',
    { collections: {} },
    { disabled: true, placeholder: '无法读取物品集合', note: undefined },
  ],
  ['no items', undefined, { collections: { items: [] } }, { disabled: true, placeholder: '没有可选物品' }],
])('%s', (_, itemId, call, expected) => {
  const { select, placeholder, host } = openInspector(itemId, call)
  const note = host.querySelector('small')?.textContent
  expect({ value: select.value, disabled: select.disabled, placeholder, note }).toMatchObject(expected)
})

test('the texts follow the language of the studio', () => {
  const { select, placeholder } = openInspector(undefined, {}, 'ar-SA')
  expect([select.ariaLabel ?? select.getAttribute('aria-label'), placeholder]).toEqual(['العنصر', 'اختر عنصرًا'])
})
