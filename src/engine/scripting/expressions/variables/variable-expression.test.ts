// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the texts are expressions
import { describe, expect, test } from 'vitest'
import {
  compileVariableExpression,
  extractVariableNamesFromExpression,
  LEGACY_BRANCH_EXPRESSION_OPTIONS as LEGACY,
} from './variable-expression'

/**
 * One key begins with a digit, the other with a letter that could open an identifier. Both end in
 * dotted words, so a scan that missed the key would find names inside it.
 */
const DIGIT_KEY = '0f8fad5b-d9cb-469f-a165-708677289501.default'
const LETTER_KEY = 'af8fad5b-d9cb-469f-a165-70867728950e.stats.hp'

/**
 * Some entries compete, so that the value tells which one was read: `stats` holds an object whose
 * `hp` is 1, while the variable `stats.hp` is 30. `Date` and `NaN` share their names with globals,
 * and `__wtrConditionValue0` is also the name of a generated parameter.
 */
const variables = new Map<string, unknown>(
  Object.entries({
    gold: 12,
    get: true,
    name: 'Ada',
    key: 'gold',
    stats: { hp: 1 },
    'stats.hp': 30,
    'class.level': 2,
    '好感 度': 6,
    好感度: 7,
    let: 3,
    default: 4,
    Date: 1,
    NaN: 9,
    __wtrReadVariable: 100,
    __wtrConditionValue0: 200,
    [DIGIT_KEY]: 'shield',
    [LETTER_KEY]: 8,
  }),
)
const read = (name: string) => variables.get(name)

type Case = [text: string, value: unknown, names: string[]]

describe('conditions', () => {
  // In the row with `var(key)` the sum is 6 + 12: the escaped literal names the variable with a
  // blank in it, and `key` holds the name `gold`. `gold` is absent from the names because a
  // computed read is not listed.
  test.each<Case>([
    ['gold >= 10 and not missing or gold', true, ['gold', 'missing']],
    ['not(gold) or 好感度', 7, ['gold', '好感度']],
    ['[stats . hp, stats["hp"], var("stats").hp, stats?.hp]', [30, 1, 1, 1], ['stats.hp', 'stats']],
    ['name.startsWith("A") and stats.hp.toFixed(1)', '30.0', ['name', 'stats.hp']],
    ["var('好感\\u0020度') + var(key)", 18, ['好感 度', 'key']],
    ['Math.max(gold, 1e1) + parseInt("2")', 14, ['Math', 'gold', 'parseInt']],
    ['[Date == 1, JSON, NaN, undefined]', [true, undefined, 9, undefined], ['Date', 'JSON', 'NaN', 'undefined']],
    ['[gold] instanceof Array', true, ['gold', 'Array']],
    ['get and gold', 12, ['get', 'gold']],
    ['({ a: get and gold }).a and `${get and not static}` and async or 1', 1, ['get', 'gold', 'static', 'async']],
    ['class.level + let', 5, ['class.level', 'let']],
    ['({ and: 1, gold, name: 2 }) and ({ or: gold })', { or: 12 }, ['gold']],
    ['__wtrReadVariable + stats.hp', 130, ['__wtrReadVariable', 'stats.hp']],
    ['__wtrConditionValue0 + let', 203, ['__wtrConditionValue0', 'let']],
    [`${DIGIT_KEY}.includes("hi") and ${LETTER_KEY} - 1`, 7, [DIGIT_KEY, LETTER_KEY]],
    ['gold and /a.b|[/"]or/.test(name) /* not a.b */ or "x.y or z" // and c', 'x.y or z', ['gold', 'name']],
    ['gold / 2 / 好感度 > 0', true, ['gold', '好感度']],
    ['not /DA/i.test(name)', false, ['name']],
    ['`a.b ${({ x: stats.hp })["x"]} or ${`${not gold}`}`', 'a.b 30 or false', ['stats.hp', 'gold']],
  ])('%s', (text, value, names) => {
    const compiled = compileVariableExpression(text)
    expect(compiled.evaluate(read)).toEqual(value)
    // The order counts, and a variable that is read twice is listed once.
    expect(compiled.variableNames).toEqual(names)
  })

  // Compiling throws here; nothing is evaluated. A bare `class` has no dot after it, so it is not
  // masked and the parser stops at it.
  test.each([
    ['class > 1', 'Unexpected token'],
    ['globalThis.document', 'global(globalThis)'],
    ['gold instanceof Map', 'global(Map)'],
    ['eval("1")', 'call(eval())'],
    ['name.constructor("x")', 'member(.constructor)'],
  ])('%s is refused', (text, message) => expect(() => compileVariableExpression(text)).toThrow(message))

  test('a name of the page is only the name of a variable', () => {
    // Without a call, `name.constructor` is one dotted variable name, which the map lacks. With a
    // call, as in the refusals above, `constructor` is a method of the variable `name`.
    const { evaluate } = compileVariableExpression('[window, process.env, name.constructor]')
    expect(evaluate(read)).toEqual([undefined, undefined, undefined])
  })
})

describe('visibility of choice options', () => {
  // In the third row `Number` is a known global, so the left side is 2 + 12 = 14. `Math.PI` is
  // then read as a variable, which the map lacks, hence undefined.
  test.each<Case>([
    ['default + class.level + NaN', 15, ['default', 'class.level', 'NaN']],
    ['[true, undefined, "default", var("let")]', [true, undefined, 'default', 3], ['let']],
    ['Number("2") + gold and Math.PI', undefined, ['gold', 'Math.PI']],
    [`${DIGIT_KEY} == "shield"`, true, [DIGIT_KEY]],
  ])('%s', (text, value, names) => {
    const compiled = compileVariableExpression(text, LEGACY)
    expect(compiled.evaluate(read)).toEqual(value)
    expect(compiled.variableNames).toEqual(names)
  })

  // `Math.floor` becomes a variable read whose result is called, and `parseInt` a generated
  // parameter, as it is not among the bare globals. `in` becomes `var("in")`, which leaves
  // operands side by side without an operator.
  test.each([
    ['Math.floor(gold) > 1', 'call(())'],
    ['parseInt(name)', 'call(__wtrConditionValue0())'],
    ['"hp" in stats', 'Unexpected token'],
  ])('%s is refused', (text, message) => expect(() => compileVariableExpression(text, LEGACY)).toThrow(message))
})

describe('listing names', () => {
  // In the first row `y` is a key of the pattern and `z` the local, so the later `y` is a
  // variable. In the second, `var a` covers the whole function, but `let b` ends with its block.
  test.each([
    ['(x, { y: z = first }) => x.hp > z + y', ['first', 'y']],
    ['function f() { a; { var a; let b } b; try {} catch (e) { e } f(arguments) }', ['b']],
    ['() => { top: for (const i of list) { if (i) break top } return i }', ['list', 'i']],
    ['class A extends Base { size = A.max + limit; get [key]() { return this.size } }', ['Base', 'limit', 'key']],
    ['gold and { get and() { return a }, async or() {} }', ['gold', 'a']],
    ['gold >', []],
    [undefined, []],
  ])('%s', (text, names) => expect(extractVariableNamesFromExpression(text)).toEqual(names))

  test('a remembered list belongs to one mode, and no caller can change it', () => {
    // Changes the returned array, which must be a copy of the remembered one for the next call to
    // pass.
    extractVariableNamesFromExpression('Math.PI > turns').push('changed')
    expect(extractVariableNamesFromExpression('Math.PI > turns')).toEqual(['Math', 'turns'])
    expect(extractVariableNamesFromExpression('Math.PI > turns', LEGACY)).toEqual(['Math.PI', 'turns'])
  })
})
