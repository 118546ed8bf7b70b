/*
 * Walks a text from left to right and wraps dotted chains whose root is a reserved word, or one of
 * four extra names, in a `var("…")` call; the rest is copied unchanged. A step consumes a whole
 * token, so words inside quoted texts, comments, regular expressions and UUID keys are passed
 * over.
 */
import {
  commentEnd,
  type IdentifierChain,
  isIdentifierStart,
  isRegexStart,
  nextNonTriviaIndex,
  quotedEnd,
  readIdentifierChain,
  readUuidScopedKey,
  regexLiteralEnd,
} from './lexical'
import type { Rewrite } from './rewrite-code'
import { EXPRESSION_KEYWORDS } from './words'

const SPECIAL_ROOTS = new Set([...EXPRESSION_KEYWORDS, 'arguments', 'Infinity', 'NaN', 'globalThis'])
const LITERAL_WORDS = new Set(['false', 'null', 'true', 'undefined'])

/** In the visibility of a choice option a reserved word is a variable's name: `default.hp` becomes `var("default.hp")`. */
export function rewriteLegacyBranchSpecialVariables(text: string): string {
  let output = ''
  for (let index = 0; index < text.length; ) {
    const { end, replacement }: Rewrite = rewriteAt(text, index) ?? { end: index + 1 }
    output += replacement ?? text.slice(index, end)
    index = end
  }
  return output
}

function rewriteAt(text: string, index: number): Rewrite | undefined {
  const character = text.charAt(index)
  if ('"\'`'.includes(character)) return { end: quotedEnd(text, index) }
  if (character === '/') {
    const end = commentEnd(text, index)
    if (end !== undefined) return { end }
    return isRegexStart(text, index) ? { end: regexLiteralEnd(text, index) } : undefined
  }
  // Without this the scan would enter `0f8fad5b-…-708677289501.default` and wrap its last word.
  const key = readUuidScopedKey(text, index)
  if (key) return { end: index + key.length }
  if (!isIdentifierStart(text, index)) return undefined
  const chain = readIdentifierChain(text, index)
  const replacement = isSpecialVariable(chain, text) ? `var(${JSON.stringify(chain.name)})` : undefined
  return { end: chain.end, replacement }
}

function isSpecialVariable({ name, root, end }: IdentifierChain, text: string): boolean {
  // The root selects a chain, but the whole name exempts it: a lone `true` stays a literal, while
  // `true.hp` becomes `var("true.hp")`.
  if (!SPECIAL_ROOTS.has(root) || LITERAL_WORDS.has(name)) return false
  // `var (` is already a read and must stay one. Without the parenthesis, `var` is a variable's
  // name.
  return name !== 'var' || text[nextNonTriviaIndex(text, end)] !== '('
}
