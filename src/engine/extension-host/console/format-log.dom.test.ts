import { expect, test } from 'vitest'
import { formatLogArguments, formatLogValue, truncate } from './format-log'

const numbers = (count: number) => Array.from({ length: count }, (_, index) => index)
const nested = (depth: number): unknown => (depth === 0 ? 1 : { a: nested(depth - 1) })
const fail = () => {
  throw new Error('touched')
}
const cycle: Record<string, unknown> = {}
cycle.self = cycle
const revoked = Proxy.revocable({}, {})
revoked.revoke()

test.each<[string, unknown, string]>([
  ['a string', 'a "b"', 'a "b"'],
  ['a number that JSON lacks', Number.NaN, 'NaN'],
  [
    'members that JSON lacks',
    [1n, Symbol('s'), fail, undefined, Infinity],
    '["1n","Symbol(s)","[Function fail]",null,null]',
  ],
  [
    'platform objects',
    [new Date(Number.NaN), /a/g, new Set([1]), new Uint8Array(3)],
    '["Invalid Date","/a/g","[Set size=1]","[Uint8Array byteLength=3]"]',
  ],
  [
    'parts of the page',
    [window, document, new Event('click'), new Text('a')],
    '["[Window]","#document","[Event click]","#text"]',
  ],
  [
    'an element',
    Object.assign(document.createElement('div'), { id: 'main', className: ' a b c d e f g' }),
    '<div#main.a.b.c.d.e.f>',
  ],
  ['an error', Object.assign(new Error('message'), { stack: 'trace' }), 'trace'],
  ['a cycle', cycle, '{"self":"[Circular]"}'],
  ['deep records', nested(7), `${'{"a":'.repeat(6)}"[Max depth reached]"${'}'.repeat(6)}`],
  ['a getter', Object.defineProperty({}, 'a', { get: fail, enumerable: true }), '{"a":"[Getter]"}'],
  ['a toJSON', { toJSON: fail }, '{"toJSON":"[Function fail]"}'],
  ['a record that hides its keys', [new Proxy({}, { ownKeys: fail })], '["[Uninspectable object]"]'],
  ['a value that refuses everything', revoked.proxy, '[Unserializable]'],
  ['a long list', numbers(60), JSON.stringify([...numbers(50), '[10 more items]'])],
  ['a wide record', { ...numbers(51) }, JSON.stringify({ ...numbers(50), '…': '[1 more properties]' })],
])('%s', (_, value, expected) => expect(formatLogValue(value)).toBe(expected))

test('a call is bounded in arguments, expansions and characters', () => {
  expect(formatLogArguments(numbers(25)).slice(19)).toEqual(['19', '[5 more arguments]'])
  const many = formatLogValue(numbers(50).map(() => numbers(50).map(() => [])))
  expect(many.match(/\[(?!Entry)/g)).toHaveLength(500)
  expect(many).toContain('[Entry limit reached]')

  const long = 'x'.repeat(70_000)
  expect(formatLogArguments(['a', long, 'dropped']).join(' ')).toMatch(/^a x{65510}… \[truncated 4466 chars]$/)
  expect(JSON.parse(formatLogValue([long]))[0]).toHaveLength(16_384)
  expect([truncate(long, 3), truncate(long, -1)]).toEqual(['xxx', ''])
})
