import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'

const log = createLogger('[OPAdvanceParagraph]')

interface HideParagraphData {
  completeTyping?: boolean
}

export class OPHideParagraph extends StageNode<HideParagraphData> {
  constructor(data: HideParagraphData = {}) {
    super(OPType.OP_HideParagraph, data)
  }

  protected play(engine: QEVEngine): Promise<void> {
    return this.hide(engine, true)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    return this.hide(engine, false)
  }

  private hide(engine: QEVEngine, animated: boolean): Promise<void> {
    const options = this.data.completeTyping ? { completeTyping: true } : undefined
    return engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).destroyParagraph(animated, options)
  }
}

interface AdvanceParagraphData {
  groupId: string
  index: number
}

/** Moves a timed page on to one of its later paragraphs. */
export class OPAdvanceParagraph extends StageNode<AdvanceParagraphData> {
  constructor(data: AdvanceParagraphData) {
    super(OPType.OP_AdvanceParagraph, data)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const { groupId, index } = this.data
    await engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).advanceTimedParagraph(groupId, index)
  }

  protected async replay(engine: QEVEngine): Promise<void> {
    const { groupId, index } = this.data
    const paragraphs = engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem)
    if (paragraphs.hasTimedParagraphGroup(groupId)) await paragraphs.advanceTimedParagraph(groupId, index, 'instant')
    else log.debug(() => `段落组 ${groupId} 不在屏上，跳过终态推进`)
  }
}
