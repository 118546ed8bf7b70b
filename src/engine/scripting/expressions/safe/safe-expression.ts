/*
 * Compiles the text of an expression into a tree of closures and evaluates it by calling the root
 * one, without ever running the text as code. The length is checked first, then the parser builds
 * the syntax tree, and `ExpressionCompiler` turns each node into a step bound to its children's
 * steps. Refusals are collected during that walk and thrown together at its end, so an evaluator
 * exists just for a text with no issue. Each evaluation first reads all parameters into an array,
 * which the identifier steps then index by position.
 */
import { type AnyNode, type Literal, parseExpression, type TemplateLiteral, type UnaryExpression } from '../parser'
import { compileCall, compileMember, compileRecord } from './access-steps'
import { SAFE_GLOBALS } from './globals'
import { refuseHostFunction } from './members'
import { BINARY_OPERATORS, type BinaryOperation, toText, UNARY_OPERATORS, type UnaryOperation } from './operators'
import { type ExpressionParameter, SHORT_CIRCUIT, type Step, type StepCompiler, type VariableReader } from './step'
import { type ExpressionIssue, formatIssue, UnsafeExpressionError } from './unsafe-expression-error'

/**
 * Checked before parsing, so an overlong text costs no parser work. The other two limits apply
 * while the tree is being compiled.
 */
export const MAX_EXPRESSION_LENGTH = 20_000
export const MAX_NODES = 10_000
/**
 * The root is compiled at depth 0, so a chain of 201 nested nodes still passes and the next level
 * is refused.
 */
export const MAX_DEPTH = 200

/** How a refused construct is named to the author. */
const NODE_DETAIL: Partial<Record<AnyNode['type'], string>> = {
  ArrowFunctionExpression: '=>',
  AwaitExpression: 'await',
  ClassExpression: 'class',
  FunctionExpression: 'function',
  ImportExpression: 'import()',
  NewExpression: 'new',
  SequenceExpression: ',',
  SpreadElement: '...',
  Super: 'super',
  TaggedTemplateExpression: 'tag`...`',
  ThisExpression: 'this',
  UpdateExpression: '++',
  YieldExpression: 'yield',
}

/**
 * These are reported under the code 'function'; other node types that reach the default case get
 * 'syntax'.
 */
const FUNCTION_NODE_TYPES = new Set(['ArrowFunctionExpression', 'ClassExpression', 'FunctionExpression'])

interface SafeExpressionOptions {
  /** The identifier that, called with a name, reads that variable. */
  readHelper?: string
  /**
   * The order counts: a parameter's position here is its index in `parameterValues`. If a name
   * occurs twice, the later entry wins.
   */
  parameters?: readonly ExpressionParameter[]
}

export type ExpressionEvaluator = (read: VariableReader) => unknown

/**
 * Turns an author's text into an evaluator that can compute and read variables, and can reach nothing else.
 * Throws the parser's syntax error, or an `UnsafeExpressionError` that lists everything refused.
 */
export function compileSafeExpression(text: string, options: SafeExpressionOptions = {}): ExpressionEvaluator {
  assertExpressionLength(text)
  const { readHelper, parameters = [] } = options
  const root = new ExpressionCompiler(readHelper, parameters).compileWhole(parseExpression(text))
  // All parameters are read afresh for each evaluation and before the root step runs, even those
  // in a branch that is not taken. A host function in any of them therefore stops the evaluation.
  return (read) => root({ read, parameterValues: parameters.map((parameter) => readParameter(parameter, read)) })
}

export function assertExpressionLength(text: string): void {
  if (text.length > MAX_EXPRESSION_LENGTH) throw new UnsafeExpressionError([{ code: 'too-complex', detail: 'length' }])
}

/**
 * No parameter or read helper is given, so the text can use literals, operators and safe globals,
 * and the reader's result plays no part.
 */
export function evaluateSafeConstantExpression(text: string): unknown {
  return compileSafeExpression(text)(() => undefined)
}

/**
 * The fallback applies to `undefined` alone; a variable holding null keeps its null. The function
 * check comes first, so a stored host function raises an error and is not replaced by the global.
 */
function readParameter({ variableName, fallbackGlobalName }: ExpressionParameter, read: VariableReader): unknown {
  const value = refuseHostFunction(read(variableName), variableName)
  return value === undefined && fallbackGlobalName !== undefined ? SAFE_GLOBALS.get(fallbackGlobalName) : value
}

/**
 * One instance serves one text, because the issues and the node count add up over the whole walk
 * and are not reset.
 */
class ExpressionCompiler implements StepCompiler {
  /**
   * Keyed by the formatted issue, so a repeated problem is listed once, at the place where it was
   * first met.
   */
  private readonly issues = new Map<string, ExpressionIssue>()
  private readonly positions: Map<string, number>
  private nodeCount = 0
  private depth = 0

  constructor(
    readonly readHelper: string | undefined,
    private readonly parameters: readonly ExpressionParameter[],
  ) {
    this.positions = new Map(parameters.map(({ name }, position) => [name, position]))
  }

  /**
   * Fallback names are checked before the tree, so their issues come first. The throw waits until
   * the whole tree is compiled, which lets one error list everything.
   */
  compileWhole(root: AnyNode): Step {
    for (const { fallbackGlobalName: name } of this.parameters) {
      if (name !== undefined && !SAFE_GLOBALS.has(name)) this.refuse('global', name)
    }
    const step = this.compile(root)
    if (this.issues.size > 0) throw new UnsafeExpressionError([...this.issues.values()])
    return step
  }

