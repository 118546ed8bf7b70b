import { isCssTrivia, isCssUrlFunction, splitCssTokens, tokenizeVisualUICss } from '@engine/base/css-tokens'
import { visualUIImageUrl } from './images'

const MENTIONS_URL = /url\s*\(/i
const MENTIONS_RESOURCE = /font|url\(/i
const RESOURCE_DECLARATION = /^font|url\(/i

/** Normalised, without references to fragments. An address may occur twice. */
export function cssImageUrls(css: string): string[] {
  if (!MENTIONS_URL.test(css)) return []
  const tokens = tokenizeVisualUICss(css).filter((token) => !isCssTrivia(token))
  return tokens
    .flatMap((token, index) => {
      if (token.type === 'url') return token.value.trim()
      const address = tokens[index + 1]
      const isQuotedUrl = isCssUrlFunction(token) && address?.type === 'string' && tokens[index + 2]?.type === ')'
      return isQuotedUrl ? address.value.trim() : []
    })
    .filter((address) => address && !address.startsWith('#'))
    .map(visualUIImageUrl)
}

/** The declarations of a style attribute that choose a font or an image. */
function resourceStyle(style: string): string {
  if (!MENTIONS_RESOURCE.test(style)) return ''
  return splitCssTokens(tokenizeVisualUICss(style), ';')
    .map((tokens) => style.slice(tokens[0]?.start ?? 0, tokens.at(-1)?.end ?? 0).trim())
    .filter((declaration) => RESOURCE_DECLARATION.test(declaration))
    .join(';')
}

/** Motion writes style attributes on every animation frame, and must not cause scans. */
export function affectsResources({ attributeName, oldValue, target }: MutationRecord): boolean {
  if (attributeName !== 'style' || !(target instanceof Element)) return true
  return resourceStyle(oldValue ?? '') !== resourceStyle(target.getAttribute('style') ?? '')
}
