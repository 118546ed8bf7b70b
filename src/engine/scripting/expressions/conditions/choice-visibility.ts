/*
 * Turns the `visibleIf` text of a choice option into a predicate that runs against the engine when
 * the options are shown. The text is first read as either a structured group or a free expression,
 * and each kind has its own compile path; custom rows inside a group go through the expression
 * path too. An undefined predicate means that the option has no condition, while a failure at
 * compile time or at run time hides it.
 */
import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { expressionLanguage } from '../language'
import type { CompiledVariableExpression } from '../variables/variable-expression'
import { evaluateSynchronousStructuredCondition, isExpressionTrue } from './evaluate-condition'
import { parseChoiceConditionLiteral } from './literals'
import {
  type ConditionGroup,
  customExpression,
  isConditionEvaluable,
  isExtensionCondition,
  makeEmptyCondition,
  parseStructuredVisibleIf,
  type StructuredCondition,
} from './read-conditions'
import { buildExpression } from './render-conditions'

const log = createLogger('[convertBranch]')

/** Whether a choice option is shown. An option without one always is. */
type ChoicePredicate = (engine: QEVEngine) => boolean

const alwaysHidden: ChoicePredicate = () => false

interface BranchVisibleIf extends ConditionGroup {
  /** The free expression itself, or the group rendered as text. */
  expression: string
  /**
   * False just for blank text, which puts no condition on the option.
   */
  isEnabled: boolean
  isStructured: boolean
}

export function readBranchVisibleIf(text = ''): BranchVisibleIf {
  if (text.trim() === '') {
    // Blank text still yields one empty row, so `conditions` is never an empty list here.
    return { conditions: [makeEmptyCondition()], logicOp: 'and', expression: '', isEnabled: false, isStructured: true }
  }
  const group = parseStructuredVisibleIf(text)
  if (group) {
    const expression = buildExpression(group.conditions, group.logicOp)
    return { ...group, expression, isEnabled: true, isStructured: true }
  }
  // Text that is no structured group becomes a single custom row, so readers of `conditions` find
  // the free expression there as well.
  const custom: StructuredCondition = { left: '', op: 'custom', rightKind: 'literal', rightLiteral: text }
  return { conditions: [custom], logicOp: 'and', expression: text, isEnabled: true, isStructured: false }
}

/** Returns undefined for an option that is always visible. `label` names it in warnings; what fails is hidden. */
export function compileChoiceVisibleIf(visibleIf: string | undefined, label: string): ChoicePredicate | undefined {
  const reading = readBranchVisibleIf(visibleIf)
  if (!reading.isEnabled) return undefined
  // Structured groups are compiled from their rows; their rendered `expression` is not parsed
  // again.
  if (!reading.isStructured) return compileChoiceVisibleIfExpression(reading.expression, label)
  // A choice shows its options at once and cannot wait for an extension's answer.
  if (reading.conditions.some(isExtensionCondition)) {
    // The check comes before incomplete rows are dropped, so even an extension row without a
    // method name hides the option.
    log.warn(`visibleIf 包含异步扩展条件，选项将隐藏: ${label}`)
    return alwaysHidden
  }
  return compileGroup(reading, label)
}

/** Every failure is logged here; "propagate" then throws it on, so that it can end a whole group. */
function compileChoiceVisibleIfExpression(
  text: string,
  label: string,
  failureMode: 'hide' | 'propagate' = 'hide',
): ChoicePredicate | undefined {
  const expression = text.trim()
  if (expression === '') return undefined
  // When failures propagate, this throws and the return after it is not reached.
  const report = (what: string, error: unknown) => {
    log.warn(`${what}: ${label} "${expression}"`, error)
    if (failureMode === 'propagate') throw error
  }

  const { compileVariableExpression, LEGACY_BRANCH_EXPRESSION_OPTIONS } = expressionLanguage.get()
  let compiled: CompiledVariableExpression
  try {
    compiled = compileVariableExpression(expression, LEGACY_BRANCH_EXPRESSION_OPTIONS)
  } catch (error) {
    report('visibleIf 编译失败,选项将默认隐藏', error)
    return alwaysHidden
  }

  return (engine) => {
    try {
      return isExpressionTrue(compiled, variablesOf(engine))
    } catch (error) {
      report('visibleIf 求值失败,选项将隐藏', error)
      return false
    }
  }
}

function compileGroup({ conditions, logicOp }: ConditionGroup, label: string): ChoicePredicate | undefined {
  let predicates: ChoicePredicate[]
  try {
    predicates = conditions.filter(isConditionEvaluable).flatMap((condition) => compileOne(condition, label) ?? [])
  } catch {
    // Nothing is logged here, because the custom row that threw has already reported itself.
    return alwaysHidden
  }
  // Without this an "or" group with no usable rows would hide its option, since `some` is false on
  // an empty list.
  if (predicates.length === 0) return undefined

  return (engine) => {
    const holds = (predicate: ChoicePredicate) => predicate(engine)
    try {
      // Stops at the first row that decides. In an "or" group a true row before a failing one
      // shows the option; with the failing row first, the error hides it.
      return logicOp === 'or' ? predicates.some(holds) : predicates.every(holds)
    } catch (error) {
      log.warn(`structured visibleIf 求值失败,选项将隐藏: ${label}`, error)
      return false
    }
  }
}

function compileOne(condition: StructuredCondition, label: string): ChoicePredicate | undefined {
  // A custom row must throw rather than count as false, so that its failure hides the option
  // whatever the other rows say.
  if (condition.op === 'custom')
    return compileChoiceVisibleIfExpression(customExpression(condition), label, 'propagate')
  return (engine) =>
    evaluateSynchronousStructuredCondition(condition, variablesOf(engine), 'convertBranch', parseChoiceConditionLiteral)
}

function variablesOf(engine: QEVEngine) {
  return engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
}
