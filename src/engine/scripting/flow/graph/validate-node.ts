/*
 * Finds the faults that a single node shows by its own fields and the chapters it names.
 * findNodeFaults picks the checks by kind and yields bare issue codes; the graph validator
 * attaches the node id and severity. The checks call trim and read lengths directly, so nodes must
 * have been through readFlowNodes first.
 */
import type {
  ChapterFlowCondition,
  ChapterFlowNode,
  ChapterFlowNodeOf,
  ChapterFlowOption,
} from '@engine/types/schedule'
import { isFlowValue } from '../flow-value'
import type { IssueCode } from './issues'

/** A chapter, or in a fragment flow a fragment, that a graph may name. */
export interface FlowChapter {
  id: string
  disabled?: boolean
}

type Chapters = ReadonlyMap<string, FlowChapter>

const NUMBER_OPERATORS = ['gt', 'gte', 'lt', 'lte']
const OPERATORS = ['eq', 'neq', 'contains', 'truthy', 'falsy', ...NUMBER_OPERATORS]

/** What is wrong with a node by itself, whatever it is connected to. */
export function* findNodeFaults(node: ChapterFlowNode, chapters: Chapters): Generator<IssueCode> {
  switch (node.kind) {
    case 'start':
    case 'end':
      return
    case 'chapter':
      return yield* findChapterFaults(node.chapterId, chapters)
    case 'extension':
      return yield* findExtensionFaults(node, chapters)
    case 'condition':
      if (node.logic !== 'and' && node.logic !== 'or') yield 'invalid-condition-logic'
      if (node.conditions.length === 0) yield 'empty-condition'
      // Conditions are checked one by one, so the same code can appear several times for one node.
      for (const condition of node.conditions) yield* findConditionFaults(condition)
      return
    case 'choice':
      return yield* findOptionFaults(node.options)
    case 'code':
      if (!node.expression.trim()) yield 'empty-code'
      return
    case 'set':
      if (!node.variable.trim() || !isFlowValue(node.value)) yield 'invalid-assignment'
      return
    default:
      // Reached because reading keeps a kind it does not know.
      yield 'unsupported-node'
  }
}

function* findChapterFaults(chapterId: string, chapters: Chapters): Generator<IssueCode> {
  const chapter = chapters.get(chapterId)
  // The map must hold disabled chapters as well, or they would be reported as missing.
  if (!chapter) yield 'missing-chapter'
  else if (chapter.disabled) yield 'disabled-chapter'
}

function* findExtensionFaults(node: ChapterFlowNodeOf<'extension'>, chapters: Chapters): Generator<IssueCode> {
  if (!node.strategyTarget.trim()) yield 'missing-extension-strategy'
  // An absent scheduler id is allowed, as EngineFlowHost then derives one from the node; only a
  // blank one is a fault.
  if (node.schedulerId?.trim() === '') yield 'invalid-extension-scheduler-id'
  if (node.chapterIds.length === 0) yield 'empty-extension-chapters'
  const seen = new Set<string>()
  for (const chapterId of node.chapterIds) {
    if (seen.has(chapterId)) yield 'duplicate-extension-chapter'
    seen.add(chapterId)
    // Repeated chapters are checked again: a missing chapter listed twice yields missing-chapter,
    // duplicate-extension-chapter, missing-chapter.
    yield* findChapterFaults(chapterId, chapters)
  }
}

function* findConditionFaults({ variable, operator, value }: ChapterFlowCondition): Generator<IssueCode> {
  // The chain yields at most one fault per condition, and the type tests assume a known operator.
  // For example, 'gt' with the text '5' gives invalid-number-condition, and 'contains' with the
  // number 5 gives invalid-text-condition.
  if (!variable.trim() || !OPERATORS.includes(operator) || !isFlowValue(value)) yield 'invalid-condition'
  else if (NUMBER_OPERATORS.includes(operator) && typeof value !== 'number') yield 'invalid-number-condition'
  else if (operator === 'contains' && typeof value !== 'string') yield 'invalid-text-condition'
}

function* findOptionFaults(options: readonly ChapterFlowOption[]): Generator<IssueCode> {
  if (options.length === 0) yield 'empty-choice'
  const seen = new Set<string>()
  for (const { id, text } of options) {
    // Option ids double as the node's port ids, so with a repeated one an edge could not tell the
    // two exits apart.
    if (!id.trim() || seen.has(id)) yield 'invalid-option-id'
    seen.add(id)
    if (!text.trim()) yield 'empty-option-text'
  }
}
