import { NODE_OFFSET, type SyntaxToken, tokenize } from '../../expressions/parser'
import { refuse } from './expression-error'
import { MAX_DEPTH, MAX_TOKENS } from './limits'

/** Stands in for the reserved word "var", which no parser takes as a function. As long, so that no offset moves. */
export const VARIABLE_CALL_NAME = '_v_'

const OPENING = ['(', '[', '{']
const CLOSING = [')', ']', '}']
const REFUSED_TOKENS = ['`', 'regexp', 'bigint']

interface PreparedSource {
  source: string
  /** Where the rewritten names start in the syntax tree. An author's own "_v_" is at none of them. */
  variableCalls: ReadonlySet<number>
}

/** Bounds the text before the parser recurses into it, and makes its `var('name')` calls parsable. */
export function prepareSource(text: string): PreparedSource {
  const tokens = readTokens(text)
  const variableCalls = new Set<number>()
  let source = text
  for (const [index, { kind, start, end }] of tokens.entries()) {
    if (kind !== 'var' || tokens[index + 1]?.kind !== '(' || tokens[index - 1]?.kind === '.') continue
    source = source.slice(0, start) + VARIABLE_CALL_NAME + source.slice(end)
    variableCalls.add(start + NODE_OFFSET)
  }
  return { source, variableCalls }
}

function readTokens(text: string): SyntaxToken[] {
  const tokens: SyntaxToken[] = []
  let openBrackets = 0
  for (const token of tokenize(text)) {
    const { kind } = token
    if (tokens.length >= MAX_TOKENS) refuse('too-complex')
    if (OPENING.includes(kind) && ++openBrackets > MAX_DEPTH) refuse('too-complex')
    if (CLOSING.includes(kind)) openBrackets--
    if (REFUSED_TOKENS.includes(kind)) refuse('unsupported', kind)
    if (isEscapedVariableCall(text, token)) refuse('unsupported', 'call')
    tokens.push(token)
  }
  return tokens
}

/** Looks ahead in the text, because the tokenizer hands out nothing after an escaped reserved word. */
function isEscapedVariableCall(text: string, { kind, start, end }: SyntaxToken): boolean {
  return kind === 'var' && text.slice(start, end) !== 'var' && text.slice(end).trimStart().startsWith('(')
}
