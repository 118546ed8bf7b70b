import { describeBuiltin, type Invoke } from './builtin'
import { SAFE_GLOBALS } from './globals'
import { UnsafeExpressionError } from './unsafe-expression-error'

/** Each of these leads from a value to the host's own functions. */
export const FORBIDDEN_MEMBER_NAMES: ReadonlySet<string> = new Set([
  '__defineGetter__',
  '__defineSetter__',
  '__lookupGetter__',
  '__lookupSetter__',
  '__proto__',
  'constructor',
  'prototype',
])

// No method may be listed here that changes its receiver or its arguments.
const STRING_METHODS = new Set([
  'at',
  'charAt',
  'charCodeAt',
  'codePointAt',
  'concat',
  'endsWith',
  'includes',
  'indexOf',
  'lastIndexOf',
  'localeCompare',
  'match',
  'normalize',
  'replace',
  'replaceAll',
  'search',
  'slice',
  'split',
  'startsWith',
  'substr',
  'substring',
  'toLocaleLowerCase',
  'toLocaleUpperCase',
  'toLowerCase',
  'toString',
  'toUpperCase',
  'trim',
  'trimEnd',
  'trimStart',
  'valueOf',
])
const ARRAY_METHODS = new Set(['at', 'concat', 'includes', 'indexOf', 'join', 'lastIndexOf', 'slice', 'toString'])
const NUMBER_METHODS = new Set(['toExponential', 'toFixed', 'toPrecision', 'toString', 'valueOf'])
const PRIMITIVE_METHODS = new Set(['toString', 'valueOf'])
const REGEXP_METHODS = new Set(['exec', 'test', 'toString'])

const REGEXP_FIELDS = new Set([
  'dotAll',
  'flags',
  'global',
  'hasIndices',
  'ignoreCase',
  'lastIndex',
  'multiline',
  'source',
  'sticky',
  'unicode',
])

/** Every name that is a method of some receiver. Which receiver it is called on shows only when evaluating. */
export const ALLOWED_METHOD_NAMES: ReadonlySet<string> = new Set([
  ...STRING_METHODS,
  ...ARRAY_METHODS,
  ...NUMBER_METHODS,
  ...PRIMITIVE_METHODS,
  ...REGEXP_METHODS,
  ...[...SAFE_GLOBALS.values()].flatMap(callableMemberNames),
])

function callableMemberNames(global: unknown): string[] {
  const members = [...(describeBuiltin(global)?.members ?? [])]
  return members.filter(([, member]) => describeBuiltin(member)?.invoke).map(([name]) => name)
}

export function checkMemberName(name: string): string {
  if (FORBIDDEN_MEMBER_NAMES.has(name)) throw refusedMember(name)
  return name
}

export function assertReadable(value: unknown, name: string): void {
  if (value == null) throw new TypeError(`Cannot read properties of ${value} (reading '${name}')`)
}

/** Inherited members read as absent: only a value's own data is visible to an expression. */
export function readMember(value: unknown, name: string): unknown {
  assertReadable(value, name)
  checkMemberName(name)
  const builtin = describeBuiltin(value)
  if (builtin) return builtin.members.get(name)

  const owner: object = Object(value)
  const isVisible = Object.hasOwn(owner, name) || (value instanceof RegExp && REGEXP_FIELDS.has(name))
  return isVisible ? refuseHostFunction(Reflect.get(owner, name), name) : undefined
}

/**
 * Guards every way by which a stored value enters an expression. An extension may keep a function in a variable, and
 * an expression that held it could have it called: as the second argument of `replace`, or as a record's `toString`.
 */
export function refuseHostFunction(value: unknown, name: string): unknown {
  if (typeof value === 'function') throw refusedMember(name)
  return value
}

export function hasMember(value: unknown, name: string): boolean {
  const builtin = describeBuiltin(value)
  return builtin ? builtin.members.get(name) != null : name in Object(value)
}

export function resolveMethod(receiver: unknown, name: string): Invoke | undefined {
  const builtin = describeBuiltin(receiver)
  if (builtin) return describeBuiltin(builtin.members.get(name))?.invoke

  const kind = methodsOf(receiver)
  if (!kind?.names.has(name)) return undefined
  // From the prototype, not the receiver: a stored list could carry a function of its own under this name.
  return (args) => refuseHostFunction(Reflect.apply(Reflect.get(kind.prototype, name), receiver, args), name)
}

function methodsOf(receiver: unknown): { names: ReadonlySet<string>; prototype: object } | undefined {
  if (typeof receiver === 'string') return { names: STRING_METHODS, prototype: String.prototype }
  if (typeof receiver === 'number') return { names: NUMBER_METHODS, prototype: Number.prototype }
  if (typeof receiver === 'boolean') return { names: PRIMITIVE_METHODS, prototype: Boolean.prototype }
  if (typeof receiver === 'bigint') return { names: PRIMITIVE_METHODS, prototype: BigInt.prototype }
  if (Array.isArray(receiver)) return { names: ARRAY_METHODS, prototype: Array.prototype }
  if (receiver instanceof RegExp) return { names: REGEXP_METHODS, prototype: RegExp.prototype }
  return undefined
}

function refusedMember(name: string): UnsafeExpressionError {
  return new UnsafeExpressionError([{ code: 'member', detail: `.${name}` }])
}
