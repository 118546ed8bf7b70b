import type { PlayerEngineHandle } from '../start/engine-session'

/**
 * Keeps a starting engine until the returned function lets it go; one that arrives after that is destroyed on the
 * spot. A failure, of the start or of any later run, is reported only while the engine is held.
 */
export function holdEngine(starting: Promise<PlayerEngineHandle>, onFailure: (error: unknown) => void): () => void {
  let isHeld = true
  let held: PlayerEngineHandle | undefined
  starting
    .then((handle) => {
      if (isHeld) held = handle
      else handle.destroy()
      return handle.ended
    })
    .catch((error: unknown) => {
      if (isHeld) onFailure(error)
    })
  return () => {
    isHeld = false
    held?.destroy()
  }
}
