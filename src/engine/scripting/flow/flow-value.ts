import { isFiniteNumber } from '@engine/base/numbers'

/** All that a graph compares, assigns or computes with. */
export type FlowValue = null | string | number | boolean

export function isFlowValue(value: unknown): value is FlowValue {
  return value === null || typeof value === 'string' || typeof value === 'boolean' || isFiniteNumber(value)
}
