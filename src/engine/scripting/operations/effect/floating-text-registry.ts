import { getOrCreate } from '@engine/base/maps'
import type { QEVEngine } from '@engine/types/engine'

/** A floating text on screen. Whoever enters it in the registry takes it out again when it has closed. */
export interface ShownFloatingText {
  /** Plays the exit, then closes. */
  requestExit(): void
  close(): void
}

const textsByEngine = new WeakMap<QEVEngine, Map<string, ShownFloatingText>>()

/** The engine's floating texts by id. */
export function getFloatingTextMap(engine: QEVEngine): Map<string, ShownFloatingText> {
  return getOrCreate(textsByEngine, engine, () => new Map())
}
