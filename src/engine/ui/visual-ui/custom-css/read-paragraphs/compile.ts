/*
 * Turns the text a author writes for read paragraphs into scoped CSS, or into a list of reasons
 * for refusing it. The text passes through gates in order: length, unclosed comments or strings,
 * top-level structure, rule count, then each rule's selector and declarations. A later gate relies
 * on the earlier ones, so structural errors end the work before any rule is compiled. Whichever
 * way it ends, the result carries the motion guard, placed after the authored rules.
 */
import { type CssToken, splitCssTokens, tokenizeVisualUICss } from '@engine/base/css-tokens'
import { positiveOr } from '@engine/base/numbers'
import { parseItems } from '../items'
import { compileDeclaration } from './declarations'
import { paragraphReadMotionGuardCss, validateAndScopeSelector, visualUIParagraphReadCssScopeId } from './scope'

const MAX_CUSTOM_CSS_LENGTH = 16 * 1024
const MAX_RULES = 64

interface ParagraphReadCss {
  /** Belongs in a style element of its own. It holds the motion guard even when the author's text is refused. */
  css: string
  /** Why the whole text was refused. */
  errors: string[]
  /**
   * True for blank text too, where `css` is just the guard. False exactly when `errors` has
   * entries.
   */
  applied: boolean
}

/**
 * Both parts are trimmed source text without comments. Bare declarations are stored under the head
 * `&`.
 */
interface Rule {
  head: string
  body: string
}

/** An author's CSS for rows that have been read. One fault refuses all of it. Never throws. */
export function compileVisualUIParagraphReadCustomCss(
  paragraphKey: string,
  authored: string | null | undefined,
  { lengthScale }: { lengthScale?: number } = {},
): ParagraphReadCss {
  const scopeId = visualUIParagraphReadCssScopeId(paragraphKey)
  const guard = paragraphReadMotionGuardCss(scopeId)
  // The guard goes out even on refusal, so a faulty text cannot take away the stop on motion.
  const refuse = (errors: string[]) => ({ css: guard, errors, applied: false })

  const text = authored ?? ''
  if (!text.trim()) return { css: guard, errors: [], applied: true }
  if (text.length > MAX_CUSTOM_CSS_LENGTH) {
    return refuse([`自定义 CSS 不能超过 ${MAX_CUSTOM_CSS_LENGTH / 1024}KB`])
  }
  const tokens = tokenizeVisualUICss(text)
  // This has to run on the untouched text: once comments are replaced by spaces, an open one could
  // no longer be noticed.
  const unclosed = unclosedTokenReason(tokens, text)
  if (unclosed) return refuse([unclosed])

  const { rules, hasKeyframes, errors } = parseTopLevel(stripBlockComments(tokens, text))
  if (errors.length > 0) return refuse(errors)
  if (hasKeyframes) return refuse(['已读段落 CSS 仅支持可中断 transition，不支持 @keyframes'])
  if (rules.length > MAX_RULES) return refuse([`样式规则最多允许 ${MAX_RULES} 个`])

  // Faults from every rule are gathered before refusing, so the author sees them together. The set
  // drops repeats and keeps the order of first appearance.
  const ruleErrors = new Set<string>()
  const scale = positiveOr(lengthScale, 1)
  const compiled = rules.map((rule) => compileRule(rule, scopeId, scale, (error) => ruleErrors.add(error)))
  if (ruleErrors.size > 0) return refuse([...ruleErrors])
  return { css: [...compiled.filter(Boolean), guard].join('\n'), errors: [], applied: true }
}

