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

/**
 * The marker's "mode" says which it is. Without one, an arm that has a condition of its own is an else-if, unless
 * another prop says "else": its condition is an old one, left in the marker.
 */
export function readConditionElseKind({ props = {} }: ChapterBlock): 'else' | 'elseIf' {
  const hasCondition =
    readTrimmed(props.expression) !== '' || readConditions(props).conditions.some(isConditionEvaluable)
  const isElseIf = hasCondition && !Object.values(props).includes('else')
  return readOneOf(props.mode, ['else', 'elseIf'], isElseIf ? 'elseIf' : 'else')
}
