import { normalizeInputLengthBounds, normalizeInputNumberBounds, parseInputNumber } from './input-value'
import { readText } from './read'

export type InputVerdict<Value> = { value: Value } | { refusal: string }

/** An input's invocation record or a dialog's props, as authored. */
type InputRules = Readonly<Record<string, unknown>>

export function validateInputText(text: string, rules: InputRules): InputVerdict<string> {
  const { minLength, maxLength } = normalizeInputLengthBounds(rules.minLength, rules.maxLength)
  if (rules.required !== false && text.trim() === '') {
    return { refusal: readText(rules.requiredText) || '请填写后再继续' }
  }
  const lengthError = readText(rules.lengthErrorText)
    .replaceAll('{min}', String(minLength))
    .replaceAll('{max}', String(maxLength ?? ''))
  if (text !== '' && text.length < minLength) return { refusal: lengthError || `请至少输入 ${minLength} 个字符` }
  if (text.length > (maxLength ?? Infinity)) return { refusal: lengthError || `最多只能输入 ${maxLength} 个字符` }
  return { value: text }
}

export function validateInputNumber(text: string, rules: InputRules): InputVerdict<number> {
  const { minValue, maxValue } = normalizeInputNumberBounds(rules.minValue, rules.maxValue)
  const value = parseInputNumber(text)
  if (value === undefined) return { refusal: '请输入有效数字' }
  if (minValue !== undefined && value < minValue) return { refusal: `数值不能小于 ${minValue}` }
  if (maxValue !== undefined && value > maxValue) return { refusal: `数值不能大于 ${maxValue}` }
  return { value }
}
