import { unlessFailing } from '@engine/base/errors'
import { differentialPortraitVariables } from '@engine/content/portrait/differential-state'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { DifferentialPortraitConfig } from '@engine/types/portrait'
import type {
  DifferentialPortraitHooks,
  LipSyncBeat,
  LipSyncSample,
  LipSyncSource,
} from '@engine/types/portrait-display'

/** Without a character id, as in the dialogue box, the mouth follows whoever speaks. */
export function lipSyncSourceOf(engine: QEVEngine, characterId?: string): LipSyncSource {
  return (beat) => sampleCharacterLipSync(engine, characterId, beat)
}

/** What a layered portrait asks of the running game on every frame. */
export function differentialHooksOf(
  engine: QEVEngine,
  portrait: DifferentialPortraitConfig,
  characterId?: string,
): DifferentialPortraitHooks {
  const variables = unlessFailing(() => engine.getSubSystem(QEVEngineSubSystem.VariableSystem))
  let values = differentialPortraitVariables(engine, portrait)
  const names = Object.keys(values)
  const hasChanged = (name: string) => !Object.is(variables?.getValue(name), values[name])
  return {
    getVariables() {
      if (names.some(hasChanged)) values = differentialPortraitVariables(engine, portrait)
      return values
    },
    isSpeaking: () => isDifferentialPortraitSpeaking(engine, characterId),
    lipSync: lipSyncSourceOf(engine, characterId),
  }
}

/** Asked on every frame, so a dialogue that cannot answer must rest the mouth and not stop the drawing. */
function sampleCharacterLipSync(engine: QEVEngine, characterId: string | undefined, beat: LipSyncBeat): LipSyncSample {
  try {
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).sampleCharacterLipSync(characterId, beat) ?? null
  } catch {
    return null
  }
}

function isDifferentialPortraitSpeaking(engine: QEVEngine, characterId: string | undefined): boolean {
  try {
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).isCharacterSpeaking(characterId) === true
  } catch {
    return false
  }
}
