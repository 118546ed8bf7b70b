import type { AnyNode } from '../parser'
import type { ExpressionIssue } from './unsafe-expression-error'

export type VariableReader = (name: string) => unknown

export interface ExpressionParameter {
  /** The identifier in the text. */
  name: string
  variableName: string
  /** The safe global that stands in while the variable is absent. */
  fallbackGlobalName?: string
}

interface EvaluationContext {
  read: VariableReader
  parameterValues: readonly unknown[]
}

/** One compiled node, bound to its children and its checked names. */
export type Step<Value = unknown> = (context: EvaluationContext) => Value

/** Passed upward by an optional access that stopped; the end of the chain turns it into the absent value. */
export const SHORT_CIRCUIT = Symbol('optional-chain-short-circuit')

/** What the rule for one kind of node may ask of the compile it takes part in. */
export interface StepCompiler {
  readonly readHelper: string | undefined
  parameterNamed(name: string): ExpressionParameter | undefined
  compile(node: AnyNode): Step
  /** Records the issue and lets the compile go on, so that one error lists every problem. */
  refuse(code: ExpressionIssue['code'], detail: string): Step<never>
}
