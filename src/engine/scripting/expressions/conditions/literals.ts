import { expressionLanguage } from '../language'

export type LiteralParser = (text: string) => unknown

const NUMBER = /^-?\d+(?:\.\d+)?$/
const SAME_QUOTES = /^(['"`]).*\1$/
const ANY_QUOTES = /^['"`].*['"`]$/
const WORD_VALUES = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
  ['undefined', undefined],
])

/** The right side of an if condition. Quotes only mark a text as a text: no escape inside them is decoded. */
export function parseConditionLiteral(text: string): unknown {
  const literal = text.trim()
  if (NUMBER.test(literal)) return Number(literal)
  const word = literal.toLowerCase()
  if (WORD_VALUES.has(word)) return WORD_VALUES.get(word)
  return SAME_QUOTES.test(literal) ? literal.slice(1, -1) : literal
}

/** The right side of a choice's condition, which is read as a constant expression and so may throw. */
export function parseChoiceConditionLiteral(text: string): unknown {
  const expression = renderLiteral(text.trim())
  return expression === '' ? '' : expressionLanguage.get().evaluateSafeConstantExpression(expression)
}

export function renderLiteral(text: string): string {
  if (text === '' || NUMBER.test(text) || ANY_QUOTES.test(text)) return text
  const word = text.toLowerCase()
  return WORD_VALUES.has(word) ? word : `'${text.replaceAll("'", "\\'")}'`
}
