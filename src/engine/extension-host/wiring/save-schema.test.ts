import { expect, test } from 'vitest'
import { assertSaveSchema, injectSaveSchemaDefaults, registerModuleSaveSchemaPersistence } from './save-schema'

const count = { type: 'number', persistence: 'slot', default: 0 } as const

function recordingScopes() {
  const calls: string[] = []
  const note = (what: string) => (name: string, value: unknown) => void calls.push(`${what} ${name} ${value}`)
  return {
    calls,
    setPersistence: note('scope'),
    setPersistenceDefault: note('default'),
    setSessionDefault: note('session-default'),
  }
}

test.each([
  [[], 'saveSchema 必须是字段定义对象'],
  [{ ' ': count }, 'saveSchema 不能包含空字段名'],
  [{ n: { ...count, persistence: 'profile' } }, 'saveSchema.n.persistence 必须是 slot、session 或 shared'],
  [{ n: { ...count, type: 'list', default: {} } }, 'saveSchema.n.default 与 type=list 不匹配（实际为 object）'],
  [{ n: { ...count, type: 'object', default: {} } }, 'type=object 不匹配'],
  [{ n: { ...count, default: -0 } }, 'saveSchema.n.default 必须是可稳定持久化的有限数字'],
  [{ n: { ...count, label: 1 } }, 'saveSchema.n.label 必须是字符串'],
])('refuses %j', (schema, message) => expect(() => assertSaveSchema(schema)).toThrow(message))

test('a session field gets a session default instead of a default for saves', () => {
  const scopes = recordingScopes()
  const saveSchema = { day: count, tab: { ...count, persistence: 'session', default: 2 } }
  registerModuleSaveSchemaPersistence(scopes, 'town', { modules: [{}, { saveSchema }] })
  expect(scopes.calls).toEqual([
    'default town.day 0',
    'scope town.day slot',
    'scope town.tab session',
    'session-default town.tab 2',
  ])
})

test('one faulty schema keeps the whole module from being registered', () => {
  const scopes = recordingScopes()
  const modules = [{ saveSchema: { day: count } }, { saveSchema: { day: 3 } }]
  expect(() => registerModuleSaveSchemaPersistence(scopes, 'town', { modules })).toThrow('扩展 town 的 saveSchema.day')
  expect(scopes.calls).toEqual([])
})

test('defaults fill only what has no value, and are copies', () => {
  const values = new Map<string, unknown>([['town.day', 0]])
  const items = { type: 'list', persistence: 'slot', default: ['map'] } as const
  const variables = { getValue: values.get.bind(values), setValue: values.set.bind(values) }
  injectSaveSchemaDefaults(variables, 'town', { day: { ...count, default: 1 }, items })
  expect(Object.fromEntries(values)).toEqual({ 'town.day': 0, 'town.items': ['map'] })
  expect(values.get('town.items')).not.toBe(items.default)
})
