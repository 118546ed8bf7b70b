/*
 * Checks one declaration at a time and rewrites it with scaled pixel lengths and `!important`. The
 * name must be on a list that depends on whether the target is a pseudo-element, the value must
 * match none of the forbidden patterns, and a few properties have further limits of their own.
 * Those limits keep transitions to visual properties and to bounded times. The first fault found
 * is returned as text and never thrown.
 */
import { scaleCssPixelLengths } from '@engine/base/css-lengths'
import { cssBracketStep, splitCssTokens, tokenizeVisualUICss } from '@engine/base/css-tokens'

/**
 * The names that `transition`, `transition-property` and `will-change` may mention. A layout
 * property such as `width` is absent, and so is `all`.
 */
const SAFE_TRANSITION_PROPERTIES = new Set([
  ...['background-color', 'border-color', 'box-shadow', 'color', 'filter', 'opacity', 'outline-color'],
  ...['text-shadow', 'transform'],
])

/**
 * Allowed in addition to the row properties, and just for `::before` and `::after`. On the row
 * itself `content` or `width` is refused.
 */
const SAFE_PSEUDO_ONLY_PROPERTIES = new Set([
  ...['bottom', 'content', 'height', 'inset', 'left', 'max-height', 'max-width', 'min-height', 'min-width'],
  ...['right', 'top', 'width', 'z-index'],
])

const SAFE_ROW_PROPERTIES = new Set([
  ...['background', 'background-color', 'background-image', 'background-position', 'background-repeat'],
  ...['background-size', 'border-color', 'border-radius', 'border-style', 'border-width', 'box-shadow', 'clip-path'],
  ...['color', 'filter', 'font-family', 'font-size', 'font-style', 'font-variant', 'font-weight', 'isolation'],
  ...['letter-spacing', 'line-height', 'mask-image', 'mask-position', 'mask-repeat', 'mask-size', 'mix-blend-mode'],
  ...['opacity', 'outline', 'outline-color', 'outline-offset', 'outline-style', 'outline-width'],
  ...['overflow', 'overflow-x', 'overflow-y', 'padding', 'padding-block', 'padding-block-end', 'padding-block-start'],
  ...['padding-bottom', 'padding-inline', 'padding-inline-end', 'padding-inline-start', 'padding-left'],
  ...['padding-right', 'padding-top', 'pointer-events', 'position', 'text-align', 'text-decoration'],
  ...['text-decoration-color', 'text-decoration-style', 'text-shadow', 'text-transform', 'transform'],
  ...['transform-origin', 'transition', 'transition-delay', 'transition-duration', 'transition-property'],
  ...['transition-timing-function', 'white-space', 'will-change', 'word-spacing'],
])

/**
 * Tested in order, and the first match supplies the message. Backslashes are refused outright
 * because an escape can spell a name such as `url` in characters that the other patterns would not
 * match.
 */
