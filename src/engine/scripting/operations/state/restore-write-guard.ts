import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

/**
 * True when a replayed node must leave the variable alone. A loaded save has brought every value already; a snapshot
 * is replayed for its values, except those that belong to this launch.
 */
export function shouldSkipVariableWriteDuringRestore(engine: QEVEngine, variable: string): boolean {
  const name = variable.trim()
  if (!name) return false
  const purpose = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getActiveSeekPurpose()
  if (purpose !== 'snapshot-restore') return purpose === 'archive-restore'
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  return variables.getPersistence(name) === 'session' || variables.isResetOnLaunch(name)
}
