import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { TypewriterMode } from '@engine/types/text-reveal'

/** A line may stop at inline waits; each takes a step of its own. */
const MAX_STEPS = 32

/** Completes the line that is being typed. */
export async function finishDialogueTyping(engine: QEVEngine, mode: TypewriterMode): Promise<void> {
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  for (let step = 0; step < MAX_STEPS; step++) {
    const status = dialogue.getDialogueStatus()
    if (status === ContentUIStatus.Typing) {
      // The text of a box that is still entering has not begun, and could not be finished.
      dialogue.controller.finishDialogueMotion()
      await dialogue.controller.finishedDialogue(mode)
    } else if (status === ContentUIStatus.Wait) {
      await dialogue.controller.continueDialogue('instant')
    } else {
      return
    }
  }
}
