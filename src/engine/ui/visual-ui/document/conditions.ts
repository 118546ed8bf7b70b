/*
 * Parses groups of conditions on interface or game values and evaluates them through a reader that
 * the caller supplies. Parsing is lenient: it fills in defaults, drops what cannot be used and
 * records warnings. The structural check is strict, repairs nothing and serves groups that never
 * went through the parser. Evaluation accepts groups from either path, so it cannot count on the
 * parser's clean-up.
 */
import { isRecord } from '@engine/base/records'
import { configuredValueType } from '@engine/content/input-value'
import { isOneOf, readLooseNumber, readOneOf, readTrimmed } from '@engine/content/read'
import {
  VISUAL_UI_CONDITION_OPERATORS,
  type VisualUICondition,
  type VisualUIConditionGroup,
  type VisualUIValueReference,
} from '@engine/types/visual-ui'
import { skipped } from './fields'
import { normalizeVisualUIStateValue } from './state'

const SOURCES = ['ui', 'game'] as const

/**
 * Returning undefined means that there is no such value; `null` counts as a value.
 */
export type VisualUIValueReader = (source: VisualUIValueReference['source'], target: string) => unknown

/**
 * Just a bad shape or source drops the condition. An unknown type becomes `string` and an unknown
 * operator `eq`, both without a warning. A blank target is kept, and later evaluates to false.
 */
function parseCondition(value: unknown, label: string, warnings: string[]): VisualUICondition | undefined {
  if (!isRecord(value)) return skipped(warnings, `${label} 不是对象，已跳过`)
  if (!isOneOf(value.source, SOURCES)) return skipped(warnings, `${label}.source 非法，已跳过`)

  const condition: VisualUICondition = {
    source: value.source,
    target: readTrimmed(value.target),
    valueType: configuredValueType(value.valueType) ?? 'string',
    operator: readOneOf(value.operator, VISUAL_UI_CONDITION_OPERATORS, 'eq'),
  }
  if (testsTargetAlone(condition)) return condition

  const { compareTo } = value
  // A valid reference takes precedence, and the literal `value` is then left out of the result.
  // The literal is used when the reference is absent or faulty.
  if (isValueReference(compareTo)) {
    return { ...condition, compareTo: { source: compareTo.source, target: compareTo.target.trim() } }
  }
  if (compareTo !== undefined) warnings.push(`${label}.compareTo 非法，已回退为固定值`)
  return { ...condition, value: normalizeVisualUIStateValue(value.value, condition.valueType) }
}

export function parseConditionGroup(
  value: unknown,
  label: string,
  warnings: string[],
): VisualUIConditionGroup | undefined {
  if (value === undefined) return undefined
  if (!isRecord(value) || !Array.isArray(value.conditions)) return skipped(warnings, `${label} 结构非法，已忽略`)
  // Skipped entries vanish from the list, but the labels in warnings keep the index that the
  // author's list had.
  const conditions = value.conditions.flatMap(
    (entry, index) => parseCondition(entry, `${label}.conditions[${index}]`, warnings) ?? [],
  )
  // With no condition left there is no group at all; an empty `all` group would always hold. Any
  // logic other than `any` is read as `all`.
  return conditions.length > 0 ? { logic: value.logic === 'any' ? 'any' : 'all', conditions } : undefined
}

/** For groups inside an element's props, which the parser does not look into. */
export function isVisualUIConditionGroup(value: unknown): value is VisualUIConditionGroup {
  // A single faulty condition fails the whole group. Missing logic, type or operator is a fault
  // here, although the parser would supply each of them.
  return (
    isRecord(value) &&
    (value.logic === 'all' || value.logic === 'any') &&
    Array.isArray(value.conditions) &&
    value.conditions.length > 0 &&
    value.conditions.every(isCondition)
  )
}

/** A side that reads as nothing makes the condition false, whatever the operator. */
function evaluateVisualUICondition(condition: VisualUICondition, read: VisualUIValueReader): boolean {
  // An empty target counts as missing, without asking the reader.
  const readSide = ({ source, target }: VisualUIValueReference) => (target ? read(source, target) : undefined)
  const left = readSide(condition)
  if (left === undefined) return false
  // A condition inside props has not been parsed, and may keep the other side of an earlier operator.
  const compareTo = testsTargetAlone(condition) ? undefined : condition.compareTo
  const right = compareTo ? readSide(compareTo) : condition.value
  // Without this, `neq` against a missing value could come out true.
  if (compareTo && right === undefined) return false

  // Equality converts both sides to the condition's type first: `10` and `10.0` are equal as
  // numbers but not as strings. The other operators ignore that type.
  const typed = (value: unknown) => normalizeVisualUIStateValue(value, condition.valueType)
  switch (condition.operator) {
    case 'truthy':
      // Tests the value as read, without conversion, so the non-empty string 'false' is truthy.
      return Boolean(left)
    case 'falsy':
      return !left
    case 'eq':
      return Object.is(typed(left), typed(right))
    case 'neq':
      return !Object.is(typed(left), typed(right))
    case 'gt':
      return magnitude(left) > magnitude(right)
    case 'gte':
      return magnitude(left) >= magnitude(right)
    case 'lt':
      return magnitude(left) < magnitude(right)
    case 'lte':
      return magnitude(left) <= magnitude(right)
  }
}

export function evaluateVisualUIConditionGroup(group: VisualUIConditionGroup, read: VisualUIValueReader): boolean {
  const holds = (condition: VisualUICondition) => evaluateVisualUICondition(condition, read)
  // An empty list would make `every` true and `some` false. Neither the parser nor the structural
  // check lets one through.
  return group.logic === 'any' ? group.conditions.some(holds) : group.conditions.every(holds)
}

function testsTargetAlone({ operator }: VisualUICondition): boolean {
  return operator === 'truthy' || operator === 'falsy'
}

/**
 * Text that is no number becomes NaN, which makes all four order comparisons false: `abc` is
 * neither above 9 nor at most 9.
 */
function magnitude(value: unknown): number {
  return typeof value === 'number' ? value : readLooseNumber(value, Number.NaN)
}

/**
 * Accepts a blank or padded target, so the parser still has to trim it.
 */
function isValueReference(value: unknown): value is VisualUIValueReference {
  return isRecord(value) && isOneOf(value.source, SOURCES) && typeof value.target === 'string'
}

/**
 * Does not look at the literal `value`, because evaluation converts it or reads it as a number
 * when needed.
 */
function isCondition(value: unknown): boolean {
  return (
    isRecord(value) &&
    isValueReference(value) &&
    configuredValueType(value.valueType) !== undefined &&
    isOneOf(value.operator, VISUAL_UI_CONDITION_OPERATORS) &&
    (value.compareTo === undefined || isValueReference(value.compareTo))
  )
}
