/*
 * Classifies the identifiers of an expression by how they are used, recording the offset of each
 * one's first character. The text is parsed, then `ReferenceWalker` descends the tree with the set
 * of names bound at each place, widening it wherever a function, block, class, loop or catch
 * clause binds more. The helpers below it say which child is a mere name, which stands where a
 * global is expected, and which names a node binds. All marks go into the one analysis object that
 * is returned, and an offset may be in several of its sets.
 */
import { isObject } from '@engine/base/records'
import { type AnyNode, NODE_OFFSET, type Pattern, type TextRange } from '../parser'
import { parseConditionExpression } from './sanitize'
import { EXPRESSION_GLOBALS } from './words'

/** What each identifier of a text is, by the offset of its first character. */
export interface ExpressionAnalysis {
  /** Used as a value. */
  referenceStarts: Set<number>
  /** A global's name where only the global makes sense: before a member, called, or after `instanceof`. */
  globalReferenceStarts: Set<number>
  /** Bound inside the expression itself. */
  localReferenceStarts: Set<number>
  /** A key, a member's name or a label. */
  nonReferenceStarts: Set<number>
  opaqueRanges: TextRange[]
}

/** Every name bound at a place, those of the enclosing scopes included. */
type Scope = ReadonlySet<string>
type FunctionNode = Extract<AnyNode, { params: Pattern[] }>

/** The evaluator refuses functions, but their bindings are followed so that a list of variable names is still right. */
export function analyzeExpressionSyntax(text: string): ExpressionAnalysis {
  const { ast, opaqueRanges } = parseConditionExpression(text)
  const analysis: ExpressionAnalysis = {
    referenceStarts: new Set(),
    globalReferenceStarts: new Set(),
    localReferenceStarts: new Set(),
    nonReferenceStarts: new Set(),
    opaqueRanges,
  }
  new ReferenceWalker(analysis).walk(ast, new Set())
  return analysis
}

class ReferenceWalker {
  constructor(private readonly analysis: ExpressionAnalysis) {}

  /**
   * In `Math.max(a)`, offset 0 is marked as a reference and, if `Math` is a known global, as a
   * global reference too; `max` at 5 is a non-reference and `a` at 9 a reference. A bound
   * identifier is in both the reference and the local set, so a caller looking for outside
   * variables must subtract the latter.
   */
  walk(node: AnyNode, outer: Scope): void {
    const { referenceStarts, localReferenceStarts, globalReferenceStarts, nonReferenceStarts } = this.analysis
    if (node.type === 'Identifier') {
      mark(referenceStarts, node)
      if (outer.has(node.name)) mark(localReferenceStarts, node)
    } else if (node.type === 'ThisExpression' || node.type === 'Super' || node.type === 'MetaProperty') {
      // The children are not visited, so the two words of `new.target` are not mistaken for
      // variables.
      mark(localReferenceStarts, node)
    } else if (isFunction(node)) {
      this.walkFunction(node, outer)
    } else {
      const global = globalPosition(node)
      if (global?.type === 'Identifier' && EXPRESSION_GLOBALS.has(global.name)) mark(globalReferenceStarts, global)
      const name = namePosition(node)
      if (name) mark(nonReferenceStarts, name)
      if (isMemberDefinition(node)) mark(nonReferenceStarts, node)

      const inner = this.enlarge(outer, bindingsOpenedBy(node))
      for (const child of childrenOf(node)) {
        // The value a `switch` tests is evaluated outside its braces, so names declared in the
        // cases are not bound there.
        const isOutside = node.type === 'SwitchStatement' && child === node.discriminant
        if (child !== name) this.walk(child, isOutside ? outer : inner)
      }
    }
  }

  private walkFunction(node: FunctionNode, outer: Scope): void {
    // An arrow function has no `arguments` of its own and sees that of the enclosing scope.
    const enclosing = node.type === 'ArrowFunctionExpression' ? outer : new Set([...outer, 'arguments'])
    const scope = this.enlarge(enclosing, node.id ? [node.id, ...node.params] : node.params)
    for (const parameter of node.params) this.walk(parameter, scope)
    // The body's `var` names are added after the parameters are walked: in `(x = y) => { var y }`
    // the default refers to an outer `y`.
    this.walk(node.body, this.enlarge(scope, hoistedBindings(node.body)))
  }

  /**
   * Copies the set instead of adding to it, because the outer scope is still used for sibling
   * nodes. The binding identifiers themselves are marked as local here too.
   */
  private enlarge(scope: Scope, bindings: readonly Pattern[]): Scope {
    if (bindings.length === 0) return scope
    const names = new Set(scope)
    for (const identifier of bindings.flatMap(boundIdentifiers)) {
      names.add(identifier.name)
      mark(this.analysis.localReferenceStarts, identifier)
    }
    return names
  }
}

