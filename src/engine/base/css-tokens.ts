/**
 * Cuts CSS text into typed tokens and offers helpers that trim, split and classify token lists.
 * `readAll` calls `readToken` until the text ends; each call moves the shared `position` past one
 * token, so its end is the next one's start. The sticky patterns are shared by all tokenizers, yet
 * carry nothing over, since `sees` sets `lastIndex` before each test. Malformed input becomes a
 * `bad` token instead of an error.
 */
const PUNCTUATION = ['{', '}', '(', ')', '[', ']', ';', ',', ':'] as const

export type CssTokenType =
  | (typeof PUNCTUATION)[number]
  | 'comment'
  | 'whitespace'
  | 'string'
  | 'url'
  | 'hash'
  | 'at-keyword'
  | 'ident'
  | 'function'
  | 'numeric'
  | 'delim'
  | 'bad'

export interface CssToken {
  type: CssTokenType
  start: number
  end: number
  /** The name, address or string content with its escapes decoded, or the character of a "delim". Else empty. */
  value: string
}

const SPACE = String.raw`[ \t\n\r\f]`
/**
 * One blank after the hex digits belongs to the escape: `\52 L` reads as `RL`. The `$` also
 * accepts a backslash that ends the text.
 */
const ESCAPE = String.raw`\\(?:[\da-fA-F]{1,6}(?:\r\n|${SPACE})?|[^\n\r\f]|$)`
const ESCAPE_OR_CONTINUATION = String.raw`${ESCAPE}|\\(?:\r\n|[\n\r\f])`
const sticky = (pattern: string) => new RegExp(pattern, 'uy')

const COMMENT = sticky(String.raw`/\*[\s\S]*?(?:\*/|$)`)
const WHITESPACE = sticky(`${SPACE}+`)
const NAME = sticky(String.raw`(?:[\w\P{ASCII}\-]|${ESCAPE})+`)
const IDENTIFIER_START = sticky(String.raw`--|-?(?:[A-Za-z_\P{ASCII}]|${ESCAPE})`)
/**
 * A dot or an `e` counts only with digits after it, so `1.` is a number and a delim, and `2e` is 2
 * with the unit `e`.
 */
const NUMBER = sticky(String.raw`[+\-]?(?:\d+(?:\.\d+)?|\.\d+)(?:[eE][+\-]?\d+)?`)
const QUOTE_AHEAD = sticky(`${SPACE}*["']`)
// A data address can be megabytes long, so strings and addresses are read in runs, without a repeated group.
const DOUBLE_QUOTED_RUN = sticky(String.raw`[^"\\\n\r\f]+|${ESCAPE_OR_CONTINUATION}`)
const SINGLE_QUOTED_RUN = sticky(String.raw`[^'\\\n\r\f]+|${ESCAPE_OR_CONTINUATION}`)
const ADDRESS_RUN = sticky(String.raw`[^"'()\\\x00-\x20\x7f]+|${ESCAPE}`)
const BAD_ADDRESS_RUN = sticky(String.raw`[^)\\]+|\\[\s\S]?`)
const ANY_ESCAPE = new RegExp(ESCAPE_OR_CONTINUATION, 'gu')

const REPLACEMENT_CHARACTER = '\ufffd'

/** Tokens as in CSS Syntax Level 3, comments included, so that they cover the text without gaps. Never throws. */
export function tokenizeVisualUICss(css: string): CssToken[] {
  return new Tokenizer(css).readAll()
}

export function isCssTrivia({ type }: CssToken): boolean {
  return type === 'whitespace' || type === 'comment'
}

export function trimCssTokens(tokens: readonly CssToken[]): readonly CssToken[] {
  const first = tokens.findIndex((token) => !isCssTrivia(token))
  return first < 0 ? [] : tokens.slice(first, tokens.findLastIndex((token) => !isCssTrivia(token)) + 1)
}

/** 1 for a token that opens parentheses or square brackets, -1 for one that closes them, else 0. */
export function cssBracketStep({ type }: CssToken): number {
  // A `function` token includes its `(`, while a `url` token holds both parentheses and so changes
  // nothing.
  if (type === '(' || type === '[' || type === 'function') return 1
  return type === ')' || type === ']' ? -1 : 0
}

/** Splits at the separators outside brackets, and leaves those out. */
export function splitCssTokens(tokens: readonly CssToken[], separator: ';' | ','): CssToken[][] {
  let part: CssToken[] = []
  // Empty parts are kept: `a,,b` gives three, and an empty list gives one empty part.
  const parts = [part]
  let depth = 0
  for (const token of tokens) {
    // Without the floor of 0, a stray `)` would make the comma in a later `f(a,b)` count as
    // outside.
    depth = Math.max(0, depth + cssBracketStep(token))
    if (token.type !== separator || depth > 0) {
      part.push(token)
      continue
    }
    part = []
    parts.push(part)
  }
  return parts
}

