import type { DialogueTextMotion } from '@engine/types/text-reveal'
import { normalizeDialogueTextMotion } from '@engine/ui/text/reveal-options'

const ITERATIONS_PROPERTY = '--dialogue-text-shake-iterations'

/** Marks the text layer for the style sheet's shake, or takes the marks off. */
export function applyTextMotion({ dataset, style }: HTMLElement, given?: DialogueTextMotion): void {
  const motion = normalizeDialogueTextMotion(given)
  const marks = {
    dialogueTextMotion: motion?.kind,
    dialogueTextMotionStrength: motion?.strength,
    dialogueTextMotionPlayback: motion?.playback,
    dialogueTextMotionIterations: motion?.iterations,
    // The two markers name two copies of the keyframes; changing over restarts the shake for a second line.
    dialogueTextMotionRun: dataset.dialogueTextMotionRun === 'a' ? 'b' : 'a',
  }
  for (const [name, value] of Object.entries(marks)) {
    if (motion) dataset[name] = String(value)
    else delete dataset[name]
  }
  if (motion) style.setProperty(ITERATIONS_PROPERTY, String(motion.iterations))
  else style.removeProperty(ITERATIONS_PROPERTY)
}
