import type { Point } from '@engine/base/coordinates'
import { getPlayerInputFocusRect } from './caret'
import { pathToStage } from './element-tree'
import { clearRegions, shortestShift } from './fit'
import { type Box, enclosing, hasArea, shifted } from './geometry'
import { inputDialog, visibleConfirmControls } from './text-input'
import type { WindowView } from './window-view'

export const NO_OFFSET: Readonly<Point> = { x: 0, y: 0 }

/**
 * The offset of the stage that shows as much as fits: the dialog, else the field with its confirm button, else the
 * field, else its caret. While `isMoving`, the offset is right only for this frame.
 */
export function revealInput(
  stage: Element,
  field: HTMLElement,
  view: WindowView,
  currentOffset: Point,
): { offset: Point; isMoving: boolean } {
  const fieldBox = field.getBoundingClientRect()
  if (!hasArea(fieldBox)) return { offset: NO_OFFSET, isMoving: false }
  const regions = clearRegions(view.visible, view.keyboard)
  const shiftFor = (box: Box) => shortestShift(shifted(box, -currentOffset.x, -currentOffset.y), regions)

  const dialog = inputDialog(stage, field)
  const controls = visibleConfirmControls(stage, dialog)
  const span = enclosing([fieldBox, ...controls.map((control) => control.getBoundingClientRect())])
  const offset =
    shiftFor(enclosing([dialog.getBoundingClientRect(), span])) ??
    shiftFor(span) ??
    shiftFor(fieldBox) ??
    shiftFor(getPlayerInputFocusRect(field, fieldBox)) ??
    NO_OFFSET
  const carriers = new Set([field, ...controls].flatMap((element) => pathToStage(stage, element)))
  return { offset, isMoving: [...carriers].some(isAnimating) }
}

function isAnimating(element: Element): boolean {
  return element.getAnimations?.().some(({ playState }) => playState === 'running') ?? false
}