  compile(node: AnyNode): Step {
    // Returning here without visiting the children is what bounds the recursion. The node count
    // covers the whole text, while the depth falls again after each node, so siblings do not add
    // to it.
    if (++this.nodeCount > MAX_NODES || this.depth > MAX_DEPTH) return this.refuse('too-complex', 'size')
    this.depth++
    const step = this.compileByType(node)
    this.depth--
    return step
  }

  /**
   * The returned step lets the parent node finish compiling. It throws if run, but `compileWhole`
   * rejects the text before an evaluator is handed out.
   */
  refuse(code: ExpressionIssue['code'], detail: string): Step<never> {
    const issue = { code, detail }
    this.issues.set(formatIssue(issue), issue)
    return () => {
      throw new UnsafeExpressionError([issue])
    }
  }

  parameterNamed(name: string): ExpressionParameter | undefined {
    const position = this.positions.get(name)
    return position === undefined ? undefined : this.parameters[position]
  }

  /**
   * Node types are admitted by name and everything else falls to the default refusal, so syntax
   * that the parser newly accepts stays refused until a case is added.
   */
  private compileByType(node: AnyNode): Step {
    switch (node.type) {
      case 'Literal':
        return compileLiteral(node)
      case 'Identifier':
        return this.compileIdentifier(node.name)
      case 'TemplateLiteral':
        return this.compileTemplate(node)
      case 'ArrayExpression': {
        // A gap in the list is null in the tree and yields `undefined`, so `[, 1]` becomes
        // `[undefined, 1]` with no hole.
        const elements = node.elements.map((element) => element && this.compile(element))
        return (context) => elements.map((element) => element?.(context))
      }
      case 'ObjectExpression':
        return compileRecord(node, this)
      case 'UnaryExpression':
        return this.compileUnary(node)
      case 'BinaryExpression': {
        const operate: BinaryOperation = BINARY_OPERATORS[node.operator]
        const left = this.compile(node.left)
        const right = this.compile(node.right)
        return (context) => operate(left(context), right(context))
      }
      case 'LogicalExpression':
        // Both sides are compiled even though the right one may never run, so a refused construct
        // there still rejects the text.
        return joinLogical(node.operator, this.compile(node.left), this.compile(node.right))
      case 'ConditionalExpression': {
        const test = this.compile(node.test)
        const consequent = this.compile(node.consequent)
        const alternate = this.compile(node.alternate)
        return (context) => (test(context) ? consequent(context) : alternate(context))
      }
      case 'ChainExpression':
        return endChain(this.compile(node.expression))
      case 'MemberExpression':
        return compileMember(node, this)
      case 'CallExpression':
        return compileCall(node, this)
      case 'AssignmentExpression':
        return this.refuse('syntax', node.operator)
      case 'MetaProperty':
        return this.refuse('syntax', `${node.meta.name}.${node.property.name}`)
      default:
        return this.refuse(
          FUNCTION_NODE_TYPES.has(node.type) ? 'function' : 'syntax',
          NODE_DETAIL[node.type] ?? node.type,
        )
    }
  }

  /**
   * A parameter takes precedence over the read helper and over a safe global of the same name. The
   * bare helper is refused because it may not be used as a value.
   */
  private compileIdentifier(name: string): Step {
    const position = this.positions.get(name)
    if (position !== undefined) return (context) => context.parameterValues[position]
    if (name === this.readHelper) return this.refuse('syntax', 'var')
    if (!SAFE_GLOBALS.has(name)) return this.refuse('global', name)
    const value = SAFE_GLOBALS.get(name)
    return () => value
  }

  /**
   * There is one more fixed text than there are substitutions, so each substitution is followed by
   * the text at `index + 1`. For '${a}-${s}' the texts are '', '-' and ''.
   */
  private compileTemplate(node: TemplateLiteral): Step {
    const texts = node.quasis.map((quasi) => quasi.value.cooked)
    if (texts.some((text) => text == null)) return this.refuse('syntax', '`\\`')
    const substitutions = node.expressions.map((expression) => this.compile(expression))
    return (context) =>
      substitutions.reduce((text, step, index) => text + toText(step(context)) + texts[index + 1], texts[0] ?? '')
  }

  private compileUnary({ operator, argument }: UnaryExpression): Step {
    // Must come before the lookup, since the operator table has no entry for `delete`.
    if (operator === 'delete') return this.refuse('syntax', operator)
    const operate: UnaryOperation = UNARY_OPERATORS[operator]
    const operand = this.compile(argument)
    return (context) => operate(operand(context))
  }
}

function compileLiteral({ regex, value }: Literal): Step {
  // A new one each time, or `lastIndex` would carry over from one evaluation to the next.
  return regex ? () => new RegExp(regex.pattern, regex.flags) : () => value
}

/**
 * The right step is called just when the left value does not decide the result, as in `0 ?? 1`,
 * which gives 0 without running it.
 */
function joinLogical(operator: '&&' | '||' | '??', left: Step, right: Step): Step {
  switch (operator) {
    case '&&':
      return (context) => left(context) && right(context)
    case '||':
      return (context) => left(context) || right(context)
    case '??':
      return (context) => left(context) ?? right(context)
  }
}

/**
 * Without this the internal marker would leak out as a value: `nothing?.b.c` must give `undefined`
 * when `nothing` is null.
 */
function endChain(chain: Step): Step {
  return (context) => {
    const value = chain(context)
    return value === SHORT_CIRCUIT ? undefined : value
  }
}
