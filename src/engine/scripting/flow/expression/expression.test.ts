/*
 * Compiles expression texts and, where that succeeds, calls the resulting predicate with a reader
 * over a fixed set of variables. One table holds texts that yield a boolean, one those that must
 * fail while compiling, and one those that compile but fail on reading or computing values.
 */
import { expect, test } from 'vitest'
import { compileChapterFlowExpression } from './compile-expression'

const VARIABLES = new Map(
  Object.entries({ score: 12, flag: true, none: null, '好感 度': 4, 'town.var': 'inn', Math: 1, _v_: 2, list: [] }),
)
const read = (name: string) => VARIABLES.get(name)
const failure = (code: string) => expect.objectContaining({ name: 'ChapterFlowExpressionError', code })

// The text "flag || unset" passes only if the right side is skipped, since reading it would fail.
test.each([
  ['score >= 10 && flag', true],
  ["var('好感 度') > 3 // a remark", true],
  ["town.var == 'inn' && var('Math') + _v_ === 3", true],
  ["score == '12'", false],
  ['none != null || !flag', false],
  ['(-7) % 4 == -3 && 2 ** 3 / +4 * 1 - 2 <= 0', true],
  ["'Z' < 'a'", true],
  ['flag || unset', true],
  [`${'('.repeat(64)}flag${')'.repeat(64)}`, true],
])('%s is %s', (text, expected) => expect(compileChapterFlowExpression(text)(read)).toBe(expected))

// Some long texts cross a bound just barely: 65 brackets against 64, 1 + 2 * 1024 = 2049 tokens
// against 2048, and 8194 characters with quotes against 8192.
test.each([
  ['empty', [' ']],
  ['syntax', ['a >', 'a); (b', "'open", 'var']],
  ['invalid-variable', ['Math.PI > 3', 'a.constructor', 'undefined', "var(' ')"]],
  ['non-finite', ['1e400 > 1']],
  [
    'too-complex',
    [
      `${'('.repeat(65)}a${')'.repeat(65)}`,
      `a${',a'.repeat(1024)}`,
      `${'!'.repeat(70)}a`,
      `${'('.repeat(64)}${'!'.repeat(1900)}a${')'.repeat(64)}`,
      `a${'.a'.repeat(70)}`,
      `'${'x'.repeat(8192)}'`,
    ],
  ],
  [
    'unsupported',
    [
      'Math.max(1, 2) > 1',
      'a[0]',
      'a?.b',
      'a ? b : c',
      'a ?? b',
      'a = 1',
      'typeof a',
      'a in b',
      'this.a',
      '`a`',
      '/a/',
      '1n',
    ],
  ],
  ['unsupported', ["_v_('a')", 'var(a)', "var('a', 'b')", "a.var('b')", String.raw`v\u0061r('a')`]],
])('compiling fails as %s', (code, texts) => {
  for (const text of texts) expect(() => compileChapterFlowExpression(text), text).toThrow(failure(code))
})

test.each([
  ['invalid-type', ['score', 'flag && score', "'a' + 'b' == 'ab'", "score > '1'", '!none', 'list == 1']],
  ['non-finite', ['1 / 0 > 1']],
  ['missing-variable', ['unset == null']],
])('evaluating fails as %s', (code, texts) => {
  for (const text of texts) {
    // Compiling stays outside the checked callback, so a failure there fails the test instead of
    // passing as an evaluation error.
    const predicate = compileChapterFlowExpression(text)
    expect(() => predicate(read), text).toThrow(failure(code))
  }
})
