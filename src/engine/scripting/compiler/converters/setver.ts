import { readJsonText } from '@engine/content/optional-fields'
import { readOneOf } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'
import { parseConditionLiteral } from '../../expressions/conditions/literals'
import { OPSetver, type OperandKind } from '../../operations/state/setver'
import { propAsText } from '../block'
import type { BlockType } from '../block-type'
import { SIDE_EFFECT_PART } from '../performance/part'
import { ASSIGN_OPS, BIN_OPS } from '../props'

export function convertSetver({ props = {} }: Pick<ChapterBlock, 'props'>): OPSetver | undefined {
  const key = propAsText(props.key).trim()
  if (!key) return undefined

  const [aKind, a] = readOperand(props.aKind ?? 'lit', props.aLit, props.aVar)
  const assignment = { key, op: readOneOf(props.op, ASSIGN_OPS, '='), aKind, a }
  if ((props.bKind ?? 'none') === 'none') return new OPSetver({ ...assignment, bKind: 'none' })

  const [bKind, b] = readOperand(props.bKind, props.bLit, props.bVar)
  return new OPSetver({ ...assignment, binOp: readOneOf(props.binOp, BIN_OPS, '+'), bKind, b })
}

function readOperand(kind: unknown, literal: unknown, variable: unknown): [OperandKind, unknown] {
  return kind === 'lit' ? ['lit', parseLiteralValue(propAsText(literal))] : ['var', propAsText(variable)]
}

/** Read like a condition's literal, so that what is set compares equal to it; lists and records are written as JSON. */
function parseLiteralValue(text: string): unknown {
  if (/^\s*[[{]/.test(text)) return readJsonText(text) ?? text
  const value = parseConditionLiteral(text)
  // Plain text keeps its blanks, which matter when it is joined to another.
  return value === undefined || value === text.trim() ? text : value
}

export const setver: BlockType = { convert: convertSetver, needsOneOf: ['key'], performance: SIDE_EFFECT_PART }
