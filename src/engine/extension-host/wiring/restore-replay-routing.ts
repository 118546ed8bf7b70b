import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { withVariableWriter } from '../context/extension-context'
import type { SharedSDKContext } from '../context/scope'

/**
 * Extension code that runs again while a save is restored must not overwrite the variables of the current launch.
 * This is the one rule for such writes that all hosts of an engine share.
 */
export class RestoreReplayRouting {
  private depth = 0

  constructor(private readonly engine: QEVEngine) {}

  readonly isRestoreReplay = (): boolean => {
    const purpose = this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getActiveSeekPurpose()
    return purpose === 'archive-restore' || purpose === 'snapshot-restore'
  }

  readonly writeVariable = (name: string, value: unknown): void => {
    this.engine.getSubSystem(QEVEngineSubSystem.VariableSystem).setValueFromRestoreReplay(name, value)
  }

  /** Only the synchronous part of `run` is routed. */
  readonly runLifecycle = <Result>(restoreReplay: boolean, run: () => Result): Result => {
    if (!restoreReplay) return run()
    this.depth++
    try {
      return run()
    } finally {
      this.depth--
    }
  }

  /** A copy of the context whose `variables.set` follows `runLifecycle`. */
  wire(context: SharedSDKContext): SharedSDKContext {
    return withVariableWriter(context, (name, value) =>
      this.depth > 0 ? this.writeVariable(name, value) : context.variables.set(name, value),
    )
  }
}
