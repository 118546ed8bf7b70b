import { type CssToken, isCssTrivia, tokenizeVisualUICss } from '@engine/base/css-tokens'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { ShellRecipe } from '../data/shell-recipe'
import { replaceColorTokens, targetColor } from './palette-colors'

/** An element's CSS in the colours of the theme, and without fonts of its own. */
export function transformCustomCss(css: string, element: VisualUIElement, recipe: ShellRecipe): string {
  const statements = cssStatements(css).map((tokens) => {
    const [name, colon] = tokens.filter((token) => !isCssTrivia(token))
    const start = tokens[0]?.start ?? 0
    const end = tokens.at(-1)?.end ?? start
    const isDeclaration = name?.type === 'ident' && colon?.type === ':'
    if (isDeclaration && name.value.toLowerCase() === 'font-family') {
      const rest = tokens.at(-1)?.type === '}' ? '}' : ''
      return css.slice(start, name.start) + rest
    }
    const property = isDeclaration ? name.value : 'customCss'
    return replaceColorTokens(css.slice(start, end), (color) => targetColor(color, property, element, recipe))
  })
  return statements.join('').trim()
}

/** Cut after each ";", "{" and "}". Read by tokens, since the address of an embedded picture may hold any of them. */
function cssStatements(css: string): CssToken[][] {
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
