/*
 * Takes floating texts off the screen, one by its id or all of them when no id is passed. Live
 * play asks the text to leave, which lets its exit play, while a replay closes it at once through
 * the same helper that other seeking code uses.
 */
import type { QEVEngine } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'
import { closeFloatingText } from '../ui/seek-screens'

interface HideFloatingTextData {
  id: string
}

export class OPHideFloatingText extends ReplayableNode<HideFloatingTextData> {
  constructor(data: HideFloatingTextData) {
    super(OPType.OP_HideFloatingText, data)
  }

  run(engine: QEVEngine): void {
    engine.getFloatingTexts().requestExit(this.data.id)
  }

  runImmediately(engine: QEVEngine): void {
    closeFloatingText(engine, this.data.id)
  }
}

export class OPHideAllFloatingText extends ReplayableNode<object> {
  constructor() {
    super(OPType.OP_HideAllFloatingText, {})
  }

  run(engine: QEVEngine): void {
    engine.getFloatingTexts().requestExit()
  }

  runImmediately(engine: QEVEngine): void {
    closeFloatingText(engine)
  }
}
