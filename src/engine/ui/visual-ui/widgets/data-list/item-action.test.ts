import { muteConsole } from '@engine/testing/probes/console'
import { expect, test } from 'vitest'
import { resolveDataListItemAction } from './item-action'

const item = { id: 7, name: '灯', tags: ['a', { b: true }], none: null, index: 'own' }
const call = (paramsJson?: string) => ({ type: 'ext.call', target: 'a/b', paramsJson })
const resolve = (parameters: unknown) => {
  const action = resolveDataListItemAction(call(JSON.stringify(parameters)), item, 2)
  return JSON.parse(String(action?.paramsJson))
}

test.each([
  ['{{item.id}}', 7],
  ['{{item.index}}', 3],
  ['{{item. name }}', '灯'],
  ['{{item.tags.1.b}}', true],
  ['{{item}}', item],
  ['{{item.none}}', null],
  ['{{item.missing}}', null],
  ['{{item.__proto__.x}}', null],
  ['{{item.tags..b}}', null],
  ['第 {{item.index}} 条：{{item.name}}{{item.missing}}{{item.none}}', '第 3 条：灯'],
  ['<{{item.tags}}>', '<["a",{"b":true}]>'],
  ['{{items}} {{other.id}}', '{{items}} {{other.id}}'],
])('the parameter %s becomes %j', (text, value) => {
  expect(resolve({ deep: [{ '{{item.id}}': text }] })).toEqual({ deep: [{ '{{item.id}}': value }] })
})

test.each([
  ['no action', undefined, undefined],
  ['another action', { type: 'ui.close', paramsJson: '{{' }, { type: 'ui.close', paramsJson: '{{' }],
  ['a call without a target', { type: 'ext.call', target: ' ' }, undefined],
  ['a call without parameters', call(' '), call(' ')],
  ['parameters that are a list', call('[]'), undefined],
])('%s', (_, action, resolved) => {
  expect(resolveDataListItemAction(action, item, 0)).toEqual(resolved)
})

test('parameters that are not JSON are reported, and nothing is called', () => {
  const warn = muteConsole('warn')
  expect(resolveDataListItemAction(call('{'), item, 0)).toBeUndefined()
  expect(warn).toHaveBeenCalledOnce()
})
