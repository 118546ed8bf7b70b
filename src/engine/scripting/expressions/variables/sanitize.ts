/*
 * Parses a text and, if that fails, parses a copy in which UUID keys, reserved words before a dot,
 * `var(` and the word operators are masked. `rewriteCode` offers code positions to a rule that
 * tries a comment or regular expression first, then a UUID key, then a word. Masks keep their
 * length, so ranges from the second parse also fit the author's text.
 */
import { type ParsedExpression, parseExpressionWithRanges } from '../parser'
import {
  commentEnd,
  isIdentifierStart,
  isRegexStart,
  nextNonTriviaIndex,
  previousIdentifier,
  previousNonWhitespace,
  readIdentifier,
  readUuidScopedKey,
  regexLiteralEnd,
} from './lexical'
import { type Rewrite, rewriteCode } from './rewrite-code'
import { EXPRESSION_KEYWORDS, REGEX_PREFIX_KEYWORDS, WORD_OPERATORS } from './words'

const KEYWORDS_WITH_MEMBERS = new Set(['this', 'super', 'new'])
const MEMBER_MODIFIERS = new Set(['get', 'set', 'async', 'static'])

/** Parses an author's text, which may use syntax the grammar does not have. */
export function parseConditionExpression(text: string): ParsedExpression {
  try {
    return parseExpressionWithRanges(text)
  } catch {
    // An error from this second attempt reaches the caller.
    return parseExpressionWithRanges(sanitizeExpressionForAst(text))
  }
}

/** Replaces author-only syntax by parseable characters of the same length, so that every offset stays true. */
function sanitizeExpressionForAst(text: string): string {
  return rewriteCode(text, (index, output, isInBraces) => {
    if (text[index] === '/') return passCommentOrRegex(text, index, output)
    const key = readUuidScopedKey(text, index)
    if (key) return { end: index + key.length, replacement: '_'.repeat(key.length) }
    if (!isIdentifierStart(text, index)) return undefined
    const word = readIdentifier(text, index)
    return { end: index + word.length, replacement: sanitizeWord(word, text, index, isInBraces) }
  })
}

function passCommentOrRegex(text: string, index: number, output: string): Rewrite | undefined {
  const end = commentEnd(text, index)
  if (end !== undefined) return { end }
  // The output is examined, not the text, because `and` is already `&&` there: in `gold and /a/`
  // the slash then follows an operator instead of the letter `d`. Equal lengths let `index` serve
  // for both.
  const isRegex = isRegexStart(output, index) || REGEX_PREFIX_KEYWORDS.has(previousIdentifier(output, index))
  return isRegex ? { end: regexLiteralEnd(text, index) } : undefined
}

function sanitizeWord(word: string, text: string, start: number, isInBraces: boolean): string | undefined {
  const next = nextNonTriviaIndex(text, start + word.length)
  // `class.level` becomes `_____.level`, an ordinary member access. `this.x`, `super.x` and
  // `new.target` are valid grammar and stay.
  if (text[next] === '.' && EXPRESSION_KEYWORDS.has(word) && !KEYWORDS_WITH_MEMBERS.has(word)) {
    return '_'.repeat(word.length)
  }
  if (word === 'var' && text[next] === '(') return '_v_'
  const operator = WORD_OPERATORS.get(word)
  if (!operator || isPropertyLike(text, start, next) || (isInBraces && isModifiedMember(text, start))) return undefined
  // Padding keeps the length: `and` becomes `&&` and one blank, `not` becomes `!` and two.
  return operator.padEnd(word.length)
}

/** Whether the word names a member, a key, a method or an arrow's parameter. */
function isPropertyLike(text: string, start: number, next: number): boolean {
  const before = previousNonWhitespace(text, start)
  const after = text[next]
  return (
    before === '.' ||
    ((before === '{' || before === ',') && (after === ':' || after === '(')) ||
    (before === '*' && after === '(') ||
    text.startsWith('=>', next)
  )
}

/** As in `{ get and() {…} }`. Projects have variables of the modifiers' names too. */
function isModifiedMember(text: string, start: number): boolean {
  const modifier = previousIdentifier(text, start)
  if (!MEMBER_MODIFIERS.has(modifier)) return false
  const modifierStart = text.lastIndexOf(modifier, start)
  // In `{ a: get and gold }` a colon stands before `get`, so `get` is a variable there and `and`
  // remains an operator.
  const before = previousNonWhitespace(text, modifierStart)
  return (before !== undefined && '{},;'.includes(before)) || isModifiedMember(text, modifierStart)
}
