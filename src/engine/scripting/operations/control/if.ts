import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type ConditionRunMode, type ControlOutcome, type IfNode, type OPIfData, OPType } from '@engine/types/operation'
import { OPNodeBase } from '../node-base'

const log = createLogger('[OPIf]')

/** A condition. It keeps its first result for the whole play-through, so that every replay takes the same arm. */
export class OPIf extends OPNodeBase<OPIfData> implements IfNode {
  readonly controlKind = 'if'

  constructor(data: OPIfData) {
    super(OPType.OP_If, data)
    if (!data.trueStatment && !data.falseStatment) {
      throw new Error('OPIf: at least one branch (trueStatment/falseStatment) is required')
    }
  }

  run(engine: QEVEngine): Promise<ControlOutcome> {
    return this.evaluate(engine, 'run', this.reusableResult(engine))
  }

  override runImmediately(engine: QEVEngine): Promise<ControlOutcome> {
    return this.evaluate(engine, 'runImmediately', this.reusableResult(engine) ?? this.restoredResult(engine))
  }

  /** The save was made inside the arm, so its result holds whatever the condition would say now. */
  runImmediatelyForArchivedFrame(engine: QEVEngine, savedResult: boolean | undefined): Promise<ControlOutcome> {
    const restored = this.restoredResult(engine)
    return this.evaluate(engine, 'runImmediately', savedResult ?? restored ?? this.rememberedResult(engine))
  }

  override isSkippable(): boolean {
    return false
  }

  /** A condition may call a method of an extension, which may. */
  override callsFragments(): boolean {
    return true
  }

  private async evaluate(engine: QEVEngine, mode: ConditionRunMode, known?: boolean): Promise<ControlOutcome> {
    const { id, trueStatment, falseStatment } = this.data
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    const signal = scripting.getRunSignal()
    const result = known ?? (await this.data.condition(engine, mode))
    // A slow extension method may answer after a load; the records are that save's by then.
    if (!signal.aborted) {
      this.remember(engine, result)
      if (known === undefined && this.mayChange(engine)) scripting.recordDecision(id, result)
    }
    const nodes = result ? trueStatment : falseStatment
    if (!nodes?.length && mode === 'run') log.warn(`No statement found for condition result: ${result}`)
    return nodes && { id, type: 'normal', ifConditionResult: result, nodes, cursorIndex: 0 }
  }

  private remember(engine: QEVEngine, result: boolean): void {
    const { id, conditionRequiresLiveEvaluation } = this.data
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    const isLoading =
      engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getActiveSeekPurpose() === 'archive-restore'
    // The save has the latest answer, and a visit that is replayed may be an earlier one.
    const latest = (isLoading ? history.getHistoryIfStatmentDatas()[id] : undefined) ?? result
    if (conditionRequiresLiveEvaluation) history.recordPassingIfResult(id, latest)
    else history.recordIfStatmentResult(id, latest)
  }

  private reusableResult(engine: QEVEngine): boolean | undefined {
    return this.mayChange(engine) ? undefined : this.rememberedResult(engine)
  }

  /** A load has only the final values of the variables, against which the condition may come out otherwise. */
  private restoredResult(engine: QEVEngine): boolean | undefined {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    if (scripting.getActiveSeekPurpose() !== 'archive-restore' || !this.mayChange(engine)) return undefined
    const recalled = scripting.recallDecision(this.data.id)
    if (typeof recalled === 'boolean') return recalled
    const remembered = this.data.conditionRequiresLiveEvaluation ? undefined : this.rememberedResult(engine)
    if (remembered !== undefined) scripting.recordDecision(this.data.id, remembered)
    return remembered
  }

  private mayChange(engine: QEVEngine): boolean {
    return this.data.conditionRequiresLiveEvaluation === true || this.readsUnsavedVariable(engine)
  }

  private rememberedResult(engine: QEVEngine): boolean | undefined {
    return engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryIfStatmentResult(this.data.id)
  }

  private readsUnsavedVariable(engine: QEVEngine): boolean {
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const isUnsaved = (name: string) => variables.getPersistence(name) === 'session' || variables.isResetOnLaunch(name)
    try {
      return this.data.conditionVariableKeys?.some(isUnsaved) ?? false
    } catch {
      return false
    }
  }
}
