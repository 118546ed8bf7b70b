/*
 * Gives the operators of conditions their meaning over flow values. Both tables are keyed by
 * operator text, and apart from equality their functions check operand types before computing, so
 * a mismatch is refused and not converted as JavaScript would. Arithmetic also checks its result,
 * so what it passes on to the next operator is finite.
 */
import { type FlowValue, isFlowValue } from '../flow-value'
import { refuse } from './expression-error'

type Unary = (operand: FlowValue) => FlowValue
type Binary = (left: FlowValue, right: FlowValue) => FlowValue

export function requireFlowValue(value: unknown): FlowValue {
  if (isFlowValue(value)) return value
  // A number that is no flow value is NaN or infinite, hence its own code; undefined, objects and
  // lists count as a wrong type.
  return typeof value === 'number' ? refuse('non-finite') : refuse('invalid-type', 'primitive')
}

export function requireBoolean(value: FlowValue): boolean {
  return typeof value === 'boolean' ? value : refuse('invalid-type', 'boolean')
}

function requireNumber(value: FlowValue): number {
  return typeof value === 'number' ? value : refuse('invalid-type', 'number')
}

function arithmetic(calculate: (left: number, right: number) => number): Binary {
  // For 1 / 0 both operands pass, the result is Infinity, and the outer check refuses it as
  // non-finite.
  return (left, right) => requireFlowValue(calculate(requireNumber(left), requireNumber(right)))
}

/**
 * Refuses mixed operands: 12 > '1' fails, whereas 12 == '1' is simply false.
 */
function comparison(holds: <Operand extends number | string>(left: Operand, right: Operand) => boolean): Binary {
  return (left, right) => {
    if (typeof left === 'number' && typeof right === 'number') return holds(left, right)
    if (typeof left === 'string' && typeof right === 'string') return holds(left, right)
    return refuse('invalid-type', 'comparison')
  }
}

/**
 * These need no check of the result: negating a finite number leaves it finite.
 */
export const UNARY_OPERATORS: Readonly<Record<string, Unary>> = {
  '!': (operand) => !requireBoolean(operand),
  '+': requireNumber,
  '-': (operand) => -requireNumber(operand),
}

/** No operator converts a type: "==" is strict, and "+" never joins texts. */
export const BINARY_OPERATORS: Readonly<Record<string, Binary>> = {
  '==': (left, right) => left === right,
  '===': (left, right) => left === right,
  '!=': (left, right) => left !== right,
  '!==': (left, right) => left !== right,
  '<': comparison((left, right) => left < right),
  '<=': comparison((left, right) => left <= right),
  '>': comparison((left, right) => left > right),
  '>=': comparison((left, right) => left >= right),
  '+': arithmetic((left, right) => left + right),
  '-': arithmetic((left, right) => left - right),
  '*': arithmetic((left, right) => left * right),
  '/': arithmetic((left, right) => left / right),
  '%': arithmetic((left, right) => left % right),
  '**': arithmetic((left, right) => left ** right),
}
