// The pieces of module text. Each `skip…` takes the offset where its piece starts and returns the offset after it.
// A piece that is never closed runs to the end of the text.

const codeOf = (character: string) => character.charCodeAt(0)

/**
 * Numbers instead of one-character strings, for comparison with `charCodeAt`. Past the end of the
 * text that gives NaN, which equals none of them, so looking one character ahead needs no length
 * check.
 */
export const SLASH = codeOf('/')
export const DOT = codeOf('.')
export const SINGLE_QUOTE = codeOf("'")
export const DOUBLE_QUOTE = codeOf('"')
export const BACKQUOTE = codeOf('`')
export const OPEN_BRACE = codeOf('{')
export const CLOSE_BRACE = codeOf('}')
export const OPEN_BRACKET = codeOf('[')
export const CLOSE_BRACKET = codeOf(']')
export const OPEN_PARENTHESIS = codeOf('(')
export const CLOSE_PARENTHESIS = codeOf(')')
const BACKSLASH = codeOf('\\')
const STAR = codeOf('*')
const DOLLAR = codeOf('$')
const UNDERSCORE = codeOf('_')
const LAST_ASCII = 0x7f

const WHITE_SPACE = /\s/
/**
 * The sticky flag makes a match begin exactly at `lastIndex`, and the `u` flag reads a surrogate
 * pair as one character.
 */
const IDENTIFIER = /[$_\p{ID_Start}](?:[$\p{ID_Continue}]|\u200c|\u200d)*/uy

export const isDigit = (code: number) => code >= 0x30 && code <= 0x39
const isAsciiLetter = (code: number) => (code >= 0x41 && code <= 0x5a) || (code >= 0x61 && code <= 0x7a)
const isAsciiWord = (code: number) => isAsciiLetter(code) || isDigit(code) || code === UNDERSCORE

function isWhiteSpace(code: number): boolean {
  if (code > LAST_ASCII) return WHITE_SPACE.test(String.fromCharCode(code))
  return code === 0x20 || (code >= 0x09 && code <= 0x0d)
}

function after(text: string, closer: string, from: number): number {
  const found = text.indexOf(closer, from)
  return found < 0 ? text.length : found + closer.length
}

/** White space and comments. With `lineComments` false, a line comment ends the run. */
export function skipTrivia(text: string, start: number, lineComments = true): number {
  let at = start
  while (at < text.length) {
    const code = text.charCodeAt(at)
    if (isWhiteSpace(code)) at++
    else if (code !== SLASH) break
    else if (text.charCodeAt(at + 1) === STAR) at = after(text, '*/', at + 2)
    else if (lineComments && text.charCodeAt(at + 1) === SLASH) at = after(text, '\n', at + 2)
    else break
  }
  return at
}

export function skipQuoted(text: string, start: number): number {
  const quote = text.charCodeAt(start)
  for (let at = start + 1; at < text.length; at++) {
    const code = text.charCodeAt(at)
    if (code === quote) return at + 1
    // Steps over the escaped character. In `'a\'b'` the backslash at 2 skips the quote at 3, and
    // the quote at 5 gives the result 6.
    if (code === BACKSLASH) at++
  }
  return text.length
}

/** From a backquote or the brace that ends a substitution, to the closing backquote or the next substitution's brace. */
export function skipTemplateText(text: string, start: number): number {
  for (let at = start + 1; at < text.length; at++) {
    const code = text.charCodeAt(at)
    if (code === BACKQUOTE) return at + 1
    // The offset lies behind the brace, so the character before it tells the caller whether a
    // substitution opened or the template closed.
    if (code === DOLLAR && text.charCodeAt(at + 1) === OPEN_BRACE) return at + 2
    if (code === BACKSLASH) at++
  }
  return text.length
}

export function skipRegularExpression(text: string, start: number): number {
  // Inside a character class a slash is an ordinary character: `/[/"]/g` closes at the slash at 5,
  // and with its flag the result is 7.
  let inClass = false
  for (let at = start + 1; at < text.length; at++) {
    const code = text.charCodeAt(at)
    if (code === BACKSLASH) at++
    else if (code === OPEN_BRACKET) inClass = true
    else if (code === CLOSE_BRACKET) inClass = false
    else if (code === SLASH && !inClass) return skipWhile(text, at + 1, isAsciiLetter)
  }
  return text.length
}

const continuesNumber = (code: number) => isAsciiWord(code) || code === DOT
const continuesAsciiIdentifier = (code: number) => isAsciiWord(code) || code === DOLLAR

/**
 * Accepts more than valid numbers, so that `1import` is one piece and yields no keyword. A sign
 * ends the piece: `1e+5` is read as `1e`, `+` and `5`.
 */
export function skipNumber(text: string, start: number): number {
  return skipWhile(text, start, continuesNumber)
}

/** Returns `start` where no identifier begins. */
export function skipIdentifier(text: string, start: number): number {
  // Digits would pass the word test below, so they are refused first.
  if (isDigit(text.charCodeAt(start))) return start
  const asciiEnd = skipWhile(text, start, continuesAsciiIdentifier)
  // The quick ASCII run is final unless a character beyond ASCII stopped it, since that may
  // continue the name. For `import好` the run ends at 6, and the expression then reads again from
  // `start` and gives 7, so the word is not taken for `import`.
  if (asciiEnd === text.length || text.charCodeAt(asciiEnd) <= LAST_ASCII) return asciiEnd
  IDENTIFIER.lastIndex = start
  return IDENTIFIER.test(text) ? IDENTIFIER.lastIndex : start
}

function skipWhile(text: string, start: number, accepts: (code: number) => boolean): number {
  let at = start
  while (at < text.length && accepts(text.charCodeAt(at))) at++
  return at
}
