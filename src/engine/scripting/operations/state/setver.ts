import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { OperandKind, SetverData } from '@engine/types/operation-data'
import { ReplayableNode } from '../replayable-node'
import { applyBinOp, applyCompoundOp } from './arithmetic'
import { shouldSkipVariableWriteDuringRestore } from './restore-write-guard'

/** Writes a variable. */
export class OPSetver extends ReplayableNode<SetverData> {
  constructor(data: SetverData) {
    super(OPType.OP_SetValue, data)
  }

  run(engine: QEVEngine): void {
    const { key, op, aKind, a, bKind, b, binOp = '+' } = this.data
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const read = (kind: OperandKind, operand: unknown) =>
      kind === 'lit' ? operand : variables.getValue(String(operand))
    const left = read(aKind, a)
    const result = bKind === 'none' ? left : applyBinOp(binOp, left, read(bKind, b))
    variables.setValue(key, op === '=' ? result : applyCompoundOp(op, variables.getValue(key), result))
  }

  runImmediately(engine: QEVEngine): void {
    if (!shouldSkipVariableWriteDuringRestore(engine, this.data.key)) this.run(engine)
  }
}
