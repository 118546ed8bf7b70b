/*
 * Finds the tokens of an animation declaration that refer to keyframes, and turns authored names
 * into prefixed ones. Both the definitions and the references must go through
 * `customKeyframesName`, or they no longer match.
 */
import { type CssToken, cssBracketStep, isCssTrivia } from '@engine/base/css-tokens'
import type { Tokens } from './items'

const ANIMATION_NAME_KEYWORDS = new Set(['none', 'inherit', 'initial', 'unset', 'revert', 'revert-layer'])
const ANIMATION_SHORTHAND_KEYWORDS = new Set([
  ...ANIMATION_NAME_KEYWORDS,
  ...['linear', 'ease', 'ease-in', 'ease-out', 'ease-in-out', 'step-start', 'step-end'],
  ...['auto', 'infinite', 'normal', 'reverse', 'alternate', 'alternate-reverse'],
  ...['forwards', 'backwards', 'both', 'running', 'paused'],
])
/**
 * The property decides what counts as a keyword: `linear` is an easing in `animation` but a name
 * in `animation-name`.
 */
const KEYWORDS_BY_PROPERTY = new Map([
  ['animation', ANIMATION_SHORTHAND_KEYWORDS],
  ['-webkit-animation', ANIMATION_SHORTHAND_KEYWORDS],
  ['animation-name', ANIMATION_NAME_KEYWORDS],
  ['-webkit-animation-name', ANIMATION_NAME_KEYWORDS],
])

/** An identifier that cannot meet the keyframes of the player, nor those of another authored name. */
export function customKeyframesName(name: string): string {
  // The underscore is escaped as well, which keeps names apart: `a b` becomes `a_20_b`, while an
  // authored `a_20_b` becomes `a_5f_20_5f_b`.
  return `vui-custom-${name.replace(/[^a-zA-Z\d-]/g, (character) => `_${character.charCodeAt(0).toString(16)}_`)}`
}

/** The tokens of one declaration that name keyframes. */
export function findAnimationNames(declaration: Tokens): CssToken[] {
  // Filtering keeps the token objects themselves, and the caller finds them again by identity.
  const tokens = declaration.filter((token) => !isCssTrivia(token))
  const [property, colon] = tokens
  const keywords = property?.type === 'ident' && KEYWORDS_BY_PROPERTY.get(property.value.toLowerCase())
  if (!keywords || colon?.type !== ':') return []
  let depth = 0
  return tokens.filter((token, index) => {
    depth += cssBracketStep(token)
    // Skips the property name and everything in brackets, such as `end` in `steps(2, end)`.
    if (index === 0 || depth > 0) return false
    if (token.type !== 'ident') return token.type === 'string'
    const previous = tokens[index - 1]
    // Without this check the `important` of `!important` would be taken for a name.
    const isPriority = previous?.type === 'delim' && previous.value === '!'
    return !isPriority && !keywords.has(token.value.toLowerCase())
  })
}
