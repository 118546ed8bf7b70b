import { isRecord } from '@engine/base/records'
import { readJsonText } from '@engine/content/optional-fields'
import { readList, readOneOf, readText } from '@engine/content/read'
import type { BlockProps } from '@engine/types/chapter'
import { type ExtensionParams, normalizeActionParams } from '../extension-params'

const COMPARATORS = [
  '==',
  '!=',
  '>',
  '>=',
  '<',
  '<=',
  'contains',
  'notContains',
  'startsWith',
  'endsWith',
  'isEmpty',
  'isNotEmpty',
  'exists',
  'notExists',
  'custom',
] as const
type Comparator = (typeof COMPARATORS)[number]

type ConditionReturnType = 'boolean' | 'number' | 'string'

export interface StructuredCondition {
  /** Absent when the left side is the variable named by `left`. */
  sourceKind?: 'extension-method'
  /** The extension's id and the method's name, joined by "/". */
  extensionMethod?: string
  extensionParams?: ExtensionParams
  extensionReturnType?: ConditionReturnType
  left: string
  op: Comparator
  rightKind: 'literal' | 'variable'
  /** For the comparator "custom" this is the whole expression. */
  rightLiteral?: string
  rightRef?: string
}

export type ConditionLogic = 'and' | 'or'

export interface ConditionGroup {
  conditions: StructuredCondition[]
  logicOp: ConditionLogic
}

const WITHOUT_RIGHT_SIDE: ReadonlySet<Comparator> = new Set(['isEmpty', 'isNotEmpty', 'exists', 'notExists', 'custom'])

export function opRequiresRight(op: Comparator): boolean {
  return !WITHOUT_RIGHT_SIDE.has(op)
}

export function makeEmptyCondition(): StructuredCondition {
  return { left: '', op: '==', rightKind: 'literal', rightLiteral: '' }
}

function normalizeCondition(raw: unknown): StructuredCondition {
  if (!isRecord(raw)) return makeEmptyCondition()
  const rightRef = readText(raw.rightRef)
  const rightKind = readOneOf(raw.rightKind, ['variable', 'literal'], rightRef ? 'variable' : 'literal')
  return {
    ...(raw.sourceKind === 'extension-method' && readExtensionSource(raw)),
    left: readText(raw.left),
    op: readOneOf(raw.op, COMPARATORS, '=='),
    rightKind,
    ...(rightKind === 'variable' ? { rightRef } : { rightLiteral: readText(raw.rightLiteral, readText(raw.right)) }),
  }
}

function readExtensionSource(raw: Record<string, unknown>): Partial<StructuredCondition> {
  const extensionReturnType = readOneOf(raw.extensionReturnType, ['boolean', 'number', 'string'], undefined)
  return {
    sourceKind: 'extension-method',
    extensionMethod: readText(raw.extensionMethod),
    extensionParams: normalizeActionParams(raw.extensionParams),
    ...(extensionReturnType && { extensionReturnType }),
  }
}

/** The group of an if block or a condition marker. It holds one empty condition rather than none. */
export function readConditions({ conditions, logicOp }: Readonly<BlockProps> = {}): ConditionGroup {
  const list = readList(readJsonText(conditions))
  return {
    conditions: list.length > 0 ? list.map(normalizeCondition) : [makeEmptyCondition()],
    logicOp: logicOp === 'or' ? 'or' : 'and',
  }
}

export function parseStructuredVisibleIf(text: string): ConditionGroup | undefined {
  const value = readJsonText(text)
  if (Array.isArray(value)) return readConditions({ conditions: value })
  return isRecord(value) && Array.isArray(value.conditions) ? readConditions(value) : undefined
}

export function isExtensionCondition(condition: StructuredCondition): boolean {
  return condition.sourceKind === 'extension-method'
}

export function customExpression(condition: StructuredCondition): string {
  return condition.rightLiteral?.trim() ?? ''
}

/** The variable's name or the literal's text, trimmed. */
export function rightSide(condition: StructuredCondition): string {
  return (condition.rightKind === 'variable' ? condition.rightRef : condition.rightLiteral)?.trim() ?? ''
}

/** An author may leave a row half filled in; such a condition does not count. */
export function isConditionEvaluable(condition: StructuredCondition): boolean {
  if (condition.op === 'custom') return customExpression(condition) !== ''
  const left = isExtensionCondition(condition) ? condition.extensionMethod : condition.left
  if (!left?.trim()) return false
  return !opRequiresRight(condition.op) || rightSide(condition) !== ''
}
