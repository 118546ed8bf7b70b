/*
 * Checks the conditions of if blocks and of choice options side by side, from raw props or text to
 * the result against a fake engine. Console warnings are collected before each test, so the cases
 * pin down the exact messages as well as the outcome. The tables first cover the comparisons that
 * both share, then the rules of if blocks, including extension methods, and last the visibility
 * and text form of choice options.
 */
import { fake } from '@engine/testing/fakes/fake'
import type { BlockProps } from '@engine/types/chapter'
import type { QEVEngine } from '@engine/types/engine'
import type { ExtensionMethodHostApi } from '@engine/types/extension'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { compileChoiceVisibleIf, readBranchVisibleIf } from './choice-visibility'
import { compileCondition } from './condition-closure'

let warnings: unknown[]

beforeEach(() => {
  warnings = []
  // Keeps the first argument alone, so error objects passed along with a message do not enter the
  // comparisons.
  vi.spyOn(console, 'warn').mockImplementation((message) => void warnings.push(message))
})

function engineWith(variables: Record<string, unknown>, invoke?: ExtensionMethodHostApi['invoke']) {
  // Variables are looked up at the time of the call, so a test can change them in the middle of an
  // evaluation. Without `invoke` the engine has no extension host.
  return fake<QEVEngine>({
    getSubSystem: vi.fn().mockReturnValue({ getValue: (name: string) => variables[name] }),
    getExtension: vi.fn().mockReturnValue(invoke ? { invoke } : null),
  })
}

const holds = (props: BlockProps, engine = engineWith({ x: 1 })) => compileCondition(props).condition(engine, 'run')
/**
 * The spaces around `x` are deliberate: every row built with this also checks that names are
 * trimmed.
 */
const compare = (op: string, rightLiteral = '') => ({ left: ' x ', op, rightLiteral })
const custom = (expression: string) => compare('custom', expression)
const method = (fields = {}) => ({ sourceKind: 'extension-method', extensionMethod: 'town/roll', ...fields })
/**
 * Both rows take their answer from `x`, so YES holds and NO fails as long as the engine has a
 * value for it.
 */
const YES = compare('exists')
const NO = compare('notExists')

describe('comparing', () => {
  // Values are compared as numbers where both sides allow it: "10" > "9" holds, while the quoted
  // '9' forces text, where "10" sorts before "9". Text tests work on the string form, so undefined
  // contains "def" and ['a', null, 'b'] reads "a,,b". An unknown comparator acts as equality.
  test.each<[unknown, string, string, boolean]>([
    ['5', '==', '5', true],
    [1000, '!=', '1e3', false],
    [true, '==', 'TRUE', true],
    [undefined, '==', 'null', true],
    ['', '==', '""', true],
    ['10', '>', '9', true],
    ['10', '>', "'9'", false],
    [undefined, '<=', '0', false],
    [undefined, 'contains', 'def', true],
    [['a', null, 'b'], 'notContains', 'a,,b', false],
    ["it's", 'startsWith', "it'", true],
    [120, 'endsWith', '20', true],
    [0, 'isEmpty', '', false],
    ['', 'isNotEmpty', '', false],
    [null, 'exists', '', false],
    [2, 'no such comparator', '2', true],
  ])('%j %s %s is %s for an if and for a choice', async (x, op, literal, expected) => {
    const engine = engineWith({ x })
    const conditions = [compare(op, literal)]
    expect(await holds({ conditions }, engine)).toBe(expected)
    // If no predicate came back, `?.` would give undefined and the case would fail, so this also
    // proves that the row was compiled.
    expect(compileChoiceVisibleIf(JSON.stringify(conditions), 'A')?.(engine)).toBe(expected)
  })

  test('only a choice computes a quoted literal', async () => {
    const conditions = [compare('==', "'a' + 'b'")]
    // The if block just strips the outer quotes, which leaves the text a' + 'b; the choice
    // evaluates the literal as an expression and gets ab.
    expect(await holds({ conditions }, engineWith({ x: "a' + 'b" }))).toBe(true)
    expect(compileChoiceVisibleIf(JSON.stringify(conditions), 'A')?.(engineWith({ x: 'ab' }))).toBe(true)
  })
})

