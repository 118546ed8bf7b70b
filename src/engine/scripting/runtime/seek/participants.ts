/*
 * Looks up the seven sub-systems that take part in a seek and returns them in one object, each
 * typed by its seek interface alone. The lookup runs anew at each call and nothing is kept here,
 * so a caller just destructures the participants it needs.
 */
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type {
  CharacterSeekParticipant,
  EffectSeekParticipant,
  SceneSeekParticipant,
  SeekNotificationParticipant,
  SoundSeekParticipant,
  StageSeekParticipant,
} from '@engine/types/seek'

interface SeekParticipants {
  scenes: SceneSeekParticipant
  characters: CharacterSeekParticipant
  effects: EffectSeekParticipant
  sound: SoundSeekParticipant
  stage: StageSeekParticipant
  /**
   * SeekBoundary begins and ends the notification batches of these two together.
   */
  history: SeekNotificationParticipant
  variables: SeekNotificationParticipant
}

/** The sub-systems a seek involves, each seen only through its seek members. */
export function seekParticipants(engine: QEVEngine): SeekParticipants {
  return {
    scenes: engine.getSubSystem(QEVEngineSubSystem.SceneSystem),
    characters: engine.getSubSystem(QEVEngineSubSystem.CharacterSystem),
    effects: engine.getSubSystem(QEVEngineSubSystem.EffectSystem),
    sound: engine.getSubSystem(QEVEngineSubSystem.SoundSystem),
    stage: engine.getSubSystem(QEVEngineSubSystem.StageDirector),
    history: engine.getSubSystem(QEVEngineSubSystem.HistorySystem),
    variables: engine.getSubSystem(QEVEngineSubSystem.VariableSystem),
  }
}
