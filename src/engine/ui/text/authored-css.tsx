import { createLogger } from '@engine/base/log'
import { useId, useMemo } from 'react'

const log = createLogger('[Engine]')

/** Where a brace is only text: escapes, comments, strings and unquoted addresses, in which a quote opens nothing. */
const OPAQUE_RUNS =
  /\\[\s\S]|\/\*[\s\S]*?\*\/|"(?:[^"\\\n\r\f]|\\[\s\S])*"|'(?:[^'\\\n\r\f]|\\[\s\S])*'|(?<![\w\P{ASCII}#@-])url\((?![ \t\n\r\f]*["'])(?:[^)\\]|\\[\s\S])*\)/giu
/** What is left of a string, comment or escape that never ends, and would swallow the closing brace. */
const UNFINISHED_RUN = /["'\\]|\/\*/
const CLOSERS: Record<string, string> = { '{': '}', '(': ')', '[': ']' }

function staysInsideItsRule(css: string): boolean {
  const structure = css.replace(OPAQUE_RUNS, ' ')
  if (UNFINISHED_RUN.test(structure)) return false
  const expected: string[] = []
  for (const [bracket] of structure.matchAll(/[{}()[\]]/g)) {
    const closer = CLOSERS[bracket]
    if (closer) expected.push(closer)
    else if (bracket === expected.at(-1)) expected.pop()
    else if (bracket === '}') return false
  }
  return expected.length === 0
}

/**
 * A style rule holding an author's declarations and nested rules; "" for a blank text. A text with unpaired brackets or
 * quotes is left out, since it would spoil the rules after it. This does not confine the CSS: a nested rule such as
 * `body:has(&)` restyles the page, and a game's own styles may rely on that.
 */
export function scopeAuthoredCss(selector: string, css: string | undefined): string {
  if (!css?.trim()) return ''
  if (staysInsideItsRule(css)) return `${selector} {\n${css}\n}`
  log.warn('自定义 CSS 的括号或引号不配对，已忽略:', css)
  return ''
}

/** Authored CSS never goes into a style attribute, which drops nested rules without a word. */
export function AuthoredCss({ selector, css }: { selector: string; css: string | undefined }) {
  const rule = useMemo(() => scopeAuthoredCss(selector, css), [selector, css])
  return rule ? <style>{rule}</style> : null
}

/** Spread `attributes` on an element and `selector` finds only that one, and its copy during a presentation hold. */
export function useCssScope() {
  const id = useId()
  return { attributes: { 'data-qev-css-scope': id }, selector: `[data-qev-css-scope="${id}"]` }
}