describe('if conditions', () => {
  // Here `x` is 1. The rows are picked so that the wrong rule would flip the result: "OR" read as
  // "or" would make YES, NO true, and the group NO must beat the expression `true`.
  test.each<[string, BlockProps, boolean]>([
    ['a group wins over the expression', { expression: 'true', conditions: [NO] }, false],
    ['an incomplete row is dropped', { conditions: [compare('=='), YES] }, true],
    ['only incomplete rows leave it to the expression', { expression: 'x', conditions: [compare('>'), 7] }, true],
    ['so does malformed JSON', { expression: 'x', conditions: '[{' }, true],
    ['nothing at all is false', {}, false],
    ['"or" in JSON text', { conditions: JSON.stringify([NO, custom('x > 0')]), logicOp: 'or' }, true],
    ['"OR" means "and"', { conditions: [YES, NO], logicOp: 'OR' }, false],
    ['the older right side', { conditions: [{ left: 'x', right: '1' }] }, true],
    ['a variable on the right', { conditions: [{ left: 'x', rightRef: ' x ' }] }, true],
  ])('%s', async (_, props, expected) => {
    expect(await holds(props)).toBe(expected)
    // Dropped rows and malformed JSON are passed over silently; they do not count as failures.
    expect(warnings).toEqual([])
  })

  // Both "or" groups contain YES and are false all the same, since a custom row that fails takes
  // the group with it. In the second row `y` is undefined, which JSON leaves out of the listed
  // values.
  test.each<[BlockProps, string]>([
    [{ expression: ' x = 1 ' }, '表达式编译失败,if block 将始终走 false 分支: "x = 1"'],
    [{ expression: 'x and y["a"]' }, '表达式求值失败: "x and y["a"]"(变量值: {"x":1})'],
    [{ conditions: [YES, custom('new Date()')], logicOp: 'or' }, '自定义条件编译失败，整组条件将按 false 处理'],
    [{ conditions: [custom('y[0]'), YES], logicOp: 'or' }, 'structured condition 求值失败，已按 false 处理'],
    [{ conditions: [method({ op: 'notExists' })] }, 'ExtensionBlockHost 未注册，扩展条件按 false 处理'],
  ])('%j is false with a warning', async (props, warning) => {
    expect(await holds(props)).toBe(false)
    expect(warnings).toEqual([`[convertIf] ${warning}`])
  })

  test('a value that JSON cannot hold does not break the warning', async () => {
    // JSON cannot serialize a BigInt, and adding 1 to one throws, so both the evaluation and the
    // description of its values fail.
    expect(await holds({ expression: 'x + 1' }, engineWith({ x: 1n }))).toBe(false)
    expect(warnings).toEqual(['[convertIf] 表达式求值失败: "x + 1"(变量值: [无法序列化])'])
  })

  test('an extension method gets its parameters and the mode, and ends before the next row reads', async () => {
    const variables = { level: 4, x: 0 }
    // Yields once before it writes `x`. The second row, x == 1, therefore holds only if the method
    // is awaited to its end before that row reads.
    const invoke = vi.fn(async () => {
      await Promise.resolve()
      variables.x = 1
      return 6
    })
    const extensionParams = { a: { kind: 'var', ref: ' level ' }, b: { kind: 'lit', value: 3 }, c: 'bare', d: null }
    const compiled = compileCondition({
      conditions: [method({ extensionParams, op: '>', rightRef: 'level' }), compare('==', '1')],
    })

    expect(await compiled.condition(engineWith(variables, invoke), 'runImmediately')).toBe(true)
    // The variable parameter arrives as its value 4, the literal as 3 and the bare string
    // unchanged, while the null parameter is left out.
    expect(invoke.mock.calls).toEqual([['town/roll', { a: 4, b: 3, c: 'bare' }, 'runImmediately']])
    // `level` is used both as a parameter and on the right side, but is listed once.
    expect(compiled).toMatchObject({ conditionVariableKeys: ['level', 'x'], conditionRequiresLiveEvaluation: true })
  })

  // All three cases ask `notExists`. A null answer satisfies it, but undefined and a rejected
  // promise mean that there is no answer to compare, so they must not.
  test.each<[string, () => Promise<unknown>, boolean]>([
    ['null is compared', async () => null, true],
    ['no answer is false', async () => undefined, false],
    ['a failure is false', () => Promise.reject(new Error('missing')), false],
  ])('from an extension method, %s', async (_, invoke, expected) => {
    expect(await holds({ conditions: [method({ op: 'notExists' })] }, engineWith({}, invoke))).toBe(expected)
  })

  test('only complete rows give variable keys or ask for live evaluation', () => {
    // The row for `hp` lacks a right side and the method name is blank, so neither may leave a
    // trace in the keys or the live flag.
    const conditions = [YES, custom('gold >= cost + x'), { left: 'hp' }, method({ extensionMethod: ' ', op: 'exists' })]
    expect(compileCondition({ expression: 'unused', conditions })).toMatchObject({
      conditionVariableKeys: ['x', 'gold', 'cost'],
      conditionRequiresLiveEvaluation: false,
    })
    // A dotted name is one key, and the word `or` is an operator, not a variable.
    expect(compileCondition({ expression: 'a.b or c' }).conditionVariableKeys).toEqual(['a.b', 'c'])
  })
})

