/*
 * Builds the selectors that confine authored CSS to the read rows of one paragraph page, and the
 * guard that halts motion there. The page is found by an id derived from the paragraph key.
 * Authored selectors get no weight from their attributes while the guard keeps its own, so the
 * guard wins even though both sides use `!important`.
 */
import { fnv1aHash } from '@engine/base/fnv1a'

const MAX_SLUG_LENGTH = 36

const ROW = '[data-paragraph-read-presentation]'
const STYLED_ROW = `${ROW}[data-paragraph-read="true"][data-paragraph-read-style="true"]`
const WRAPPER = '[data-paragraph-content-wrapper]'
const NO_MOTION = '{ transition: none !important; animation: none !important; }'

const STATE = String.raw`\[data-paragraph-state="(?:read|hidden)"\]`
const READ_AGE = String.raw`\[data-paragraph-read-age(?:="\d{1,4}")?\]`
/**
 * The first group takes the attribute filters and the optional content layer, the second the
 * pseudo-element. Spaces around `>` are required, and an age has one to four digits or no value.
 */
const SELECTOR = new RegExp(
  String.raw`^&((?:${STATE}|${READ_AGE})*(?: > \[data-paragraph-content-wrapper\])?)(::before|::after)?$`,
)
const UNSAFE_SELECTOR = /[@{}+~]|:global|\/deep\/|>>>/

/** For the attribute `data-paragraph-read-scope` of a paragraph page. */
export function visualUIParagraphReadCssScopeId(paragraphKey: string): string {
  // The slug keeps ASCII word characters and hyphens, so it can stand in a quoted attribute
  // unescaped. `段落:1` shrinks to `1`, and a key with nothing left becomes `paragraph`. The hash is
  // taken from the unaltered key, which lets keys with the same slug be told apart.
  const slug = paragraphKey
    .normalize('NFKD')
    .replace(/[^\w-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, MAX_SLUG_LENGTH)
  return `p-${slug || 'paragraph'}-${fnv1aHash(paragraphKey).toString(36)}`
}

/** Stops every change of rows while the page's motion is instant, and always for players who prefer less motion. */
export function paragraphReadMotionGuardCss(scopeId: string): string {
  const page = pageSelector(scopeId)
  const rules = (base: string) => `${base} ${ROW} ${NO_MOTION}\n${styledTargets(base).join(',\n')} ${NO_MOTION}`
  const instantPage = `${page}[data-paragraph-motion="instant"]`
  return `${rules(instantPage)}\n@media (prefers-reduced-motion: reduce) {\n${rules(page)}\n}`
}

/**
 * Lists six targets: the row, its content layer, and both pseudo-elements of each. These are the
 * places that an accepted selector can reach, so widening `SELECTOR` means extending this list as
 * well.
 */
function styledTargets(base: string): string[] {
  const row = `${base} ${STYLED_ROW}`
  return [row, `${row} > ${WRAPPER}`].flatMap((target) => [target, `${target}::before`, `${target}::after`])
}

function pageSelector(scopeId: string): string {
  return `[data-paragraph-read-scope="${scopeId}"]`
}

type ScopedSelector = { selector: string; isPseudoElement: boolean } | { error: string }

export function validateAndScopeSelector(authored: string, scopeId: string): ScopedSelector {
  const head = authored.trim().replace(/\s+/g, ' ')
  if (head.includes(',')) return { error: '选择器不允许逗号，请拆成多条 & 规则' }
  if (UNSAFE_SELECTOR.test(head)) return { error: `不安全的选择器：${head}` }
  const match = SELECTOR.exec(head)
  if (!match) return { error: `选择器只允许 &、状态/已读年龄属性、::before/::after 或直属内容层：${head}` }
  // `filters` also holds the content layer part and goes inside `:where()`. The pseudo-element has
  // to stay outside, since `:where()` cannot match one.
  const [, filters = '', pseudoElement = ''] = match
  return {
    // Without weight, so that the motion guard always wins.
    selector: `:where(${pageSelector(scopeId)} ${STYLED_ROW}${filters})${pseudoElement}`,
    isPseudoElement: pseudoElement !== '',
  }
}
