import { compileSafeExpression, type ExpressionEvaluator } from '../safe/safe-expression'
import { transformVariableExpression, type VariableExpressionOptions } from './transform'

export const LEGACY_BRANCH_EXPRESSION_OPTIONS: Readonly<VariableExpressionOptions> = { legacyBranchVariables: true }

const MAX_EXTRACTED_VARIABLE_CACHE_SIZE = 50_000

/** Condition nodes ask for the same lists again whenever their chapter is compiled again. */
const extractedVariableCache = new Map<string, readonly string[]>()

export interface CompiledVariableExpression {
  variableNames: string[]
  evaluate: ExpressionEvaluator
}

/** Throws the parser's syntax error, or an `UnsafeExpressionError` for what the evaluator refuses. */
export function compileVariableExpression(
  text: string,
  options?: VariableExpressionOptions,
): CompiledVariableExpression {
  const { expression, parameterBindings, variableNames, readHelper } = transformVariableExpression(text, options)
  const parameters = parameterBindings.map(({ parameter, ...binding }) => ({ name: parameter, ...binding }))
  return { variableNames, evaluate: compileSafeExpression(expression, { readHelper, parameters }) }
}

/** The variables a text reads; none when it does not parse. */
export function extractVariableNamesFromExpression(
  text: string | undefined,
  options?: VariableExpressionOptions,
): string[] {
  if (!text?.trim()) return []
  // The same text names other variables under the legacy rules.
  const key = `${options?.legacyBranchVariables ? 'branch' : 'condition'}:${text}`
  const cached = extractedVariableCache.get(key)
  if (cached) return [...cached]

  const names = listVariableNames(text, options)
  extractedVariableCache.set(key, names)
  if (extractedVariableCache.size > MAX_EXTRACTED_VARIABLE_CACHE_SIZE) {
    const [oldest = key] = extractedVariableCache.keys()
    extractedVariableCache.delete(oldest)
  }
  return [...names]
}

function listVariableNames(text: string, options?: VariableExpressionOptions): string[] {
  try {
    return transformVariableExpression(text, options).variableNames
  } catch {
    return []
  }
}
