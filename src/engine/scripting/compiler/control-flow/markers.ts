import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'
import { isConditionEvaluable, readConditions } from '../../expressions/conditions/read-conditions'

export type ControlFlowKind = 'choice' | 'condition'

interface ControlFlowMarker {
  kind: ControlFlowKind
  role: 'start' | 'arm' | 'end'
}

export const CONTROL_FLOW_MARKERS: ReadonlyMap<string, ControlFlowMarker> = new Map([
  ['choiceStart', { kind: 'choice', role: 'start' }],
  ['choiceOption', { kind: 'choice', role: 'arm' }],
  ['choiceEnd', { kind: 'choice', role: 'end' }],
  ['conditionStart', { kind: 'condition', role: 'start' }],
  ['conditionElse', { kind: 'condition', role: 'arm' }],
  ['conditionEnd', { kind: 'condition', role: 'end' }],
])

export function mightContainControlFlowMarkers(blocks: readonly ChapterBlock[]): boolean {
  return blocks.some((block) => CONTROL_FLOW_MARKERS.has(block.type))
}

/** Some prop of a plain else says "else", and an old condition may be left in it. */
export function readConditionElseKind({ props = {} }: ChapterBlock): 'else' | 'elseIf' {
  if (Object.values(props).includes('else')) return 'else'
  const hasCondition =
    readTrimmed(props.expression) !== '' || readConditions(props).conditions.some(isConditionEvaluable)
  return hasCondition || props.mode === 'elseIf' ? 'elseIf' : 'else'
}