describe('visibility of choice options', () => {
  // Strings are passed on as they are, because JSON would put quotes around a free expression and
  // change its meaning.
  const text = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

  // Undefined, rather than a predicate that returns true, is what marks an option without a
  // condition; a group of nothing but incomplete rows counts as one.
  test.each([[' '], [[]], [[compare('==')]]])('%j is always visible', (visibleIf) => {
    expect(compileChoiceVisibleIf(text(visibleIf), 'A')).toBeUndefined()
  })

  test.each([['default.hp > 0'], ['true'], [{ logicOp: 'or', conditions: [NO, custom('default.hp')] }]])(
    '%j is visible',
    (visibleIf) => {
      // The dotted name is a single key of the fake's variables, not a path into an object.
      expect(compileChoiceVisibleIf(text(visibleIf), 'A')?.(engineWith({ x: 1, 'default.hp': 2 }))).toBe(true)
    },
  )

  // The number of warnings matters. A custom row that fails to compile is reported once, but one
  // that fails while running is reported by itself and again by its group. The extension row is
  // incomplete and still hides the option.
  test.each<[unknown, string[]]>([
    ['x >', ['visibleIf 编译失败,选项将默认隐藏: A "x >"']],
    ['y[0]', ['visibleIf 求值失败,选项将隐藏: A "y[0]"']],
    [[YES, method({ extensionMethod: '' })], ['visibleIf 包含异步扩展条件，选项将隐藏: A']],
    [{ logicOp: 'or', conditions: [YES, custom('x >')] }, ['visibleIf 编译失败,选项将默认隐藏: A "x >"']],
    [[compare('!=', `'a"`)], ['structured visibleIf 求值失败,选项将隐藏: A']],
    [
      { logicOp: 'or', conditions: [custom('y[0]'), YES] },
      ['visibleIf 求值失败,选项将隐藏: A "y[0]"', 'structured visibleIf 求值失败,选项将隐藏: A'],
    ],
  ])('%j is hidden with a warning', (visibleIf, expected) => {
    expect(compileChoiceVisibleIf(text(visibleIf), 'A')?.(engineWith({ x: 1 }))).toBe(false)
    expect(warnings).toEqual(expected.map((warning) => `[convertBranch] ${warning}`))
  })

  // The text form drops incomplete rows, escapes quotes inside literals and writes `True` as the
  // boolean true. An extension method is rendered as a call that just describes it.
  test.each<[unknown, string]>([
    [[compare('>=', "it's"), compare('==')], "x >= 'it\\'s'"],
    [[{ left: 'x', op: 'notContains', rightRef: 'y' }], '!String(x).includes(String(y))'],
    [
      { logicOp: 'or', conditions: [compare('isEmpty'), method({ rightLiteral: 'True' })] },
      `((x == null || x === '')) || (extensionResult("town/roll", {}) == true)`,
    ],
  ])('%j reads as text', (visibleIf, expression) => {
    expect(readBranchVisibleIf(text(visibleIf)).expression).toBe(expression)
  })
})
