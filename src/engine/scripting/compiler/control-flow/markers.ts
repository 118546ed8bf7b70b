import { readOneOf, readTrimmed } from '@engine/content/read'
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

/** The marker's "mode" says which it is; without one, an arm that has a condition of its own is an else-if. */
export function readConditionElseKind({ props = {} }: ChapterBlock): 'else' | 'elseIf' {
  const hasCondition =
    readTrimmed(props.expression) !== '' || readConditions(props).conditions.some(isConditionEvaluable)
  return readOneOf(props.mode, ['else', 'elseIf'], hasCondition ? 'elseIf' : 'else')
}
