import type { ChapterFlowCondition } from '@engine/types/schedule'
import { flowError } from '../flow-error'

/** `actual` is the variable's current value. No type is converted: what cannot be compared does not hold. */
export function evaluateChapterFlowCondition({ operator, value }: ChapterFlowCondition, actual: unknown): boolean {
  const areNumbers = typeof actual === 'number' && typeof value === 'number'
  switch (operator) {
    case 'eq':
      return actual === value
    case 'neq':
      return actual !== value
    case 'truthy':
      return Boolean(actual)
    case 'falsy':
      return !actual
    case 'contains':
      return typeof actual === 'string' && typeof value === 'string' && actual.includes(value)
    case 'gt':
      return areNumbers && actual > value
    case 'gte':
      return areNumbers && actual >= value
    case 'lt':
      return areNumbers && actual < value
    case 'lte':
      return areNumbers && actual <= value
    default:
      throw flowError('invalid-condition')
  }
}
