/*
 * Closes a screen that is named directly or through a slot. Live play goes through the extension
 * host where one is registered, and a seek only records the hiding until its commit.
 */
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY } from '@engine/types/extension'
import { OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'
import { resolveUIContainerId } from './screen-reference'
import { recordSeekUIHide } from './seek-screens'

interface HideUIData {
  extensionId: string
}

export class OPHideUI extends ReplayableNode<HideUIData> {
  constructor(data: HideUIData) {
    super(OPType.OP_HideUI, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    // Resolved on each run, because a slot may have been bound to another screen since.
    const containerId = resolveUIContainerId(engine, this.data.extensionId)
    const host = engine.getExtension(UI_EXTENSION_HOST_KEY)
    if (host) await host.close(containerId)
    else engine.getSubSystem(QEVEngineSubSystem.UISystem).closeUI(containerId, true)
  }

  runImmediately(engine: QEVEngine): void {
    // Once recorded, the screen must stay untouched here, or it would close before the seek
    // commits.
    if (recordSeekUIHide(engine, this.data.extensionId)) return
    const containerId = resolveUIContainerId(engine, this.data.extensionId)
    const ui = engine.getSubSystem(QEVEngineSubSystem.UISystem)
    if (ui.isUIOpened(containerId)) ui.closeUI(containerId, true)
  }
}