function mark(starts: Set<number>, node: AnyNode): void {
  // Node positions are shifted against the caller's text by this constant; subtracting it gives
  // the offset in that text.
  starts.add(node.start - NODE_OFFSET)
}

function isNode(value: unknown): value is AnyNode {
  return isObject(value) && 'type' in value
}

function childrenOf(node: AnyNode): AnyNode[] {
  // Looks through every property of the node, flattening lists by one level. The filter drops
  // strings, numbers and the nulls that stand for gaps or absent parts.
  return Object.values(node).flat().filter(isNode)
}

function isFunction(node: AnyNode): node is FunctionNode {
  return 'params' in node
}

function isMemberDefinition(node: AnyNode): boolean {
  if (node.type === 'Property') return node.method || node.kind !== 'init'
  return (node.type === 'MethodDefinition' || node.type === 'PropertyDefinition') && !node.computed
}

function globalPosition(node: AnyNode): AnyNode | null | undefined {
  switch (node.type) {
    case 'MemberExpression':
      return node.object
    case 'CallExpression':
    case 'NewExpression':
      return node.callee
    case 'BinaryExpression':
      return node.operator === 'instanceof' ? node.right : undefined
    case 'ClassExpression':
    case 'ClassDeclaration':
      return node.superClass
    default:
      return undefined
  }
}

/** The child that is a name and no value. */
function namePosition(node: AnyNode): AnyNode | null | undefined {
  switch (node.type) {
    case 'MemberExpression':
      return node.computed ? undefined : node.property
    case 'Property':
      return node.computed || node.shorthand ? undefined : node.key
    case 'MethodDefinition':
    case 'PropertyDefinition':
      return node.computed ? undefined : node.key
    case 'LabeledStatement':
    case 'BreakStatement':
    case 'ContinueStatement':
      return node.label
    default:
      return undefined
  }
}

function bindingsOpenedBy(node: AnyNode): Pattern[] {
  switch (node.type) {
    case 'BlockStatement':
      return node.body.flatMap(lexicalBindings)
    case 'StaticBlock':
      // A static block is a `var` scope of its own, so its hoisted names are bound here and not by
      // the function around it.
      return node.body.flatMap((statement) => [...lexicalBindings(statement), ...hoistedBindings(statement)])
    case 'SwitchStatement':
      // All cases share one scope: a `let` in one branch is bound in the others as well.
      return node.cases.flatMap((branch) => branch.consequent).flatMap(lexicalBindings)
    case 'CatchClause':
      return node.param ? [node.param] : []
    case 'ClassExpression':
    case 'ClassDeclaration':
      return node.id ? [node.id] : []
    case 'ForStatement':
      return node.init ? lexicalBindings(node.init) : []
    case 'ForInStatement':
    case 'ForOfStatement':
      return lexicalBindings(node.left)
    default:
      return []
  }
}

function lexicalBindings(node: AnyNode): Pattern[] {
  // A `var` is left out because it belongs to the whole function; `hoistedBindings` collects it.
  if (node.type === 'VariableDeclaration') return node.kind === 'var' ? [] : node.declarations.map(({ id }) => id)
  return (node.type === 'FunctionDeclaration' || node.type === 'ClassDeclaration') && node.id ? [node.id] : []
}

/** The `var` declarations that belong to the function around the node. */
function hoistedBindings(node: AnyNode): Pattern[] {
  // Nested functions and class bodies keep their own `var` names, so the search stops there.
  if (isFunction(node) || node.type === 'ClassBody') return []
  if (node.type === 'VariableDeclaration' && node.kind === 'var') return node.declarations.map(({ id }) => id)
  return childrenOf(node).flatMap(hoistedBindings)
}

/**
 * Finds the names a pattern binds, leaving out keys and default values: `{ a, b: [c = 1], ...d }`
 * gives `a`, `c` and `d`. A gap in an array pattern is null and binds nothing.
 */
function boundIdentifiers(pattern: Pattern | null): Extract<Pattern, { type: 'Identifier' }>[] {
  switch (pattern?.type) {
    case 'Identifier':
      return [pattern]
    case 'AssignmentPattern':
      return boundIdentifiers(pattern.left)
    case 'RestElement':
      return boundIdentifiers(pattern.argument)
    case 'ArrayPattern':
      return pattern.elements.flatMap(boundIdentifiers)
    case 'ObjectPattern':
      return pattern.properties.flatMap((entry) => boundIdentifiers(entry.type === 'Property' ? entry.value : entry))
    default:
      return []
  }
}
