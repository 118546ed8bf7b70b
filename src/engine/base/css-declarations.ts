/*
 * Cuts unwanted declarations out of CSS text and copies the rest unchanged. The loop gathers
 * tokens into a statement up to a `;` or brace, and `endStatement` asks the callback about it.
 */
import { type CssToken, isCssTrivia, tokenizeVisualUICss } from './css-tokens'

/** Leaves declarations out, at any depth. Read by tokens, since an embedded picture's address may hold a ";". */
export function withoutCssDeclarations(
  css: string,
  isUnwanted: (property: string, tokens: readonly CssToken[]) => boolean,
): string {
  let kept = ''
  let keptUntil = 0
  let statement: CssToken[] = []
  const endStatement = (end: number) => {
    const property = statement.find((token, index) => token.type === 'ident' && isFollowedByColon(statement, index))
    if (!property || !isUnwanted(property.value.toLowerCase(), statement)) return
    // Cutting starts at the property name, so space and comments before it stay: `a{
    // top:0;left:0}` without `top` becomes `a{ left:0}`.
    kept += css.slice(keptUntil, property.start)
    keptUntil = end
  }
  for (const token of tokenizeVisualUICss(css)) {
    const { type, start, end } = token
    if (type === ';') endStatement(end)
    if (type === '}') endStatement(start)
    // A `{` drops the tokens before it unasked, so `a:hover{` is not taken for a declaration.
    if (type === ';' || type === '{' || type === '}') statement = []
    else statement.push(token)
  }
  endStatement(css.length)
  return kept + css.slice(keptUntil)
}

function isFollowedByColon(tokens: readonly CssToken[], index: number): boolean {
  return tokens.slice(index + 1).find((token) => !isCssTrivia(token))?.type === ':'
}
