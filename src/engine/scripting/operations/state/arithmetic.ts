import { createLogger } from '@engine/base/log'
import { readLooseNumber } from '@engine/content/read'

const log = createLogger('[OPSetver]')

export type AssignOp = '=' | '+=' | '-=' | '*=' | '/='
export type BinaryOp = '+' | '-' | '*' | '/'

const CALCULATIONS: Record<BinaryOp, (left: number, right: number) => number> = {
  '+': (left, right) => left + right,
  '-': (left, right) => left - right,
  '*': (left, right) => left * right,
  '/': (left, right) => left / right,
}

const COMPOUND_OPS = { '+=': '+', '-=': '-', '*=': '*', '/=': '/' } as const

/**
 * "+" joins when either side is text; all else is arithmetic in which what is no number counts as 0. The result is
 * never infinite, NaN or -0: no save could hold it.
 */
export function applyBinOp(op: BinaryOp, left: unknown, right: unknown): string | number {
  if (op === '+' && (typeof left === 'string' || typeof right === 'string')) return `${left ?? ''}${right ?? ''}`
  const result = CALCULATIONS[op](readLooseNumber(left, 0), readLooseNumber(right, 0))
  if (Number.isFinite(result)) return result || 0
  log.warn(`运算结果不是有限数值，按 0 处理: ${left} ${op} ${right}`)
  return 0
}

export function applyCompoundOp(op: Exclude<AssignOp, '='>, current: unknown, operand: unknown): string | number {
  return applyBinOp(COMPOUND_OPS[op], current, operand)
}
