/*
 * Turns an editor's preview command into the motions to play: one for the page, one for each
 * chosen element. The same two selections also feed the total time, so the end of a preview is
 * reckoned from what really plays. Restarting works on the mounted markup instead.
 */
import type { VisualUIDocument, VisualUIElement, VisualUIMotionTiming } from '@engine/types/visual-ui'
import { animationTotalMs } from '../../motion'
import { visualUITemplateAnimation } from '../../presence/template-motion'
import { playable } from '../element-frame'
import type { ElementPreview } from '../presence-frame'
import type { VisualUIAnimationPreview } from '../renderer-props'

export function elementPreview(command: VisualUIAnimationPreview, el: VisualUIElement): ElementPreview | undefined {
  const { id, phase, scope, elementIds, templateIndex = 0 } = command
  // Without `elementIds` every element takes part; an empty list chooses none.
  if (scope === 'page' || (elementIds && !elementIds.includes(el.id))) return undefined
  const animation = playable(visualUITemplateAnimation(el.animation, templateIndex)[phase], phase)
  return animation && { id, phase, animation: previewed(animation, command) }
}

export function pagePreview(command: VisualUIAnimationPreview, { transition }: VisualUIDocument) {
  const phase = command.scope === 'elements' ? undefined : transition?.[command.phase]
  return phase?.preset === 'fade' ? previewed(phase, command) : undefined
}

/** Until the last of the command's motions has ended. */
export function previewAnimationTotalMs(
  command: VisualUIAnimationPreview,
  document: VisualUIDocument,
  shown: readonly VisualUIElement[],
): number {
  // The page's entry is there even when undefined, so `Math.max` has an argument when no element
  // is shown.
  const phases = [pagePreview(command, document), ...shown.map((el) => elementPreview(command, el)?.animation)]
  return Math.max(...phases.map((phase) => animationTotalMs(phase, command.phase)))
}

/** A repeated command changes no style, so the browser would not play it again by itself. */
export function restartMotions(root: HTMLElement): void {
  for (const moving of [root, ...root.querySelectorAll('[data-visual-ui-preview-id]')]) {
    for (const animation of moving.getAnimations()) {
      // `play` alone starts over only what has finished; setting the time also rewinds a motion
      // still running.
      animation.currentTime = 0
      animation.play()
    }
  }
}

function previewed<Phase extends VisualUIMotionTiming>(phase: Phase, { ignoreDelay }: VisualUIAnimationPreview): Phase {
  // Copies the phase, since it belongs to the document.
  return ignoreDelay ? { ...phase, delayMs: 0 } : phase
}
