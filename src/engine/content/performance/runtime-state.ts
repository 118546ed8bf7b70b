/*
 * Keeps at most one settings snapshot per engine, in a small mutable record that the setter fills
 * and the reset empties. Before the first set and after a reset, the getter returns undefined.
 */
import { perEngine, type StateOwner } from '@engine/base/per-engine'
import type { PerformanceStateSnapshot } from '@engine/types/performance'

/** The portrait performance settings of an engine's running chapter. */
const runtimeOf = perEngine<{ state?: PerformanceStateSnapshot }>(() => ({}))

export function setPortraitPerformanceRuntimeState(engine: StateOwner, state: PerformanceStateSnapshot): void {
  runtimeOf(engine).state = state
}

export function getPortraitPerformanceRuntimeState(engine: StateOwner): PerformanceStateSnapshot | undefined {
  return runtimeOf(engine).state
}

export function resetPortraitPerformanceRuntimeState(engine: StateOwner): void {
  runtimeOf(engine).state = undefined
}
