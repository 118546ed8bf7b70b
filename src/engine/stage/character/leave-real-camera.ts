import { QEVEngineSubSystem } from '@engine/types/engine'
import type { CharacterParts } from './character-parts'

/**
 * For a character about to leave the stage or the camera. If the real camera frames it, it keeps the framing of the
 * place where the character would have come to rest, which is the only one that a skip or a load can know.
 */
export function leaveRealCamera({ stage, motion, focus }: CharacterParts, id: string): void {
  const camera = stage.engine.peekRealCameraController()
  const sprite = stage.getStandingSprite(id)
  // A seek has told the camera when it recorded the request.
  if (!sprite || stage.engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).isSeekCharacterTransactionActive())
    return
  if (!camera?.holdFraming(id)) return
  motion.settleEntryForReplacement(id)
  focus.atTargets(() => camera.measureHeldSubject())
}
