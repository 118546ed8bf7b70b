/*
 * Connects the player's input to a dialogue controller: reading input goes through readDialogue,
 * while hiding the box and replaying the voice go to their own subsystems.
 */
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { listenForTextInput } from '../../reading/text-input'
import { readDialogue } from '../advance-line'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'

/** Opens the dialogue's input channel and answers it. Returns the remover. */
export function listenForDialogueInput(controller: QEVDialogueBoxController): () => void {
  // The channel is registered first, so it is there when the listener is attached. The caller has
  // to keep the returned remover and call it.
  const { application } = controller
  application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).registerDialogueChannel()
  return listenForTextInput(readDialogue(controller), {
    [BuiltinInputAction.HideDialogue]: () =>
      void application.getSubSystem(QEVEngineSubSystem.DialogueSystem).hideDialogueIfNeeded(),
    [BuiltinInputAction.ReplayVoice]: () =>
      application.getSubSystem(QEVEngineSubSystem.SoundSystem).replayRecentVoice(),
  })
}
