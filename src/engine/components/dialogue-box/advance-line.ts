import { createLogger } from '@engine/base/log'
import { yieldToEventLoop } from '@engine/base/signals'
import { ContentUIStatus } from '@engine/types/kinds'
import type { TypewriterMode } from '@engine/types/text-reveal'
import type { QEVDialogueBoxController } from './dialogue-box-controller'

const log = createLogger('[Dialogue]')

/** One press does one thing: the first of these that is still to do. Skip mode advances in "instant" mode. */
export function advanceDialogue(controller: QEVDialogueBoxController, mode: TypewriterMode = 'normal'): Promise<void> {
  return takeNextStep(controller, mode).catch((error: unknown) => log.error('推进对话失败:', error))
}

/**
 * The player's advance. A hurried line is whole at once but counts as typing until the next frame, which on a slow
 * device is long enough for another press: that one is kept until the line can take it, and dropped if by
 * then the player may no longer act.
 */
export function createAdvancePress(
  controller: QEVDialogueBoxController,
  takesInput: () => boolean,
): () => Promise<void> {
  let isHurrying = false
  let hasKeptPress = false

  return async function press() {
    if (controller.getDialogueStatus() !== ContentUIStatus.Typing || controller.isDialogueHidden()) {
      return advanceDialogue(controller)
    }
    hasKeptPress = isHurrying
    if (isHurrying) return

    isHurrying = true
    const stopListening = controller.listen('line', () => {
      hasKeptPress = false
    })
    await advanceDialogue(controller)
    isHurrying = false
    // The line's node has yet to pause the script; until then there is nothing to continue.
    if (hasKeptPress) await yieldToEventLoop()
    stopListening()
    if (!hasKeptPress) return
    hasKeptPress = false
    if (takesInput() && !controller.isDialogueHidden()) await press()
  }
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