/**
 * True just for the quoted form, `url("a.png")`; a bare address is a `url` token.
 */
export function isCssUrlFunction({ type, value }: CssToken): boolean {
  return type === 'function' && value.toLowerCase() === 'url'
}

class Tokenizer {
  private position = 0

  constructor(private readonly css: string) {}

  readAll(): CssToken[] {
    const tokens: CssToken[] = []
    while (this.position < this.css.length) {
      const start = this.position
      const [type, value = ''] = this.readToken()
      tokens.push({ type, start, end: this.position, value })
    }
    return tokens
  }

  private readToken(): [CssTokenType, string?] {
    if (this.take(COMMENT)) return ['comment']
    if (this.take(WHITESPACE)) return ['whitespace']
    if (this.take(NUMBER)) return this.readUnit()
    if (this.sees(IDENTIFIER_START)) return this.readIdentifier()

    // Text outside ASCII has already started an identifier, so one unit is a whole character here.
    // Taking it unconditionally also guarantees that `readAll` advances.
    const character = this.css.charAt(this.position++)
    if (character === '"' || character === "'") return this.readString(character)
    if (character === '#' && this.sees(NAME)) return ['hash', this.readName()]
    if (character === '@' && this.sees(IDENTIFIER_START)) return ['at-keyword', this.readName()]
    // Reached just when a line break follows; any other backslash starts an identifier.
    if (character === '\\') return ['bad']
    const punctuation = PUNCTUATION.find((mark) => mark === character)
    return punctuation ? [punctuation] : ['delim', character]
  }

  private readUnit(): [CssTokenType] {
    if (this.sees(IDENTIFIER_START)) this.take(NAME)
    else this.skip('%')
    return ['numeric']
  }

  private readIdentifier(): [CssTokenType, string] {
    const name = this.readName()
    if (!this.skip('(')) return ['ident', name]
    return name.toLowerCase() === 'url' && !this.sees(QUOTE_AHEAD) ? this.readAddress() : ['function', name]
  }

  private readName(): string {
    return decodeEscapes(this.take(NAME))
  }

  private readString(quote: string): [CssTokenType, string] {
    const content = this.readRuns(quote === '"' ? DOUBLE_QUOTED_RUN : SINGLE_QUOTED_RUN)
    // A run stops at an unescaped line break, so the string turns `bad` there and the break is
    // left for the next token.
    return [this.skip(quote) ? 'string' : 'bad', content]
  }

  private readAddress(): [CssTokenType, string] {
    this.take(WHITESPACE)
    const address = this.readRuns(ADDRESS_RUN)
    this.take(WHITESPACE)
    if (this.skip(')')) return ['url', address]
    this.readRuns(BAD_ADDRESS_RUN)
    this.skip(')')
    return ['bad', address]
  }

  private readRuns(run: RegExp): string {
    let content = ''
    // Each match has at least one character, so an empty `text` can only mean that the run has
    // ended.
    for (let text = this.take(run); text; text = this.take(run)) content += decodeEscapes(text)
    return content
  }

  private sees(pattern: RegExp): boolean {
    pattern.lastIndex = this.position
    return pattern.test(this.css)
  }

  /** Consumes and returns the match; "" when there is none. */
  private take(pattern: RegExp): string {
    if (!this.sees(pattern)) return ''
    const start = this.position
    this.position = pattern.lastIndex
    return this.css.slice(start, this.position)
  }

  private skip(character: string): boolean {
    if (this.css[this.position] !== character) return false
    this.position++
    return true
  }
}

function decodeEscapes(text: string): string {
  return text.includes('\\') ? text.replace(ANY_ESCAPE, (sequence) => decodeEscape(sequence.slice(1))) : text
}

function decodeEscape(escaped: string): string {
  if (!escaped) return REPLACEMENT_CHARACTER
  if (/^[\n\r\f]/.test(escaped)) return ''
  if (!/^[\da-f]/i.test(escaped)) return escaped
  // `parseInt` stops at the blank that may follow the digits: `41 ` gives 65, the letter A.
  const code = Number.parseInt(escaped, 16)
  const isSurrogate = code >= 0xd800 && code <= 0xdfff
  // `fromCodePoint` throws above 0x10ffff, and half a surrogate pair is no character.
  return code === 0 || isSurrogate || code > 0x10ffff ? REPLACEMENT_CHARACTER : String.fromCodePoint(code)
}
