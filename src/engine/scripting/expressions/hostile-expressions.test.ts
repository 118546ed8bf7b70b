// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the texts are expressions
import { expect, test, vi } from 'vitest'
import { compileChapterFlowExpression } from '../flow/expression/compile-expression'
import { MAX_DEPTH } from './safe/safe-expression'
import {
  compileVariableExpression,
  extractVariableNamesFromExpression,
  LEGACY_BRANCH_EXPRESSION_OPTIONS,
} from './variables/variable-expression'

const MODES = [undefined, LEGACY_BRANCH_EXPRESSION_OPTIONS]

const nest = (open: string, close: string, levels: number) => `${open.repeat(levels)}a${close.repeat(levels)}`

test.each([
  'globalThis["document"]',
  String.raw`\u0077indow`,
  String.raw`"".\u0063onstructor`,
  '[]["const" + "ructor"]',
  '[][`__proto__`]',
  '""[[["constructor"]]]',
  '""?.["constructor"]',
  '[]["__lookup" + "Getter__"]("__proto__")',
  'JSON.parse(\'{"__proto__":1}\')["__pro" + "to__"]',
  '[]["con" + "cat"]["ca" + "ll"]([])',
  '1) + (() => 1)(',
  '`${this}`',
  '"a".replace("a", hook)',
  '"a".replaceAll("a", var("ho" + "ok"))',
  'JSON.stringify({ toJSON: hook })',
  '+{ valueOf: Object.entries(hooks).at(0).at(1) }',
])('%s gets nowhere', (text) => {
  const hook = vi.fn()
  const variables = new Map(Object.entries({ hook, hooks: { hook } }))
  const read = (name: string) => variables.get(name)
  for (const mode of MODES) expect(() => compileVariableExpression(text, mode).evaluate(read)).toThrow()
  expect(() => compileChapterFlowExpression(text)(read)).toThrow('Chapter flow expression')
  expect(hook).not.toHaveBeenCalled()
})

test.each([
  ['templates', nest('`${', '}`', 3900)],
  ['parentheses', nest('(', ')', 9000)],
  ['operators around templates', '!'.repeat(4000) + nest('`${', '}`', 150)],
  ['functions', nest('a=>', '', 6000)],
  ['sums', nest('a+', '', 9000)],
])('endlessly nested %s are refused before the stack is full', (_, text) => {
  for (const mode of MODES) expect(() => compileVariableExpression(text, mode)).toThrow('nested too deeply')
  expect(extractVariableNamesFromExpression(text)).toEqual([])
})

test('so is an endless row of an operator that is a plain name elsewhere', () => {
  expect(() => compileVariableExpression(`async () => ${nest('await ', '', 3300)}`)).toThrow('nested too deeply')
})

test.each([
  ['templates', nest('`${', '}`', MAX_DEPTH)],
  ['calls', nest('String(', ')', MAX_DEPTH)],
  ['sums in parentheses', nest('a + (', ')', MAX_DEPTH)],
  ['comparisons', nest('p.hp + 1 >= -var("b") * 2 and ', '', MAX_DEPTH - 5)],
])('%s may be nested as deeply as the evaluator allows', (_, text) => {
  expect(() => compileVariableExpression(text)).not.toThrow()
})

test('an overlong text is refused before it is rewritten', () => {
  const text = `a and [${'[a/a],'.repeat(100_000)}]`
  expect(() => compileVariableExpression(text)).toThrow('too-complex(length)')
  expect(extractVariableNamesFromExpression(text)).toEqual([])
})
