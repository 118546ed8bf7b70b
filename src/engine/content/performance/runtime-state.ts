import type { QEVEngine } from '@engine/types/engine'
import type { PerformanceStateSnapshot } from '@engine/types/performance'

/** The portrait performance settings of each engine's running chapter. Weak, so that they go with their engine. */
const states = new WeakMap<QEVEngine, PerformanceStateSnapshot>()

export function setPortraitPerformanceRuntimeState(engine: QEVEngine, state: PerformanceStateSnapshot): void {
  states.set(engine, state)
}

export function getPortraitPerformanceRuntimeState(engine: QEVEngine): PerformanceStateSnapshot | undefined {
  return states.get(engine)
}

export function resetPortraitPerformanceRuntimeState(engine: QEVEngine): void {
  states.delete(engine)
}
