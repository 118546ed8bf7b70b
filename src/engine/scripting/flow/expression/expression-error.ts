/**
 * Turns a refused expression into two texts: a technical one on the error, with code and detail,
 * and a sentence for the author, found by code. The code type comes from the keys of this table,
 * so a new code needs its sentence here first.
 */
const AUTHOR_MESSAGES = {
  empty: '请填写条件表达式。',
  syntax: '条件表达式语法不正确，请检查括号、引号和运算符。',
  'too-complex': '条件表达式过于复杂，请拆分为多个条件节点。',
  unsupported: '条件表达式包含不支持的语法。仅支持变量、常量、算术、比较和逻辑运算。',
  'invalid-variable': '条件表达式中的变量名称无效。',
  'missing-variable': '条件表达式引用了尚未定义的变量。',
  'invalid-type': '条件表达式的值类型与运算不匹配，请检查变量类型和返回结果。',
  'non-finite': '条件表达式产生了无效数值，请检查除数和数值范围。',
}

type ChapterFlowExpressionErrorCode = keyof typeof AUTHOR_MESSAGES

export class ChapterFlowExpressionError extends Error {
  override readonly name = 'ChapterFlowExpressionError'

  constructor(
    readonly code: ChapterFlowExpressionErrorCode,
    /** The refused construct, operator, token or name, or the type that was expected. */
    readonly detail = '',
  ) {
    // Without a detail the message ends at the code, with no dangling colon.
    super(`Chapter flow expression ${code}${detail && `: ${detail}`}`)
  }
}

export function refuse(code: ChapterFlowExpressionErrorCode, detail?: string): never {
  throw new ChapterFlowExpressionError(code, detail)
}

export function getChapterFlowExpressionErrorMessage(failure: unknown): string {
  if (failure instanceof ChapterFlowExpressionError) return AUTHOR_MESSAGES[failure.code]
  return '条件表达式无法执行，请检查变量与运算。'
}
