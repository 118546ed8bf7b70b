import type { PerformanceStateSnapshot } from '@engine/types/performance'

/** An engine, of which nothing is used here but that it is not another. */
export type EngineIdentity = object

/** The portrait performance settings of each engine's running chapter. Weak, so that they go with their engine. */
const states = new WeakMap<EngineIdentity, PerformanceStateSnapshot>()

export function setPortraitPerformanceRuntimeState(engine: EngineIdentity, state: PerformanceStateSnapshot): void {
  states.set(engine, state)
}

export function getPortraitPerformanceRuntimeState(engine: EngineIdentity): PerformanceStateSnapshot | undefined {
  return states.get(engine)
}

export function resetPortraitPerformanceRuntimeState(engine: EngineIdentity): void {
  states.delete(engine)
}
