import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

/** Waits for a fade, but not beyond the run: a load clears the stage only after the running operation has ended. */
export function untilRunOver(engine: QEVEngine, fade: Promise<void>): Promise<void> {
  return untilAborted(Promise.resolve(fade), engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal())
}