const UNSAFE_VALUES: readonly (readonly [RegExp, string])[] = [
  [/\\/, '不允许 CSS 转义字符'],
  [/url\s*\(/i, '不允许 url() 外部资源'],
  [/(?:https?|file|data|blob)\s*:/i, '不允许外部资源协议'],
  [/<\/style/i, '不允许结束 style 标签'],
  [/expression\s*\(/i, '不允许 expression()'],
  [/(?:element|image-set)\s*\(/i, '不允许引用外部或其它 DOM 图像'],
  [/(?:^|[;\s])behavior\s*:/i, '不允许 behavior'],
  [/-moz-binding/i, '不允许 -moz-binding'],
  [/javascript\s*:/i, '不允许 javascript:'],
  [/@(?:import|font-face|namespace|supports|media|layer)/i, '不允许嵌入 at-rule'],
]

const MAX_DURATION_MS = 3000
const MAX_DELAY_MS = 1000
/**
 * Needs a leading digit and a unit, so a plain `0`, `.5s` and `1e9s` do not count as times.
 */
const TIME = /^(-?\d+(?:\.\d+)?)(m?s)$/i
const COMPUTED_VALUE = /\b(?:var|calc|min|max|clamp|env)\s*\(/i
const PRIORITY = /!\s*important\s*$/i
const PROPERTY_NAME = /^(?:--[\w-]+|-?[a-z][\w-]*)$/i

function unsafeValueReason(value: string): string | undefined {
  return UNSAFE_VALUES.find(([pattern]) => pattern.test(value))?.[1]
}

interface DeclarationContext {
  isPseudoElement: boolean
  lengthScale: number
}

type CompiledDeclaration = { css: string } | { error: string }

export function compileDeclaration(authored: string, context: DeclarationContext): CompiledDeclaration {
  // The first colon token ends the name, and later colons belong to the value. The text arrives
  // trimmed, so a colon at 0 means that the name is empty.
  const colon = tokenizeVisualUICss(authored).find(({ type }) => type === ':')
  if (!colon || colon.start === 0) return { error: `CSS 声明缺少冒号：${authored}` }
  const writtenName = authored.slice(0, colon.start).trim()
  if (!PROPERTY_NAME.test(writtenName)) return { error: `无效的 CSS 属性名：${writtenName}` }

  const isCustom = writtenName.startsWith('--')
  // The names of custom properties are told apart by case, so var() would no longer find one in lower case.
  const name = isCustom ? writtenName : writtenName.toLowerCase()
  // The author's own priority is cut off because one is appended to every result: `red!important`
  // becomes `red` and is written once as `red !important`. A value of nothing but `!important`
  // ends up empty and is refused.
  const value = authored.slice(colon.end).replace(PRIORITY, '').trim()
  if (!value) return { error: `${name} 缺少属性值` }
  const unsafe = unsafeValueReason(value)
  if (unsafe) return { error: `${name} ${unsafe}` }
  const { isPseudoElement, lengthScale } = context
  // Custom properties may have any name, but their values have already passed the forbidden
  // patterns above.
  const isAllowed =
    isCustom || SAFE_ROW_PROPERTIES.has(name) || (isPseudoElement && SAFE_PSEUDO_ONLY_PROPERTIES.has(name))
  if (!isAllowed) return { error: `已读段落 CSS 不允许属性 ${name}` }
  const misuse = propertyValueReason(name, value, isPseudoElement)
  if (misuse) return { error: `${name}: ${misuse}` }
  // Scaling comes last, so the checks see the author's text. At a scale of 2, `4px` is written as
  // `8px`.
  return { css: `${name}: ${scaleCssPixelLengths(value, lengthScale)} !important;` }
}

/**
 * Returns the reason for refusal, or undefined when the property has no special limit or keeps it.
 * Comparison uses a lower-case copy; the caller still outputs the value as the author wrote it.
 */
function propertyValueReason(name: string, authored: string, isPseudoElement: boolean): string | undefined {
  const value = authored.toLowerCase()
  const every = (isValid: (item: string) => boolean) => listItems(value).every(isValid)
  const isSafe = (item: string) => SAFE_TRANSITION_PROPERTIES.has(item)
  switch (name) {
    case 'position':
      if (value === 'relative' || (isPseudoElement && value === 'absolute')) return undefined
      return '根层只允许 relative，伪元素额外允许 absolute'
    case 'pointer-events':
      return value === 'none' ? undefined : '只允许 none，不能接管段落输入'
    case 'will-change':
      return every(isSafe) ? undefined : '只能声明安全视觉属性'
    case 'transition-property':
      return every((item) => item === 'none' || isSafe(item)) ? undefined : '不能过渡布局属性或 all'
    case 'transition':
      // The property has to come first in its segment, although CSS allows any order. `200ms
      // opacity` is refused because its first word is no property name.
      if (!every((item) => /^none\b/.test(item) || isSafe(item.split(/\s/, 1)[0] ?? ''))) {
        return '每段 transition 必须显式以安全视觉属性开头'
      }
      return every(hasBoundedTimes) ? undefined : '过渡时长须在 0..3000ms，延迟须在 0..1000ms'
    case 'transition-duration':
      return every((item) => isTimeUpTo(item, MAX_DURATION_MS)) ? undefined : '时长必须在 0..3000ms'
    case 'transition-delay':
      return every((item) => isTimeUpTo(item, MAX_DELAY_MS)) ? undefined : '延迟必须在 0..1000ms'
    default:
      return undefined
  }
}

/**
 * Splits at commas outside brackets, so `opacity 1s cubic-bezier(0, 0, 1, 1), none` gives two
 * items, not five.
 */
function listItems(value: string): string[] {
  return splitCssTokens(tokenizeVisualUICss(value), ',').map((tokens) => textOf(tokens, value).trim())
}

function textOf(tokens: readonly { start: number; end: number }[], source: string): string {
  return source.slice(tokens[0]?.start, tokens.at(-1)?.end ?? 0)
}

function hasBoundedTimes(segment: string): boolean {
  if (segment === 'none') return true
  // The length of a computed time cannot be read from the text. Without this line, `color 1s
  // var(--t)` would pass on its `1s` while the variable could add any delay.
  if (COMPUTED_VALUE.test(segment)) return false
  let depth = 0
  // The filter carries the bracket depth from token to token, so it must see all of them in order.
  // `opacity 200ms cubic-bezier(0, 0, 1, 1) 50ms` yields `200ms` and `50ms`; the numbers of the
  // curve are at depth 1 and are passed over.
  const times = tokenizeVisualUICss(segment)
    .filter((token) => {
      depth += cssBracketStep(token)
      return depth === 0 && token.type === 'numeric'
    })
    .map((token) => segment.slice(token.start, token.end))
  // As in CSS, the first time is the duration and the second the delay. A missing delay counts as
  // `0s`, but a missing duration fails, so `transition: opacity` alone is refused.
  const [duration = '', delay = '0s'] = times
  return times.length <= 2 && isTimeUpTo(duration, MAX_DURATION_MS) && isTimeUpTo(delay, MAX_DELAY_MS)
}

/**
 * `4s` becomes 4000 and fails a limit of 3000. Text that is no time gives NaN, for which both
 * comparisons are false, and a negative time fails the first.
 */
function isTimeUpTo(text: string, maxMs: number): boolean {
  const [, digits, unit] = TIME.exec(text) ?? []
  const time = Number(digits) * (unit?.toLowerCase() === 's' ? 1000 : 1)
  return time >= 0 && time <= maxMs
}
