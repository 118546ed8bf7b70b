import type {
  CharacterFocusData,
  CharacterStyleData,
  CharacterTransition,
  CharacterVisibilityData,
} from '@engine/types/character'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { DEFERRED, StageNode } from '../stage-node'

export class OPSetCharacterFocus extends StageNode<CharacterFocusData> {
  constructor(data: CharacterFocusData) {
    super(OPType.OP_SetCharacterFocus, data)
  }

  protected play(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterFocus(this.data)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterFocus(instantly(this.data))
  }
}

export class OPSetCharacterStyle extends StageNode<CharacterStyleData> {
  constructor(data: CharacterStyleData) {
    super(OPType.OP_SetCharacterStyle, data)
  }

  protected play(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterStyle(this.data)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterStyle(instantly(this.data))
  }
}

/** Hides or shows the figure of a character that stays on stage. */
export class OPSetCharacterVisibility extends StageNode<CharacterVisibilityData> {
  constructor(data: CharacterVisibilityData) {
    super(OPType.OP_SetCharacterVisibility, data)
  }

  protected play(engine: QEVEngine): void {
    engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterVisibility(this.data)
  }

  protected replay(engine: QEVEngine): void {
    engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).setCharacterVisibility(this.data, DEFERRED)
  }
}

function instantly<Data extends { transition?: CharacterTransition }>(data: Data): Data {
  return { ...data, transition: { ...data.transition, enabled: false, duration: 0 } }
}
