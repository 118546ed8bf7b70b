import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'
import { type AssignOp, applyBinOp, applyCompoundOp, type BinaryOp } from './arithmetic'
import { shouldSkipVariableWriteDuringRestore } from './restore-write-guard'

const DECIMAL = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i

export type OperandKind = 'lit' | 'var'

/** `key op a binOp b`, each operand a literal value or the name of a variable. */
export interface SetverData {
  key: string
  op: AssignOp
  aKind: OperandKind
  a: unknown
  bKind: OperandKind | 'none'
  b?: unknown
  binOp?: BinaryOp
}

/** Writes a variable. */
export class OPSetver extends ReplayableNode<SetverData> {
  constructor(data: SetverData) {
    super(OPType.OP_SetValue, data)
  }

  run(engine: QEVEngine): void {
    const { key, op, aKind, a, bKind, b, binOp = '+' } = this.data
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const current = variables.getValue(key)
    const readLiteral = (operand: unknown) => (typeof current === 'number' ? asNumberIfDecimal(operand) : operand)
    const read = (kind: OperandKind, operand: unknown) =>
      kind === 'lit' ? readLiteral(operand) : variables.getValue(String(operand))
    const left = read(aKind, a)
    const result = bKind === 'none' ? left : applyBinOp(binOp, left, read(bKind, b))
    variables.setValue(key, op === '=' ? result : applyCompoundOp(op, current, result))
  }

  runImmediately(engine: QEVEngine): void {
    if (!shouldSkipVariableWriteDuringRestore(engine, this.data.key)) this.run(engine)
  }
}

/** The compiler reads only plain numbers as such, since "+86" or "1e3" may well be meant as text elsewhere. */
function asNumberIfDecimal(literal: unknown): unknown {
  const number = typeof literal === 'string' && DECIMAL.test(literal) ? Number(literal) : Number.NaN
  return Number.isFinite(number) ? number || 0 : literal
}
