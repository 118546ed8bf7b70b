import { type CssToken, isCssTrivia, tokenizeVisualUICss } from '@engine/base/css-tokens'

/** A selector, a declaration or whatever else ends with ";", "{" or "}". */
interface CssStatement {
  /** With its end mark and the blanks before it. */
  text: string
  tokens: readonly CssToken[]
  /** The name, if this is a declaration. */
  property?: string
}

/**
 * Rewrites an element's CSS, and leaves out the declarations for which `rewrite` gives nothing. Read by tokens, since
 * the address of an embedded picture may hold a ";" or a whole declaration.
 */
export function rewriteCss(css: string, rewrite: (statement: CssStatement) => string | undefined): string {
  return splitStatements(css)
    .map((tokens) => {
      const start = tokens[0]?.start ?? 0
      const last = tokens.at(-1)
      const [name, colon] = tokens.filter((token) => !isCssTrivia(token))
      const isDeclaration = name?.type === 'ident' && colon?.type === ':' && last?.type !== '{'
      const property = isDeclaration ? name.value : undefined
      const rewritten = rewrite({ text: css.slice(start, last?.end ?? start), tokens, property })
      return rewritten ?? css.slice(start, name?.start ?? start) + (last?.type === '}' ? '}' : '')
    })
    .join('')
}

function splitStatements(css: string): CssToken[][] {
  let statement: CssToken[] = []
  const statements = [statement]
  for (const token of tokenizeVisualUICss(css)) {
    statement.push(token)
    if (token.type !== ';' && token.type !== '{' && token.type !== '}') continue
    statement = []
    statements.push(statement)
  }
  return statements
}
