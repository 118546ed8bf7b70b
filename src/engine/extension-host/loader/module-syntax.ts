import {
  BACKQUOTE,
  CLOSE_BRACE,
  CLOSE_BRACKET,
  CLOSE_PARENTHESIS,
  DOT,
  DOUBLE_QUOTE,
  isDigit,
  OPEN_BRACE,
  OPEN_BRACKET,
  OPEN_PARENTHESIS,
  SINGLE_QUOTE,
  SLASH,
  skipIdentifier,
  skipNumber,
  skipQuoted,
  skipRegularExpression,
  skipTemplateText,
  skipTrivia,
} from './lexical'

/** The offsets are those of the keyword. */
interface ScanToken {
  kind: 'import' | 'export'
  start: number
  end: number
}

/** After these words a slash starts a regular expression. */
const REGEX_PREFIX_KEYWORDS: ReadonlySet<string> = new Set(
  'await case delete do else in instanceof new of return throw typeof void yield'.split(' '),
)

/**
 * Finds the `import` and `export` keywords at top level, and `import(` and `import.` anywhere, in one pass.
 * Never throws, whatever the text.
 */
export function scanModuleSyntax(text: string): ScanToken[] {
  const tokens: ScanToken[] = []
  const nesting = new Nesting()
  let slashStartsRegex = true
  let afterDot = false

  for (let at = skipTrivia(text, 0); at < text.length; at = skipTrivia(text, at)) {
    const start = at
    const code = text.charCodeAt(start)
    if (code === BACKQUOTE || (code === CLOSE_BRACE && nesting.endsSubstitution())) {
      if (code === CLOSE_BRACE) nesting.leaveSubstitution()
      at = skipTemplateText(text, start)
      slashStartsRegex = text.charCodeAt(at - 1) === OPEN_BRACE
      if (slashStartsRegex) nesting.enterSubstitution()
    } else if (code === SINGLE_QUOTE || code === DOUBLE_QUOTE) {
      at = skipQuoted(text, start)
      slashStartsRegex = false
    } else if (isDigit(code)) {
      at = skipNumber(text, start)
      slashStartsRegex = false
    } else if (code === SLASH && slashStartsRegex) {
      at = skipRegularExpression(text, start)
      slashStartsRegex = false
    } else {
      at = skipIdentifier(text, start)
      if (at > start) {
        const word = text.slice(start, at)
        if (!afterDot && (word === 'import' || word === 'export')) {
          const counts = nesting.isTopLevel() || (word === 'import' && isImportExpression(text, at))
          if (counts) tokens.push({ kind: word, start, end: at })
        }
        slashStartsRegex = REGEX_PREFIX_KEYWORDS.has(word)
      } else {
        at++
        nesting.track(code)
        slashStartsRegex = code !== CLOSE_BRACE && code !== CLOSE_BRACKET && code !== CLOSE_PARENTHESIS && code !== DOT
      }
    }
    afterDot = code === DOT
  }
  return tokens
}

export function findTopLevelStaticImportStarts(text: string): number[] {
  return scanModuleSyntax(text)
    .filter(({ kind, end }) => kind === 'import' && !isImportExpression(text, end))
    .map(({ start }) => start)
}

function isImportExpression(text: string, keywordEnd: number): boolean {
  const next = text.charCodeAt(skipTrivia(text, keywordEnd))
  return next === OPEN_PARENTHESIS || next === DOT
}

/** What is open at the scanner's position. A closer without an opener is ignored. */
class Nesting {
  private braces = 0
  private brackets = 0
  private parentheses = 0
  /** For each open template substitution, the braces that were open around it. A list, so that depth costs no stack. */
  private readonly outerBraces: number[] = []

  isTopLevel(): boolean {
    return this.braces + this.brackets + this.parentheses + this.outerBraces.length === 0
  }

  /** Whether a closing brace here returns to a template's text. */
  endsSubstitution(): boolean {
    return this.outerBraces.length > 0 && this.braces === 0
  }

  enterSubstitution(): void {
    this.outerBraces.push(this.braces)
    this.braces = 0
  }

  leaveSubstitution(): void {
    this.braces = this.outerBraces.pop() ?? 0
  }

  track(code: number): void {
    if (code === OPEN_BRACE) this.braces++
    else if (code === CLOSE_BRACE) this.braces = Math.max(0, this.braces - 1)
    else if (this.outerBraces.length > 0) return
    else if (code === OPEN_BRACKET) this.brackets++
    else if (code === CLOSE_BRACKET) this.brackets = Math.max(0, this.brackets - 1)
    else if (code === OPEN_PARENTHESIS) this.parentheses++
    else if (code === CLOSE_PARENTHESIS) this.parentheses = Math.max(0, this.parentheses - 1)
  }
}
