/*
 * Turns a condition text into a predicate built of nested closures, so that the text is parsed
 * once and can be tested repeatedly. `prepareSource` yields the source to parse and the offsets of
 * its variable calls; `compile` then walks the tree and refuses node types it does not handle.
 * Variables are looked up during evaluation, through the reader given to the predicate.
 */
import { type AnyNode, type CallExpression, parseExpression } from '../../expressions/parser'
import type { FlowValue } from '../flow-value'
import { ChapterFlowExpressionError, refuse } from './expression-error'
import { FORBIDDEN_NAMES, MAX_DEPTH, MAX_LENGTH, MAX_TOKENS } from './limits'
import { BINARY_OPERATORS, requireBoolean, requireFlowValue, UNARY_OPERATORS } from './operators'
import { prepareSource, VARIABLE_CALL_NAME } from './prepare-source'

type VariableReader = (name: string) => unknown
export type FlowPredicate = (read: VariableReader) => boolean

type Step = (read: VariableReader) => FlowValue

/**
 * One object serves the whole walk: `nodeCount` adds up across sibling branches, whereas the depth
 * is passed down and differs by branch.
 */
interface Compilation {
  variableCalls: ReadonlySet<number>
  nodeCount: number
}

/** The test of a code node. Compiling and evaluating both fail with a `ChapterFlowExpressionError`. */
export function compileChapterFlowExpression(text: string): FlowPredicate {
  if (!text.trim()) refuse('empty')
  if (text.length > MAX_LENGTH) refuse('too-complex')
  const { tree, variableCalls } = parse(text)
  const evaluate = compile(tree, 0, { variableCalls, nodeCount: 0 })
  return (read) => requireBoolean(evaluate(read))
}

function parse(text: string) {
  try {
    const { source, variableCalls } = prepareSource(text)
    return { tree: parseExpression(source), variableCalls }
  } catch (error) {
    // A refusal keeps its own reason; other errors, such as the parser's, become `syntax`.
    if (error instanceof ChapterFlowExpressionError) throw error
    return refuse('syntax')
  }
}

function compile(node: AnyNode, depth: number, compilation: Compilation): Step {
  if (++compilation.nodeCount > MAX_TOKENS || depth > MAX_DEPTH) refuse('too-complex')
  const operand = (child: AnyNode) => compile(child, depth + 1, compilation)

  switch (node.type) {
    case 'Literal': {
      // Checked while compiling, so an unfit literal fails even in a branch that evaluation would
      // skip.
      const value = requireFlowValue(node.value)
      return () => value
    }
    case 'Identifier':
    case 'MemberExpression':
      return compileRead(staticVariableName(node, 0))
    case 'CallExpression':
      return compileRead(calledVariableName(node, compilation))
    case 'UnaryExpression': {
      const apply = UNARY_OPERATORS[node.operator] ?? refuse('unsupported', node.operator)
      const argument = operand(node.argument)
      return (read) => apply(argument(read))
    }
    case 'LogicalExpression': {
      if (node.operator === '??') refuse('unsupported', node.operator)
      // Both sides are compiled before either runs, so an unsupported right side fails at once.
      // Evaluation does stop early: when `a` is false in `a && b`, `b` is not read, and its
      // absence raises no error.
      const [left, right] = [operand(node.left), operand(node.right)]
      if (node.operator === '&&') return (read) => requireBoolean(left(read)) && requireBoolean(right(read))
      return (read) => requireBoolean(left(read)) || requireBoolean(right(read))
    }
    case 'BinaryExpression': {
      const apply = BINARY_OPERATORS[node.operator] ?? refuse('unsupported', node.operator)
      const [left, right] = [operand(node.left), operand(node.right)]
      return (read) => apply(left(read), right(read))
    }
    default:
      return refuse('unsupported', node.type)
  }
}

function compileRead(name: string): Step {
  if (!name.trim()) refuse('invalid-variable')
  return (read) => {
    const value = read(name)
    // `undefined` from the reader means that the variable is missing. Other values, null included,
    // go to the value check.
    return value === undefined ? refuse('missing-variable', name) : requireFlowValue(value)
  }
}

/** `a.b` is no member access: it is the variable named "a.b". */
function staticVariableName(node: AnyNode, depth: number): string {
  if (depth > MAX_DEPTH) refuse('too-complex')
  if (node.type === 'Identifier') {
    // Applies to each piece of a dotted name, since the recursion ends here for both sides of a
    // dot.
    return FORBIDDEN_NAMES.has(node.name) ? refuse('invalid-variable', node.name) : node.name
  }
  if (node.type !== 'MemberExpression' || node.computed || node.optional) return refuse('unsupported', node.type)
  // For `a.b.c` the object side yields "a.b" and the property "c", which gives "a.b.c".
  return `${staticVariableName(node.object, depth + 1)}.${staticVariableName(node.property, depth + 1)}`
}

function calledVariableName(call: CallExpression, { variableCalls }: Compilation): string {
  const { callee } = call
  const [name, ...surplus] = call.arguments
  // The callee's name is not enough: it must also start at an offset that `prepareSource`
  // reported. The same identifier elsewhere is refused.
  const isVariableCall =
    callee.type === 'Identifier' && callee.name === VARIABLE_CALL_NAME && variableCalls.has(callee.start)
  const isPlain = isVariableCall && !call.optional && surplus.length === 0
  // The argument must be a string literal, so the variable's name is fixed at compile time; a
  // computed name is refused.
  return isPlain && name?.type === 'Literal' && typeof name.value === 'string'
    ? name.value
    : refuse('unsupported', 'call')
}