function unclosedTokenReason(tokens: readonly CssToken[], css: string): string | undefined {
  for (const { type, start, end } of tokens) {
    const written = css.slice(start, end)
    if (type === 'comment' && !/^\/\*[\s\S]*\*\/$/.test(written)) return 'CSS 注释未闭合'
    if (type === 'bad' && /^["']/.test(written)) return 'CSS 字符串未闭合'
  }
  return undefined
}

function stripBlockComments(tokens: readonly CssToken[], css: string): string {
  return tokens.map(({ type, start, end }) => (type === 'comment' ? ' ' : css.slice(start, end))).join('')
}

function parseTopLevel(css: string) {
  // An empty token list gives the range up to 0 and thus an empty string, not the whole text.
  const textOf = (tokens: readonly CssToken[]) => css.slice(tokens[0]?.start, tokens.at(-1)?.end ?? 0).trim()
  const { items, malformed } = parseItems(tokenizeVisualUICss(css))
  const rules: Rule[] = []
  const bare: string[] = []
  const errors: string[] = []
  let hasKeyframes = false
  for (const item of items) {
    if (item.kind === 'declarations') {
      bare.push(textOf(item.tokens))
      continue
    }
    const head = textOf(item.prelude)
    if (!head) errors.push('CSS 规则缺少选择器')
    else if (!head.startsWith('@')) rules.push({ head, body: textOf(item.body) })
    else if (!/^@(?:-webkit-)?keyframes/i.test(head)) errors.push(`不允许使用 ${head.split(/\s/, 1)[0]}`)
    else if (/^@(?:-webkit-)?keyframes\s+[a-z_-][\w-]*$/i.test(head)) hasKeyframes = true
    else errors.push(`无效的 @keyframes 声明：${head}`)
  }
  if (malformed) errors.push(malformedReason(malformed, textOf))
  const declarations = bare.join(' ').trim()
  // Declarations outside braces are merged into one `&` rule in front, wherever they stood. An
  // explicit `&` rule of equal weight therefore overrides them.
  if (declarations) rules.unshift({ head: '&', body: declarations })
  return { rules, hasKeyframes, errors }
}

/**
 * Chooses the message from the first brace in the leftover tokens. `color: rgb(0` has none, so a
 * bracket or string is blamed; a leading `}` is surplus; `& { color: red` reports the head `&`.
 * The head is parsed by itself first because a bracket left open before the brace is the earlier
 * fault.
 */
function malformedReason(tokens: readonly CssToken[], textOf: (tokens: readonly CssToken[]) => string): string {
  const braceIndex = tokens.findIndex(({ type }) => type === '{' || type === '}')
  const head = braceIndex < 0 ? tokens : tokens.slice(0, braceIndex)
  if (braceIndex < 0 || parseItems(head).malformed) return 'CSS 字符串或括号未闭合'
  if (tokens[braceIndex]?.type === '}') return 'CSS 出现多余的右花括号'
  return `CSS 规则未闭合：${textOf(head) || '（空规则）'}`
}

function compileRule({ head, body }: Rule, scopeId: string, lengthScale: number, report: (error: string) => void) {
  const scoped = validateAndScopeSelector(head, scopeId)
  if ('error' in scoped) return report(scoped.error)
  if (/[{}]/.test(body)) return report('普通规则内部不能再嵌套规则')
  const tokens = tokenizeVisualUICss(body)
  // An open bracket would swallow the rules that follow, and with them the motion guard.
  if (parseItems(tokens).malformed) return report('CSS 声明中的字符串或括号未闭合')

  // Splitting works on tokens, so the semicolon in `content: 'a;b'` does not cut the declaration
  // in two.
  const declarations = splitCssTokens(tokens, ';')
    .map((part) => body.slice(part[0]?.start, part.at(-1)?.end ?? 0).trim())
    .filter(Boolean)
    .map((declaration) => compileDeclaration(declaration, { isPseudoElement: scoped.isPseudoElement, lengthScale }))
  // Dropping a faulty declaration here is just bookkeeping: its reported error makes the caller
  // refuse the whole text.
  const kept = declarations.flatMap((declaration) => {
    if ('css' in declaration) return declaration.css
    report(declaration.error)
    return []
  })
  return kept.length > 0 ? `${scoped.selector} { ${kept.join(' ')} }` : undefined
}
