import { perEngine } from '@engine/base/per-engine'

/** A floating text on screen. Whoever enters it in the registry takes it out again when it has closed. */
export interface ShownFloatingText {
  /** Plays the exit, then closes. */
  requestExit(): void
  close(): void
}

/** The engine's floating texts by id. */
export const getFloatingTextMap = perEngine(() => new Map<string, ShownFloatingText>())
