import type { Size } from '@engine/base/coordinates'
import { GAME_VIEW_ID } from '@engine/types/engine'

const SMALLEST_CAPTURE_PX = 2

export function isLargeEnoughToCapture({ width, height }: Size): boolean {
  return width >= SMALLEST_CAPTURE_PX && height >= SMALLEST_CAPTURE_PX
}

/** The first game view that shows anything: a preview engine may have a hidden one in the same page. */
export function findGameView(): HTMLElement | undefined {
  const views = document.querySelectorAll<HTMLElement>(`[id="${GAME_VIEW_ID}"]`)
  return [...views].find((view) => isLargeEnoughToCapture(view.getBoundingClientRect()))
}
