import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { createAdvancePress } from '../advance-line'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'

/** Opens the dialogue's input channel and answers it. Returns the remover. */
export function listenForDialogueInput(controller: QEVDialogueBoxController): () => void {
  const input = controller.application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  input.registerDialogueChannel()
  const advance = createAdvancePress(controller, () => takesDialogueInput(controller.application))
  const handle = (key: string) => handleDialogueInput(controller, key, advance)
  const removers = [
    input.on('dialogue', 'mousedown', () => handle('mousedown')),
    input.on('dialogue', 'contextmenu', () => handle('contextmenu')),
    input.on('dialogue', 'keydown', handle),
  ]
  return () => {
    for (const remove of removers) remove?.()
  }
}

function takesDialogueInput(engine: QEVEngine): boolean {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  // Keys reach the paragraph page's channel as well, and only one of the two may act on them.
  if (engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).getCurrentChannel() !== 'dialogue') return false
  if (scripting.isPerformanceInputLocked()) return false
  return !scripting.isScriptLockedAutoMode() || scripting.canInterruptScriptAuto()
}

function handleDialogueInput(controller: QEVDialogueBoxController, key: string, advance: () => void): void {
  const { application } = controller
  if (!takesDialogueInput(application)) return

  const input = application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  const isBoundTo = (action: BuiltinInputAction) => input.getActiveKeysForAction(action).includes(key)
  if (isBoundTo(BuiltinInputAction.Advance)) {
    advance()
  } else if (isBoundTo(BuiltinInputAction.HideDialogue)) {
    void application.getSubSystem(QEVEngineSubSystem.DialogueSystem).hideDialogueIfNeeded()
  } else if (isBoundTo(BuiltinInputAction.ReplayVoice)) {
    application.getSubSystem(QEVEngineSubSystem.SoundSystem).replayRecentVoice()
  }
}
