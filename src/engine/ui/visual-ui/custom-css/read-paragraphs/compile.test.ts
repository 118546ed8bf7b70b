/*
 * Compiles authored CSS for the key 'abc' and compares the outcome with literal text. Accepted
 * input must come out scoped, marked important, with its pixel lengths scaled, and followed by the
 * motion guard. Refused input must give the guard alone together with the exact messages. The
 * guard's own text is not spelled out here: both tables obtain it by compiling an empty string.
 */
import { expect, test } from 'vitest'
import { compileVisualUIParagraphReadCustomCss } from './compile'
import { visualUIParagraphReadCssScopeId } from './scope'

const compile = (css: string, lengthScale?: number) =>
  compileVisualUIParagraphReadCustomCss('abc', css, { lengthScale })

/**
 * The scope id is written out, not computed, so a change to the slug or the hash shows up as a
 * failure here.
 */
const ROW =
  '[data-paragraph-read-scope="p-abc-7aigaz"] ' +
  '[data-paragraph-read-presentation][data-paragraph-read="true"][data-paragraph-read-style="true"]'

test.each([
  ['abc', 'p-abc-7aigaz'],
  ['段落:1', 'p-1-1i70qky'],
])('the scope of %s', (key, scope) => expect(visualUIParagraphReadCssScopeId(key)).toBe(scope))

test.each([
  ['opacity: .5', `:where(${ROW}) { opacity: .5 !important; }`],
  [
    'padding: 4px; & { Color: red!important }',
    `:where(${ROW}) { padding: 8px !important; }\n:where(${ROW}) { color: red !important; }`,
  ],
  [
    "&::before { content: 'a;b'; position: absolute }",
    `:where(${ROW})::before { content: 'a;b' !important; position: absolute !important; }`,
  ],
  [
    '&[data-paragraph-state="read"][data-paragraph-read-age="2"] > [data-paragraph-content-wrapper]{--Ink: 1px/* */}',
    `:where(${ROW}[data-paragraph-state="read"][data-paragraph-read-age="2"] > [data-paragraph-content-wrapper]) { --Ink: 2px !important; }`,
  ],
  [
    'transition: opacity 200ms cubic-bezier(0, 0, 1, 1) 50ms, none',
    `:where(${ROW}) { transition: opacity 200ms cubic-bezier(0, 0, 1, 1) 50ms, none !important; }`,
  ],
  [' /* nothing */ & {}', ''],
])('%s', (css, expected) => {
  // With a scale of 2, `padding: 4px` has to become `8px`, while times such as `200ms` must stay
  // as written.
  const result = compile(css, 2)
  expect(result).toMatchObject({ errors: [], applied: true })
  // An empty expectation is filtered out so that `& {}` leaves the guard alone, without a leading
  // line break.
  expect(result.css).toBe([expected, compile('').css].filter(Boolean).join('\n'))
})

// Two rows sit just past a limit: 16385 characters against 16384, and 64 written rules plus the
// bare `color: red`, which counts as a rule and makes 65. Rows with two messages also fix the
// order in which faults are reported.
test.each([
  ['x'.repeat(16385), ['自定义 CSS 不能超过 16KB']],
  ['color: red /* open', ['CSS 注释未闭合']],
  ['& { content: "open }', ['CSS 字符串未闭合']],
  ['& { color: red', ['CSS 规则未闭合：&']],
  ['color: red; }', ['CSS 出现多余的右花括号']],
  ['color: rgb(0', ['CSS 字符串或括号未闭合']],
  ['@media print { & { color: red } } { }', ['不允许使用 @media', 'CSS 规则缺少选择器']],
  ['@keyframes a { to { opacity: 0 } }', ['已读段落 CSS 仅支持可中断 transition，不支持 @keyframes']],
  [`color: red; ${'& { color: red }'.repeat(64)}`, ['样式规则最多允许 64 个']],
  ['& { color: [; opacity: 1 }', ['CSS 声明中的字符串或括号未闭合']],
  ['& { & { color: red } }', ['普通规则内部不能再嵌套规则']],
  ['&, & { color: red }', ['选择器不允许逗号，请拆成多条 & 规则']],
  ['& + & { color: red }', ['不安全的选择器：& + &']],
  [
    '&>[data-paragraph-content-wrapper] { color: red }',
    ['选择器只允许 &、状态/已读年龄属性、::before/::after 或直属内容层：&>[data-paragraph-content-wrapper]'],
  ],
  ['color; animation: none; & { animation: none }', ['CSS 声明缺少冒号：color', '已读段落 CSS 不允许属性 animation']],
  ['background: url(a.png)', ['background 不允许 url() 外部资源']],
  [
    'content: ""; position: absolute',
    ['已读段落 CSS 不允许属性 content', 'position: 根层只允许 relative，伪元素额外允许 absolute'],
  ],
  ['transition: all 200ms', ['transition: 每段 transition 必须显式以安全视觉属性开头']],
  [
    'transition-duration: 0; transition-delay: 2s',
    ['transition-duration: 时长必须在 0..3000ms', 'transition-delay: 延迟必须在 0..1000ms'],
  ],
  ['transition: opacity 4s', ['transition: 过渡时长须在 0..3000ms，延迟须在 0..1000ms']],
  ['transition: opacity 1s, color var(--t)', ['transition: 过渡时长须在 0..3000ms，延迟须在 0..1000ms']],
  ['transition: opacity 1s 1e9s', ['transition: 过渡时长须在 0..3000ms，延迟须在 0..1000ms']],
])('%.80s is refused whole', (css, errors) => {
  // Strict equality on the whole result proves that no valid part of a refused text slips into the
  // CSS.
  expect(compile(css)).toEqual({ css: compile('').css, errors, applied: false })
})
