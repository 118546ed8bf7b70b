// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the texts are expressions
import { describe, expect, test } from 'vitest'
import { compileSafeExpression, MAX_DEPTH, MAX_EXPRESSION_LENGTH, MAX_NODES } from './safe-expression'

/**
 * `callback` and `callbacks` hold host functions that the refusal cases try to reach or pass on.
 * `bare` has no prototype, so the platform alone could not convert it to text. `key` holds a
 * forbidden name that becomes known when the expression runs.
 */
const variables: Record<string, unknown> = {
  a: 5,
  s: 'banana',
  nothing: null,
  list: [7],
  o: { hp: 3, callback: () => 'host' },
  bare: Object.assign(Object.create(null), { hp: 1 }),
  key: 'constructor',
  callbacks: [() => 'host'],
}
/**
 * Each variable is also a parameter, so every evaluation reads them all first. `callbacks` passes
 * that check because it is an array; the function inside it is refused when an expression takes it
 * out.
 */
const parameters = Object.keys(variables).map((name) => ({ name, variableName: name }))
const compile = (text: string) => compileSafeExpression(text, { readHelper: 'read', parameters })
const evaluate = (text: string) => compile(text)((name) => variables[name])

// Operator results follow the platform: `-a >>> 28` with `a` at 5 keeps the top four bits of -5,
// all ones, which gives 15, and `6 & 3 | 8` is 2 | 8, or 10.
describe('allowed forms', () => {
  test.each<[string, unknown]>([
    ['Math.max(a, 3) + Math.floor(Math.PI)', 8],
    ['[a == "5", a === "5", nothing == undefined, "10" > "9", "10" > 9]', [true, false, true, false, true]],
    ['[2 ** 3 % 5, -a >>> 28, ~a, 6 & 3 | 8, 2n * 3n, void a]', [3, 15, -6, 10, 6n, undefined]],
    ['[nothing ?? 0 ?? 1, 0 || "x", a && s, a > 9 ? nothing.x : "no"]', [0, 'x', 'banana', 'no']],
    ['`${a} of ${s.toUpperCase()}${list}`', '5 of BANANA7'],
    ['[s.length, s[1], s.toUpperCase, o.toString, /a/gi.flags]', [6, 'a', undefined, undefined, 'gi']],
    ['[nothing?.b.c, nothing?.at(0).x, (5).includes?.(1)]', [undefined, undefined, undefined]],
    ['({ a, ["h" + "p"]: 1, 2: [, 1], hp: 4 })', { a: 5, hp: 4, 2: [undefined, 1] }],
    ['[typeof Math, typeof Math.max, "" + Math.max]', ['object', 'function', '[object Math.max]']],
    ['[0 in list, "hp" in o, list instanceof Array, s instanceof String]', [true, true, true, false]],
    ['[String(), Number(), Boolean(), RegExp().test(s), parseInt("12px")]', ['', 0, false, true, 12]],
    ['JSON.stringify(JSON.parse(\'{"a":1,"b":2}\'), ["b"], 1)', '{\n "b": 2\n}'],
    ['[Object.keys(Math), JSON.stringify(Date)]', [[], '{}']],
    ['[String(bare), bare == "", bare == o, bare > 0]', ['[object Object]', false, false, false]],
    ['read("l" + "ist").at(-1) // the last', 7],
  ])('%s', (text, expected) => expect(evaluate(text)).toEqual(expected))

  // One evaluator runs twice on purpose. With a shared `/b/g`, the first match would leave
  // `lastIndex` at 1, and the second search of 'b' would start past its end and fail.
  test('a regular expression keeps no state between evaluations', () => {
    const matches = compile('/b/g.test(s)')
    expect([matches(() => 'b'), matches(() => 'b')]).toEqual([true, true])
  })
})

// The issues are expected in the order in which the compile first meets them, with repeats merged:
// two calls of `foo` give one `global(foo)`. Details come from the node type, so `a--` is reported
// as `++`.
describe('refused when compiling', () => {
  test.each([
    ['window', 'global(window)'],
    ['foo(1) + foo(2) + Math() + a()', 'global(foo), call(Math()), call(a())'],
    ['o["__proto__"]', 'member(.__proto__)'],
    ['s.constructor.constructor("return this")()', 'member(.constructor), call(())'],
    ['({ __proto__: o })', 'member(.__proto__)'],
    ['({ get x() {}, ...o })', 'function(method), syntax(...)'],
    ['list.push(1)', 'call(.push())'],
    ['[x => x, class {}, function () {}]', 'function(=>), function(class), function(function)'],
    ['[a += 1, a--, delete o.hp, (a, b())]', 'syntax(+=), syntax(++), syntax(delete), syntax(,)'],
    ['[this, new Date(), import("x"), s`x`]', 'syntax(this), syntax(new), syntax(import()), syntax(tag`...`)'],
    ['[o.#b, #b in o]', 'syntax(#private), syntax(PrivateIdentifier)'],
    ['[read, read(), read?.("a")]', 'syntax(var), syntax(var())'],
  ])('%s', (text, issues) => {
    // The matcher compares the entire message, where a plain string would accept any message
    // containing it. An extra issue therefore fails the case.
    expect(() => compile(text)).toThrow(expect.objectContaining({ message: `Unsafe condition expression: ${issues}` }))
  })

  // Placed between parentheses, this text would read `(a); (a)`, which is valid code but two
  // statements.
  test('text that closes the parenthesis around it', () => {
    expect(() => compile('a); (a')).toThrow('Condition must be a single expression')
  })

  // Each text meets its limit exactly when `extra` is 0. For the node limit, the array is 1 node,
  // the 4,999 repeats of `!1` are 2 each, and the final `1` makes 10,000.
  test.each([
    ['length', (extra: number) => '1'.padEnd(MAX_EXPRESSION_LENGTH + extra)],
    ['size', (extra: number) => `${'!'.repeat(MAX_DEPTH + extra)}1`],
    ['size', (extra: number) => `[${'!1,'.repeat(MAX_NODES / 2 - 1)}${'1,'.repeat(1 + extra)}]`],
  ])('one step past a limit of %s', (detail, text) => {
    expect(() => compile(text(0))).not.toThrow()
    expect(() => compile(text(1))).toThrow(`too-complex(${detail})`)
  })
})

describe('refused when evaluating', () => {
  test.each([
    ['o[key]', 'member(.constructor)'],
    ['s[[key]]', 'member(.constructor)'],
    ['({ ["__proto__"]: o })', 'member(.__proto__)'],
    ['o.callback', 'member(.callback)'],
    ['s.replace("a", callbacks.at(0))', 'member(.at)'],
    ['"" + { toString: Object.values(o).at(1) }', 'member(.at)'],
    ['o["call" + "back"]()', 'call(.callback())'],
    ['list["pu" + "sh"](1)', 'call(.push())'],
    ['o.toString?.()', 'call(.toString())'],
    ['nothing.b.c', "Cannot read properties of null (reading 'b')"],
    ['"max" in Math', "Cannot use 'in' operator on a non-object value"],
    ['o instanceof Math', "Right-hand side of 'instanceof' is not callable"],
  ])('%s', (text, message) => {
    // Compiling stays outside the expectation, so a case that is already refused at compile time
    // fails here instead of passing for the wrong reason.
    const evaluator = compile(text)
    expect(() => evaluator((name) => variables[name])).toThrow(message)
  })
})
