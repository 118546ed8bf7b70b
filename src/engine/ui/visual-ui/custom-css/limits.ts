import { isCssTrivia, isCssUrlFunction } from '@engine/base/css-tokens'
import type { Tokens } from './items'

const GLOBAL_PSEUDO_CLASSES = new Set(['root', 'host', 'host-context', 'global'])
const GLOBAL_TYPE_SELECTORS = new Set(['html', 'head', 'body'])
const URL_BEARING_FUNCTIONS = /^(?:-[a-z]+-)?(?:src|image|image-set|cross-fade|element)$/i

const EMBEDDED_ADDRESS = /^(?:data:image\/|blob:)/i
/** A scheme, or a host after two slashes. Browsers read a backslash there as a slash. */
const ABSOLUTE_ADDRESS = /^(?:[a-z][a-z\d+.-]*:|[/\\]{2})/i
/** Browsers drop these before they parse an address, so they must not hide a scheme. */
const IGNORED_IN_ADDRESS = /^[\p{Cc} ]+|[\t\n\r]/gu

/** Whether one selector of a list names the page as a whole. A class or an attribute that shares the word does not. */
export function hasGlobalSelector(selector: Tokens): boolean {
  const tokens = selector.filter((token) => !isCssTrivia(token))
  let attributeDepth = 0
  return tokens.some(({ type, value }, index) => {
    if (type === '[') attributeDepth++
    if (type === ']') attributeDepth--
    if (attributeDepth > 0 || (type !== 'ident' && type !== 'function')) return false
    const previous = tokens[index - 1]
    if (previous?.type === ':') return GLOBAL_PSEUDO_CLASSES.has(value.toLowerCase())
    const isClass = previous?.type === 'delim' && previous.value === '.'
    return type === 'ident' && !isClass && GLOBAL_TYPE_SELECTORS.has(value.toLowerCase())
  })
}

export function hasExternalResource(declaration: Tokens): boolean {
  const tokens = declaration.filter(({ type }) => type !== 'whitespace')
  return tokens.some((token, index) => {
    if (token.type === 'url') return !isAllowedResourceUrl(token.value)
    if (!isCssUrlFunction(token)) return token.type === 'function' && URL_BEARING_FUNCTIONS.test(token.value)
    const address = tokens[index + 1]
    return address?.type !== 'string' || !isAllowedResourceUrl(address.value)
  })
}

function isAllowedResourceUrl(written: string): boolean {
  const address = written.replace(IGNORED_IN_ADDRESS, '')
  return EMBEDDED_ADDRESS.test(address) || !ABSOLUTE_ADDRESS.test(address)
}
