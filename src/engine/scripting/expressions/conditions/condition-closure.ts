/*
 * Compiles the condition of an if block into a closure, together with the facts that tell whether
 * an earlier result may be reused. The props hold either a group of rows or a free expression, and
 * the closure, the variable keys and the live flag all choose between them by the same test:
 * whether any complete row is left. Expressions are compiled once, up front, and the closures then
 * read variables from the engine on each run. The group's closure is asynchronous and the
 * expression's is not, so callers have to await the result to handle both.
 */
import { createLogger } from '@engine/base/log'
import { readText } from '@engine/content/read'
import type { BlockProps } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ConditionClosure } from '@engine/types/operation'
import { expressionLanguage } from '../language'
import type { CompiledVariableExpression } from '../variables/variable-expression'
import { evaluateStructuredCondition } from './evaluate-condition'
import {
  type ConditionGroup,
  customExpression,
  isConditionEvaluable,
  isExtensionCondition,
  readConditions,
  rightSide,
  type StructuredCondition,
} from './read-conditions'

const log = createLogger('[convertIf]')

interface CompiledCondition {
  condition: ConditionClosure
  conditionVariableKeys: string[]
  /**
   * True when the result may not be taken from a recording, even if the listed variables are
   * unchanged.
   */
  conditionRequiresLiveEvaluation: boolean
}

/** All that a condition node needs from the props of an if block or a condition marker. */
export function compileCondition(props: BlockProps = {}): CompiledCondition {
  const expression = readText(props.expression)
  return {
    condition: compileConditionClosure(expression, props),
    conditionVariableKeys: collectConditionVariableKeys(expression, props),
    conditionRequiresLiveEvaluation: conditionRequiresLiveEvaluation(props),
  }
}

/** A group with a complete condition wins over the expression. The closure never throws: what fails is false. */
function compileConditionClosure(expression: string, props?: BlockProps): ConditionClosure {
  return compileStructuredConditionClosure(props) ?? compileExpressionClosure(expression.trim())
}

function compileStructuredConditionClosure(props?: BlockProps): ConditionClosure | undefined {
  const { conditions, logicOp } = readCompleteGroup(props)
  // With no complete row the expression decides instead; an empty "and" group would otherwise come
  // out true.
  if (conditions.length === 0) return undefined

  const { compileVariableExpression } = expressionLanguage.get()
  // Runs parallel to `conditions`, index by index, with undefined for rows that are not custom.
  let customs: (CompiledVariableExpression | undefined)[]
  try {
    customs = conditions.map((condition) =>
      condition.op === 'custom' ? compileVariableExpression(customExpression(condition)) : undefined,
    )
  } catch (error) {
    log.warn('自定义条件编译失败，整组条件将按 false 处理', error)
    // One custom row that does not compile makes the whole group false, even an "or" group with
    // another row that holds.
    return async () => false
  }

  // The result that settles the group early: true for "or", false for "and". For "and" with rows
  // true, false, the first differs from `decisive` and the loop goes on, the second matches and
  // false is returned. If no row matches, the answer is the opposite.
  const decisive = logicOp === 'or'
  return async (engine, mode = 'run') => {
    try {
      const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
      // One after the other: an extension method may write the variables that the next condition reads.
      for (const [index, condition] of conditions.entries()) {
        const result = await evaluateStructuredCondition(condition, variables, engine, mode, customs[index])
        if (result === decisive) return decisive
      }
      return !decisive
    } catch (error) {
      log.warn('structured condition 求值失败，已按 false 处理', error)
      return false
    }
  }
}

/** The variables a condition reads, by which its node tells whether a recorded result still stands. */
function collectConditionVariableKeys(expression: string, props?: BlockProps): string[] {
  const { conditions } = readCompleteGroup(props)
  // Must make the same choice as the closure, or the keys would describe a condition that is not
  // the one evaluated.
  if (conditions.length === 0) return expressionLanguage.get().extractVariableNamesFromExpression(expression)
  const keys = conditions.flatMap((condition) => [
    ...leftVariableKeys(condition),
    condition.rightKind === 'variable' ? rightSide(condition) : '',
  ])
  // Rows without a variable on the right contribute an empty string, dropped here. Rows `x exists`
  // and `gold >= cost + x` give x, gold, cost.
  return [...new Set(keys)].filter((key) => key !== '')
}

/** No variable records what an extension method returns, so its result is never reused. */
function conditionRequiresLiveEvaluation(props?: BlockProps): boolean {
  return readCompleteGroup(props).conditions.some(isExtensionCondition)
}

/**
 * Shared by the closure, the keys and the live flag, so that an incomplete row is ignored by all
 * three.
 */
function readCompleteGroup(props?: BlockProps): ConditionGroup {
  const { conditions, logicOp } = readConditions(props)
  return { conditions: conditions.filter(isConditionEvaluable), logicOp }
}

function leftVariableKeys(condition: StructuredCondition): string[] {
  if (condition.op === 'custom')
    return expressionLanguage.get().extractVariableNamesFromExpression(customExpression(condition))
  if (!isExtensionCondition(condition)) return [condition.left.trim()]
  // An extension row has no variable on its left; what it reads there are the variables passed as
  // parameters.
  return Object.values(condition.extensionParams ?? {}).flatMap((param) =>
    param.kind === 'var' ? [param.ref.trim()] : [],
  )
}

function compileExpressionClosure(expression: string): ConditionClosure {
  // A block with no condition at all is false, and without a warning, as nothing has failed.
  if (expression === '') return () => false

  const { compileVariableExpression } = expressionLanguage.get()
  let compiled: CompiledVariableExpression
  try {
    compiled = compileVariableExpression(expression)
  } catch (error) {
    log.warn(`表达式编译失败,if block 将始终走 false 分支: "${expression}"`, error)
    return () => false
  }

  return (engine) => {
    // Filled anew on each run, so a warning shows the values that this evaluation read before it
    // failed.
    const valuesRead = new Map<string, unknown>()
    try {
      const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
      const read = (name: string) => {
        const value = variables.getValue(name)
        valuesRead.set(name, value)
        return value
      }
      // The expression may yield any value; its truthiness decides.
      return Boolean(compiled.evaluate(read))
    } catch (error) {
      log.warn(`表达式求值失败: "${expression}"(变量值: ${describeValues(valuesRead)})`, error)
      return false
    }
  }
}

function describeValues(values: ReadonlyMap<string, unknown>): string {
  try {
    return JSON.stringify(Object.fromEntries(values))
  } catch {
    // JSON throws on a BigInt or a circular value. This runs inside a catch, where a second error
    // would escape the closure.
    return '[无法序列化]'
  }
}
