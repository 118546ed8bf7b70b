import type { QEVEngine } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { HideFloatingTextData } from '@engine/types/operation-data'
import { ReplayableNode } from '../replayable-node'
import { getFloatingTextMap } from './floating-text-registry'

export class OPHideFloatingText extends ReplayableNode<HideFloatingTextData> {
  constructor(data: HideFloatingTextData) {
    super(OPType.OP_HideFloatingText, data)
  }

  run(engine: QEVEngine): void {
    getFloatingTextMap(engine).get(this.data.id)?.requestExit()
  }

  runImmediately(engine: QEVEngine): void {
    getFloatingTextMap(engine).get(this.data.id)?.close()
  }
}

export class OPHideAllFloatingText extends ReplayableNode<object> {
  constructor() {
    super(OPType.OP_HideAllFloatingText, {})
  }

  run(engine: QEVEngine): void {
    for (const text of [...getFloatingTextMap(engine).values()]) text.requestExit()
  }

  runImmediately(engine: QEVEngine): void {
    for (const text of [...getFloatingTextMap(engine).values()]) text.close()
  }
}
