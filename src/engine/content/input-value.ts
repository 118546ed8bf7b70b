import { clamp } from '@engine/base/numbers'
import { VISUAL_UI_STATE_TYPES, type VisualUIStateType, type VisualUIStateValue } from '@engine/types/visual-ui'
import { readNumeric, readOneOf } from './read'

type InputValueType = VisualUIStateType
export type InputValue = VisualUIStateValue

interface InputLengthBounds {
  minLength: number
  maxLength: number | undefined
}

interface InputNumberBounds {
  minValue: number | undefined
  maxValue: number | undefined
}

/** Enough to keep every authored step, few enough that 0.2 + 0.1 reads 0.3. */
const STEP_DECIMALS = 10

const EMPTY_VALUES = { string: '', number: 0, bool: false } as const

export function isInputValue(value: unknown): value is InputValue {
  return inferredValueType(value) !== undefined
}

export function configuredValueType(value: unknown): InputValueType | undefined {
  return readOneOf(value, VISUAL_UI_STATE_TYPES, undefined)
}

function inferredValueType(value: unknown): InputValueType | undefined {
  if (typeof value === 'string') return 'string'
  if (typeof value === 'number') return 'number'
  return typeof value === 'boolean' ? 'bool' : undefined
}

/** The configured type, else that of the variable's current value, else text. */
export function resolveInputValueType(configured: unknown, currentValue: unknown): InputValueType {
  return configuredValueType(configured) ?? inferredValueType(currentValue) ?? 'string'
}

export function emptyInputValue(type: InputValueType): InputValue {
  return EMPTY_VALUES[type]
}

/** The field of a number and a choice of two answers need no name of their own beside the question. */
export function defaultInputLabel(type: InputValueType): string {
  return type === 'string' ? '玩家姓名' : ''
}

/** A maximum of 0 means no limit. */
export function normalizeInputLengthBounds(min: unknown, max: unknown): InputLengthBounds {
  const maxLength = readLength(max) || undefined
  return { minLength: Math.min(readLength(min), maxLength ?? Infinity), maxLength }
}

export function normalizeInputNumberBounds(min: unknown, max: unknown): InputNumberBounds {
  const minValue = readNumeric(min)
  const maxValue = readNumeric(max)
  const reversed = minValue !== undefined && maxValue !== undefined && minValue > maxValue
  return reversed ? { minValue: maxValue, maxValue: minValue } : { minValue, maxValue }
}

export function normalizeInputStep(step: unknown): number {
  const number = readNumeric(step)
  return number !== undefined && number > 0 ? number : 1
}

/** The finite number that the player typed. Never -0, which no save can hold. */
export function parseInputNumber(text: string): number | undefined {
  const number = readNumeric(text)
  return number === 0 ? 0 : number
}

export function steppedInputNumber(text: string, change: number, bounds: InputNumberBounds): number {
  const sum = (parseInputNumber(text) ?? 0) + change
  const next = parseInputNumber(sum.toFixed(STEP_DECIMALS)) ?? 0
  return clamp(next, bounds.minValue ?? -Infinity, bounds.maxValue ?? Infinity)
}

/** The history keeps every answer as text; a replay needs it in the variable's type again. */
export function parseRecordedInputValue(text: string, type: InputValueType): InputValue {
  switch (type) {
    case 'string':
      return text
    case 'number':
      return parseInputNumber(text) ?? 0
    case 'bool':
      return text === 'true'
  }
}

function readLength(value: unknown): number {
  return Math.max(0, Math.floor(readNumeric(value) ?? 0))
}
