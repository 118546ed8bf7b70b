import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import { EXTENSION_BLOCK_HOST_KEY } from '@engine/types/extension'
import type { ConditionRunMode } from '@engine/types/operation'
import type { VariableSystemApi } from '@engine/types/variables'
import { resolveRuntimeExtensionParams } from '../extension-params'
import { expressionLanguage } from '../language'
import { BINARY_OPERATORS, toText } from '../safe/operators'
import type { CompiledVariableExpression } from '../variables/variable-expression'
import { type LiteralParser, parseConditionLiteral } from './literals'
import { customExpression, isExtensionCondition, rightSide, type StructuredCondition } from './read-conditions'

const log = createLogger()

type VariableSource = Pick<VariableSystemApi, 'getValue'>

export function isExpressionTrue(expression: CompiledVariableExpression, variables: VariableSource): boolean {
  return Boolean(expression.evaluate((name) => variables.getValue(name)))
}

/** A failure of the compiled custom expression is the caller's to handle: it ends the whole group. */
export async function evaluateStructuredCondition(
  condition: StructuredCondition,
  variables: VariableSource,
  engine: QEVEngine,
  mode: ConditionRunMode,
  compiledCustom?: CompiledVariableExpression,
): Promise<boolean> {
  if (compiledCustom) return isExpressionTrue(compiledCustom, variables)
  if (condition.op === 'custom' || !isExtensionCondition(condition)) {
    return evaluateSynchronousStructuredCondition(condition, variables, 'convertIf')
  }
  const result = await callExtensionMethod(condition, engine, mode)
  // No answer is not the answer "absent": it must not make "notExists" or "!=" true.
  return result !== undefined && evaluateStructuredConditionWithLeftValue(condition, result, variables)
}

export function evaluateSynchronousStructuredCondition(
  condition: StructuredCondition,
  variables: VariableSource,
  tag: string,
  parseLiteral?: LiteralParser,
): boolean {
  if (condition.op === 'custom') return evaluateCustomCondition(condition, variables, tag)
  const left = variables.getValue(condition.left.trim())
  return evaluateStructuredConditionWithLeftValue(condition, left, variables, parseLiteral)
}

/** Compiles on every call, so whatever runs repeatedly compiles its custom conditions itself. */
function evaluateCustomCondition(condition: StructuredCondition, variables: VariableSource, tag: string): boolean {
  const expression = customExpression(condition)
  try {
    return isExpressionTrue(expressionLanguage.get().compileVariableExpression(expression), variables)
  } catch (error) {
    log.warn(`[${tag}] 自定义条件求值失败，已按 false 处理: "${expression}"`, error)
    return false
  }
}

function evaluateStructuredConditionWithLeftValue(
  condition: StructuredCondition,
  left: unknown,
  variables: VariableSource,
  parseLiteral: LiteralParser = parseConditionLiteral,
): boolean {
  const right = () =>
    condition.rightKind === 'variable' ? variables.getValue(rightSide(condition)) : parseLiteral(rightSide(condition))

  switch (condition.op) {
    case 'isEmpty':
      return left == null || left === ''
    case 'isNotEmpty':
      return left != null && left !== ''
    case 'exists':
      return left != null
    case 'notExists':
      return left == null
    case 'contains':
      return toText(left).includes(toText(right()))
    case 'notContains':
      return !toText(left).includes(toText(right()))
    case 'startsWith':
      return toText(left).startsWith(toText(right()))
    case 'endsWith':
      return toText(left).endsWith(toText(right()))
    case 'custom':
      return false
    default:
      return Boolean(BINARY_OPERATORS[condition.op](left, right()))
  }
}

async function callExtensionMethod(
  { extensionMethod = '', extensionParams }: StructuredCondition,
  engine: QEVEngine,
  mode: ConditionRunMode,
): Promise<unknown> {
  const host = engine.getExtension(EXTENSION_BLOCK_HOST_KEY)
  if (!host) {
    log.warn('[convertIf] ExtensionBlockHost 未注册，扩展条件按 false 处理')
    return undefined
  }
  try {
    return await host.invoke(extensionMethod, resolveRuntimeExtensionParams(engine, extensionParams), mode)
  } catch (error) {
    log.warn(`[convertIf] 扩展条件调用失败，已按 false 处理: ${extensionMethod}`, error)
    return undefined
  }
}
