import { createLogger } from '@engine/base/log'
import { ContentUIStatus } from '@engine/types/kinds'
import type { TypewriterMode } from '@engine/types/text-reveal'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'

const log = createLogger('[Dialogue]')

/** One press does one thing: the first of these that is still to do. Skip mode advances in "instant" mode. */
export function advanceDialogue(controller: QEVDialogueBoxController, mode: TypewriterMode = 'normal'): void {
  takeNextStep(controller, mode).catch((error: unknown) => log.error('推进对话失败:', error))
}

async function takeNextStep(controller: QEVDialogueBoxController, mode: TypewriterMode): Promise<void> {
  const status = controller.getDialogueStatus()
  if (status === ContentUIStatus.Destroyed) {
    // Skipping does not sit through the box's exit.
    if (mode === 'instant') controller.finishDialogueMotion()
    return
  }
  if (controller.isDialogueHidden()) return controller.showDialogue(mode !== 'instant')
  if (controller.finishDialogueMotion()) return
  if (status === ContentUIStatus.Typing) return controller.finishedDialogue(mode)
  if (status === ContentUIStatus.Wait) return controller.continueDialogue(mode)
  return controller.application.continue()
}
