import type { CharacterDestroyData } from '@engine/types/character'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'

export class OPDestroyCharacter extends StageNode<CharacterDestroyData> {
  constructor(data: CharacterDestroyData) {
    super(OPType.OP_DestroyCharacter, data)
  }

  protected play(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).destroyCharacter(this.data)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    const targets = this.data.targets?.map((target) => ({ ...target, animated: false }))
    return engine
      .getSubSystem(QEVEngineSubSystem.CharacterSystem)
      .destroyCharacter({ ...this.data, animated: false, targets })
  }
}
