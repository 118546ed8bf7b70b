export { evaluateSafeConstantExpression } from './safe/safe-expression'
export {
  compileVariableExpression,
  extractVariableNamesFromExpression,
  LEGACY_BRANCH_EXPRESSION_OPTIONS,
} from './variables/variable-expression'
