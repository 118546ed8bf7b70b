import { quotedEnd } from './lexical'

/** The text up to `end` becomes `replacement`, or stays as it is without one. */
export interface Rewrite {
  end: number
  replacement?: string
}

/** Returns undefined for a character that is simply copied. The innermost brace around it may be a template's. */
type RewriteRule = (index: number, outputSoFar: string, isInBraces: boolean) => Rewrite | undefined

/** Offers the rule every position that is code: outside quoted texts, but inside the substitutions of templates. */
export function rewriteCode(text: string, rule: RewriteRule): string {
  const openBraces: ('block' | 'substitution')[] = []
  let output = ''
  let index = 0

  const passTemplateText = (): Rewrite => {
    for (let end = index + 1; end < text.length; end++) {
      if (text[end] === '\\') end++
      else if (text[end] === '`') return { end: end + 1 }
      else if (text.startsWith('${', end)) {
        openBraces.push('substitution')
        return { end: end + 2 }
      }
    }
    return { end: text.length }
  }

  const next = (): Rewrite | undefined => {
    switch (text[index]) {
      case '"':
      case "'":
        return { end: quotedEnd(text, index) }
      case '`':
        return passTemplateText()
      case '{':
        openBraces.push('block')
        return undefined
      case '}':
        return openBraces.pop() === 'substitution' ? passTemplateText() : undefined
      default:
        return rule(index, output, openBraces.at(-1) === 'block')
    }
  }

  while (index < text.length) {
    const { end, replacement }: Rewrite = next() ?? { end: index + 1 }
    output += replacement ?? text.slice(index, end)
    index = end
  }
  return output
}
