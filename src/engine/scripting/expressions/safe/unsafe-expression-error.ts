/**
 * Describes why an expression was refused, as code and detail pairs that the error joins into one
 * message, such as `global(foo), call(a())`.
 */
export interface ExpressionIssue {
  code: 'too-complex' | 'syntax' | 'global' | 'function' | 'member' | 'call'
  detail: string
}

export function formatIssue({ code, detail }: ExpressionIssue): string {
  return `${code}(${detail})`
}

export class UnsafeExpressionError extends Error {
  override readonly name = 'UnsafeExpressionError'

  constructor(readonly issues: readonly ExpressionIssue[]) {
    super(`Unsafe condition expression: ${issues.map(formatIssue).join(', ')}`)
  }
}
