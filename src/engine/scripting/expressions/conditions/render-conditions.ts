import { renderLiteral } from './literals'
import {
  type ConditionLogic,
  customExpression,
  isExtensionCondition,
  opRequiresRight,
  rightSide,
  type StructuredCondition,
} from './read-conditions'

/** The text that stands for a group when it is shown. It is never what gets evaluated. */
export function buildExpression(conditions: readonly StructuredCondition[], logicOp: ConditionLogic): string {
  const texts = conditions.map(renderConditionExpr).filter((text) => text !== '')
  if (texts.length <= 1) return texts[0] ?? ''
  return texts.map((text) => `(${text})`).join(logicOp === 'or' ? ' || ' : ' && ')
}

/** Empty for a condition that lacks a side. */
function renderConditionExpr(condition: StructuredCondition): string {
  const { op, rightKind } = condition
  if (op === 'custom') return customExpression(condition)
  const left = renderLeft(condition)
  const right = rightKind === 'variable' ? rightSide(condition) : renderLiteral(rightSide(condition))
  if (left === '' || (opRequiresRight(op) && right === '')) return ''

  const rightText = rightKind === 'variable' ? `String(${right})` : right
  switch (op) {
    case 'isEmpty':
      return `(${left} == null || ${left} === '')`
    case 'isNotEmpty':
      return `(${left} != null && ${left} !== '')`
    case 'exists':
      return `(${left} != null)`
    case 'notExists':
      return `(${left} == null)`
    case 'contains':
      return `String(${left}).includes(${rightText})`
    case 'notContains':
      return `!String(${left}).includes(${rightText})`
    case 'startsWith':
    case 'endsWith':
      return `String(${left}).${op}(${rightText})`
    default:
      return `${left} ${op} ${right}`
  }
}

function renderLeft(condition: StructuredCondition): string {
  if (!isExtensionCondition(condition)) return condition.left.trim()
  const target = condition.extensionMethod?.trim()
  if (!target) return ''
  return `extensionResult(${JSON.stringify(target)}, ${JSON.stringify(condition.extensionParams ?? {})})`
}
