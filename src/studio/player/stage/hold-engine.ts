import type { PlayerEngineHandle } from '../start/engine-session'

/** What failed: the start, or a game that was running. */
export type FailedPhase = 'start' | 'game'

/**
 * Keeps a starting engine until the returned function lets it go; one that arrives after that is destroyed on the
 * spot. A failure, of the start or of any later run, is reported only while the engine is held.
 */
export function holdEngine(
  starting: Promise<PlayerEngineHandle>,
  onFailure: (error: unknown, phase: FailedPhase) => void,
): () => void {
  let isHeld = true
  let held: PlayerEngineHandle | undefined
  let phase: FailedPhase = 'start'
  starting
    .then((handle) => {
      phase = 'game'
      if (isHeld) held = handle
      else handle.destroy()
      return handle.ended
    })
    .catch((error: unknown) => {
      if (isHeld) onFailure(error, phase)
    })
  return () => {
    isHeld = false
    held?.destroy()
  }
}
