import { parseStringLiteral } from '../parser'
import { assertExpressionLength } from '../safe/safe-expression'
import { analyzeExpressionSyntax, type ExpressionAnalysis } from './analyze'
import { GeneratedNames, type ParameterBinding } from './generated-names'
import { rewriteLegacyBranchSpecialVariables } from './legacy-branch'
import {
  type IdentifierChain,
  isIdentifierStart,
  isRegexStart,
  nextNonWhitespace,
  nextNonWhitespaceIndex,
  previousIdentifier,
  previousNonWhitespace,
  quotedEnd,
  readIdentifierChain,
  readUuidScopedKey,
  regexLiteralEnd,
} from './lexical'
import { type Rewrite, rewriteCode } from './rewrite-code'
import {
  EXPRESSION_ALWAYS_GLOBALS,
  EXPRESSION_GLOBALS,
  EXPRESSION_KEYWORDS,
  LEGACY_BRANCH_BARE_GLOBALS,
  LEGACY_IF_CONTEXTUAL_VARIABLE_ROOTS,
  WORD_OPERATORS,
} from './words'

export interface VariableExpressionOptions {
  /**
   * The rules under which the visibility of choice options has always been written: every dotted name and every
   * reserved word is a variable, and only seven globals are known.
   */
  legacyBranchVariables?: boolean
}

interface TransformedExpression {
  expression: string
  parameterBindings: ParameterBinding[]
  /** Without those that are read through a computed `var(...)`. */
  variableNames: string[]
  readHelper: string
}

/**
 * Rewrites an author's text for the safe evaluator. A dotted chain is one variable (`player.hp`), not a member of
 * one; `var("any name")` reads a variable whose name is no identifier; `and`, `or` and `not` are operators.
 */
export function transformVariableExpression(
  text: string,
  { legacyBranchVariables = false }: VariableExpressionOptions = {},
): TransformedExpression {
  // The evaluator's own check comes too late: the cost of rewriting grows with the square of the length.
  assertExpressionLength(text.trim())
  const source = (legacyBranchVariables ? rewriteLegacyBranchSpecialVariables(text) : text).trim()
  const names = new GeneratedNames(source)
  const rewriter = new VariableRewriter(source, names, legacyBranchVariables)
  const expression = rewriteCode(source, (index, output) => rewriter.rewriteAt(index, output))
  const { parameterBindings, variableNames, readHelper } = names
  return { expression, parameterBindings, variableNames, readHelper }
}

function decodeQuotedVariableName(text: string): string | null {
  return text.startsWith('"') || text.startsWith("'") ? parseStringLiteral(text) : null
}

class VariableRewriter {
  private readonly analysis: ExpressionAnalysis
  private readonly opaqueEnds: Map<number, number>

  constructor(
    private readonly text: string,
    private readonly names: GeneratedNames,
    private readonly isLegacy: boolean,
  ) {
    this.analysis = analyzeExpressionSyntax(text)
    this.opaqueEnds = new Map(this.analysis.opaqueRanges.map(({ start, end }) => [start, end]))
  }

  rewriteAt(index: number, output: string): Rewrite | undefined {
    const opaqueEnd = this.opaqueEnds.get(index)
    if (opaqueEnd !== undefined) return { end: opaqueEnd }
    // The grammar knows no "not": it takes `not /a/` for a row of divisions.
    if (this.text[index] === '/' && isRegexStart(output, output.length)) {
      return { end: regexLiteralEnd(this.text, index) }
    }

    const key = readUuidScopedKey(this.text, index)
    if (key) {
      const end = index + key.length
      return { end, replacement: this.isCalled(end) ? this.readReceiver(key) : this.names.readCall(key) }
    }

    if (!isIdentifierStart(this.text, index)) return undefined
    const chain = readIdentifierChain(this.text, index)
    return { end: chain.end, replacement: this.rewriteChain(chain) }
  }

  private rewriteChain(chain: IdentifierChain): string | undefined {
    const { name, start, end } = chain
    const { localReferenceStarts, nonReferenceStarts, referenceStarts } = this.analysis
    if (previousNonWhitespace(this.text, start) === '.') return undefined
    if (localReferenceStarts.has(start) || nonReferenceStarts.has(start)) return undefined
    const operator = WORD_OPERATORS.get(name)
    if (operator) return operator
    if (name === 'var' && this.isCalled(end)) {
      this.noteLiteralArgument(nextNonWhitespaceIndex(this.text, end) + 1)
      return this.names.readHelper
    }
    if (!referenceStarts.has(start)) return undefined
    return this.isLegacy ? this.rewriteLegacyReference(chain) : this.rewriteReference(chain)
  }

  private rewriteReference(chain: IdentifierChain): string | undefined {
    const { root, start, end } = chain
    const rest = this.text.slice(start + root.length, end)
    if (root === 'undefined' || this.isUsedAsGlobal(chain)) return this.names.globalParameter(root) + rest
    if (LEGACY_IF_CONTEXTUAL_VARIABLE_ROOTS.has(root)) return this.names.valueParameter(root) + rest
    return this.readVariable(chain)
  }

  private rewriteLegacyReference(chain: IdentifierChain): string | undefined {
    const { name, root } = chain
    if (LEGACY_BRANCH_BARE_GLOBALS.has(name)) return undefined
    return name !== root && EXPRESSION_GLOBALS.has(root) ? this.names.readCall(name) : this.readVariable(chain)
  }

  private readVariable({ name, root, end }: IdentifierChain): string | undefined {
    if (name !== root) return this.isCalled(end) ? this.readReceiver(name) : this.names.readCall(name)
    if (EXPRESSION_GLOBALS.has(name)) return this.names.valueParameter(name)
    return EXPRESSION_KEYWORDS.has(name) ? undefined : this.names.bareParameter(name)
  }

  /** The last piece of a called name is a method of the variable that the rest names. */
  private readReceiver(dottedName: string): string {
    const lastDot = dottedName.lastIndexOf('.')
    return this.names.readCall(dottedName.slice(0, lastDot)) + dottedName.slice(lastDot)
  }

  private isUsedAsGlobal({ name, root, start, end }: IdentifierChain): boolean {
    if (!EXPRESSION_GLOBALS.has(root)) return false
    if (name !== root || EXPRESSION_ALWAYS_GLOBALS.has(name)) return true
    if (this.analysis.globalReferenceStarts.has(start) || this.isCalled(end)) return true
    const wordBefore = previousIdentifier(this.text, start)
    return wordBefore === 'new' || wordBefore === 'instanceof'
  }

  private isCalled(end: number): boolean {
    return nextNonWhitespace(this.text, end) === '('
  }

  private noteLiteralArgument(afterParenthesis: number): void {
    const start = nextNonWhitespaceIndex(this.text, afterParenthesis)
    const end = quotedEnd(this.text, start)
    if (nextNonWhitespace(this.text, end) !== ')') return
    const name = decodeQuotedVariableName(this.text.slice(start, end))
    if (name) this.names.noteRead(name)
  }
}
