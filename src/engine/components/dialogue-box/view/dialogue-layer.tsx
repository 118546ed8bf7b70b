/*
 * Puts the box, the portrait and the supplemental elements under one motion root, all on the same
 * controller, so that a style's motion can govern them together.
 */
import { QEVEngineSubSystem } from '@engine/types/engine'
import { useEngine } from '@engine/ui/engine-context'
import { UIDialoguePortrait } from '../../dialogue-portrait/view/dialogue-portrait'
import { QEVDialogueBoxController } from '../dialogue-box-controller'
import { DialogueMotionRoot } from '../motion/dialogue-motion-runtime'
import { UIDialogueBox } from './dialogue-box'
import { UIDialogueVisualUISupplemental } from './dialogue-supplemental'

/** All that enters and leaves with a line of dialogue. */
export function DialogueLayer() {
  const engine = useEngine()
  const { controller } = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  // The dialogue system may hold another kind of controller. Nothing is drawn then, and below this
  // line the type is certain.
  if (!(controller instanceof QEVDialogueBoxController)) return null
  return (
    <DialogueMotionRoot controller={controller}>
      <UIDialogueBox controller={controller} />
      <UIDialoguePortrait application={engine} controller={controller} />
      <UIDialogueVisualUISupplemental controller={controller} />
    </DialogueMotionRoot>
  )
}
