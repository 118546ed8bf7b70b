/*
 * Supplies the functions behind an expression's operators, in two tables keyed by the operator as
 * written. The arithmetic, bitwise and ordering entries go through `converting`, which prepares
 * each operand before the platform's own conversion runs. Equality, `in`, `instanceof` and
 * `typeof` have their own functions, because there a builtin's description or a record without a
 * prototype needs a different answer from the platform's. `toText` applies the same preparation
 * wherever a value must become text.
 */
import { isObject } from '@engine/base/records'
import { describeBuiltin } from './builtin'

export type UnaryOperation = (operand: unknown) => unknown
export type BinaryOperation = (left: unknown, right: unknown) => unknown

/** A stored record may have no prototype; the platform then refuses to convert it, but it is a record like any other. */
function convertible(value: unknown): unknown {
  return isObject(value) && Object.getPrototypeOf(value) === null ? '[object Object]' : value
}

export function toText(value: unknown): string {
  return String(convertible(value))
}

/** The types only admit numbers; the operator itself converts whatever it is given, as authors expect of it. */
function converting(operator: (left: number, right: number) => unknown) {
  // The operands arrive as a list, so one wrapper serves both tables: `-a` passes one operand, `a
  // - b` two.
  return (...operands: unknown[]): unknown => Reflect.apply(operator, undefined, operands.map(convertible))
}

function looselyEqual(left: unknown, right: unknown): boolean {
  // Two objects are compared by identity before any conversion. Otherwise two different records
  // without a prototype would both become '[object Object]' and count as equal.
  if (isObject(left) && isObject(right)) return left === right
  // biome-ignore lint/suspicious/noDoubleEquals: authors compare a number with its text
  return convertible(left) == convertible(right)
}

function hasProperty(name: unknown, owner: unknown): boolean {
  if (!isObject(owner) || describeBuiltin(owner)) throw new TypeError("Cannot use 'in' operator on a non-object value")
  return toText(name) in owner
}

function isInstance(value: unknown, type: unknown): boolean {
  const instanceType = describeBuiltin(type)?.instanceType
  if (!instanceType) throw new TypeError("Right-hand side of 'instanceof' is not callable")
  // `Object` is a special case because a record without a prototype would fail the platform's
  // `instanceof Object`.
  return instanceType === Object ? isObject(value) : value instanceof instanceType
}

function typeOf(value: unknown): string {
  return describeBuiltin(value)?.invoke ? 'function' : typeof value
}

export const UNARY_OPERATORS = {
  '-': converting((a) => -a),
  '+': converting((a) => +a),
  '~': converting((a) => ~a),
  '!': (operand) => !operand,
  typeof: typeOf,
  // The operand's step has already run when this is called; just its result is dropped.
  void: () => undefined,
} satisfies Record<string, UnaryOperation>

export const BINARY_OPERATORS = {
  '==': looselyEqual,
  '!=': (a, b) => !looselyEqual(a, b),
  '===': (a, b) => a === b,
  '!==': (a, b) => a !== b,
  '<': converting((a, b) => a < b),
  '<=': converting((a, b) => a <= b),
  '>': converting((a, b) => a > b),
  '>=': converting((a, b) => a >= b),
  '<<': converting((a, b) => a << b),
  '>>': converting((a, b) => a >> b),
  '>>>': converting((a, b) => a >>> b),
  '+': converting((a, b) => a + b),
  '-': converting((a, b) => a - b),
  '*': converting((a, b) => a * b),
  '/': converting((a, b) => a / b),
  '%': converting((a, b) => a % b),
  '**': converting((a, b) => a ** b),
  '|': converting((a, b) => a | b),
  '^': converting((a, b) => a ^ b),
  '&': converting((a, b) => a & b),
  in: hasProperty,
  instanceof: isInstance,
} satisfies Record<string, BinaryOperation>
