import type { RuntimeSkinSelection } from '@engine/types/character'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

/** The locked skin, else the one that the variable names now, else the default. */
export function resolveRuntimeCharacterSkin(engine: QEVEngine, selection: RuntimeSkinSelection): string {
  const isSkin = (name: string) => name !== '' && selection.skins.includes(name)
  const locked = selection.lockedSkin?.trim() ?? ''
  if (isSkin(locked)) return locked

  const variable = selection.variableKey.trim()
  const value = variable && engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue(variable)
  const named = String(value ?? '').trim()
  return isSkin(named) ? named : selection.defaultSkin
}

/** The table's own entry for the skin, even an empty one: that skin then has nothing of the kind. */
export function runtimeSkinCandidate<Value>(
  table: Readonly<Record<string, Value>> | undefined,
  skin: string,
  fallback: Value | undefined,
): Value | undefined {
  return table && Object.hasOwn(table, skin) ? table[skin] : fallback
}
