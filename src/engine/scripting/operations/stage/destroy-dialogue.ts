import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'

interface DestroyDialogueData {
  animated: boolean
}

export class OPDestroyDialogue extends StageNode<DestroyDialogueData> {
  constructor(data: DestroyDialogueData) {
    super(OPType.OP_DestroyDialogue, data)
  }

  protected play(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).destroyDialogue(this.data.animated)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).destroyDialogue(false)
  }
}
