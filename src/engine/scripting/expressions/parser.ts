import { type Expression, type Options, parse, type Token, tokenizer } from 'acorn'
import { createNestingGuard } from './nesting-guard'

export type {
  AnyNode,
  CallExpression,
  Expression,
  Literal,
  MemberExpression,
  ObjectExpression,
  Pattern,
  TemplateLiteral,
  UnaryExpression,
} from 'acorn'

/** A node's offsets lie this far behind those of the author's text, which is parsed inside parentheses. */
export const NODE_OFFSET = 1

// Private names are let through so that an evaluator can refuse them in its own words.
const GRAMMAR: Options = { ecmaVersion: 'latest', sourceType: 'script', checkPrivateFields: false }

export interface TextRange {
  start: number
  end: number
}

export interface SyntaxToken extends TextRange {
  /** A bracket, dot or reserved word itself; "name", "num", "bigint", "string", "`", "regexp"; or a family of operators. */
  kind: string
  value: unknown
}

export interface ParsedExpression {
  ast: Expression
  /** The regular-expression literals and comments, as offsets in the author's text, sorted by start. */
  opaqueRanges: TextRange[]
}

interface ParseListeners {
  onToken?(token: Token): void
  onComment?: Options['onComment']
}

export function parseExpression(text: string): Expression {
  return parseSingleExpression(text)
}

export function parseExpressionWithRanges(text: string): ParsedExpression {
  const opaqueRanges: TextRange[] = []
  const addRange = (start: number, end: number) => {
    opaqueRanges.push({ start: start - NODE_OFFSET, end: end - NODE_OFFSET })
  }
  const ast = parseSingleExpression(text, {
    onToken: (token) => {
      if (token.type.label === 'regexp') addRange(token.start, token.end)
    },
    onComment: (_isBlock, _comment, start, end) => addRange(start, end),
  })
  return { ast, opaqueRanges: opaqueRanges.sort((a, b) => a.start - b.start) }
}

/** The value of a text that is one string literal and nothing else. */
export function parseStringLiteral(text: string): string | null {
  try {
    const node = parseExpression(text)
    return node.type === 'Literal' && typeof node.value === 'string' ? node.value : null
  } catch {
    return null
  }
}

/**
 * Reads tokens only as they are asked for, skipping comments; malformed text throws a syntax error.
 * A reserved word written with an escape is still handed out, and throws when the next token is asked for.
 */
export function* tokenize(text: string): Generator<SyntaxToken> {
  for (const token of tokenizer(text, GRAMMAR)) yield toSyntaxToken(token)
}

function toSyntaxToken(token: Token): SyntaxToken {
  const value = 'value' in token ? token.value : undefined
  return { kind: typeof value === 'bigint' ? 'bigint' : token.type.label, value, start: token.start, end: token.end }
}

function parseSingleExpression(text: string, { onToken, onComment }: ParseListeners = {}): Expression {
  const guardNesting = createNestingGuard()
  const options: Options = {
    ...GRAMMAR,
    onComment,
    onToken: (token) => {
      guardNesting(token.type.label)
      onToken?.(token)
    },
  }
  // The line feed keeps a trailing line comment from swallowing the closing parenthesis.
  const { body } = parse(`(${text}\n)`, options)
  const [statement] = body
  if (body.length !== 1 || statement?.type !== 'ExpressionStatement') {
    throw new SyntaxError('Condition must be a single expression')
  }
  return statement.expression
}
