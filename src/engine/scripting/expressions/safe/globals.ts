import { callable, namespace, nativeCallable, pickNativeMembers } from './builtin'
import { toText } from './operators'

const MATH_MEMBERS = pickNativeMembers('Math', Math, Object.getOwnPropertyNames(Math))

const NUMBER_MEMBERS = pickNativeMembers('Number', Number, [
  'EPSILON',
  'MAX_SAFE_INTEGER',
  'MAX_VALUE',
  'MIN_SAFE_INTEGER',
  'MIN_VALUE',
  'NEGATIVE_INFINITY',
  'NaN',
  'POSITIVE_INFINITY',
  'isFinite',
  'isInteger',
  'isNaN',
  'isSafeInteger',
  'parseFloat',
  'parseInt',
])

const JSON_MEMBERS = {
  stringify: callable('JSON.stringify', ([value, keys, indent]) =>
    JSON.stringify(
      value,
      Array.isArray(keys) ? keys : undefined,
      typeof indent === 'number' || typeof indent === 'string' ? indent : undefined,
    ),
  ),
  parse: callable('JSON.parse', ([text]) => JSON.parse(toText(text))),
}

const GLOBAL_FUNCTIONS = [
  'parseInt',
  'parseFloat',
  'isNaN',
  'isFinite',
  'encodeURI',
  'encodeURIComponent',
  'decodeURI',
  'decodeURIComponent',
] as const

function createRegExp([pattern, flags]: unknown[]): RegExp {
  const source = pattern instanceof RegExp ? pattern : toText(pattern ?? '(?:)')
  return new RegExp(source, flags === undefined ? undefined : toText(flags))
}

/** The only global names an expression may use. */
export const SAFE_GLOBALS: ReadonlyMap<string, unknown> = new Map<string, unknown>([
  ['undefined', undefined],
  ['NaN', Number.NaN],
  ['Infinity', Number.POSITIVE_INFINITY],
  ['Math', namespace('Math', MATH_MEMBERS)],
  [
    'String',
    namespace('String', pickNativeMembers('String', String, ['fromCharCode', 'fromCodePoint']), {
      invoke: (args) => (args.length === 0 ? '' : toText(args[0])),
      instanceType: String,
    }),
  ],
  [
    'Number',
    namespace('Number', NUMBER_MEMBERS, {
      invoke: (args) => (args.length === 0 ? 0 : Number(args[0])),
      instanceType: Number,
    }),
  ],
  ['Boolean', namespace('Boolean', {}, { invoke: ([value]) => Boolean(value), instanceType: Boolean })],
  ['BigInt', nativeCallable('BigInt', BigInt)],
  ['JSON', namespace('JSON', JSON_MEMBERS)],
  ['Date', namespace('Date', { now: callable('Date.now', () => Date.now()) }, { instanceType: Date })],
  ['Array', namespace('Array', pickNativeMembers('Array', Array, ['isArray']), { instanceType: Array })],
  [
    'Object',
    namespace('Object', pickNativeMembers('Object', Object, ['entries', 'keys', 'values']), { instanceType: Object }),
  ],
  ['RegExp', namespace('RegExp', {}, { invoke: createRegExp, instanceType: RegExp })],
  ...GLOBAL_FUNCTIONS.map((name) => [name, nativeCallable(name, globalThis[name])] as const),
])
