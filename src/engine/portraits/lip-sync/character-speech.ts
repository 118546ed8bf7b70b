import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LipSyncBeat, LipSyncSample } from '@engine/types/portrait-display'

/** Asked on every frame, so a dialogue that cannot answer must rest the mouth and not stop the drawing. */
export function sampleCharacterLipSync(
  engine: QEVEngine,
  characterId: string | undefined,
  beat: LipSyncBeat,
): LipSyncSample {
  try {
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).sampleCharacterLipSync(characterId, beat) ?? null
  } catch {
    return null
  }
}

export function isDifferentialPortraitSpeaking(engine: QEVEngine, characterId: string | undefined): boolean {
  try {
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).isCharacterSpeaking(characterId) === true
  } catch {
    return false
  }
}
