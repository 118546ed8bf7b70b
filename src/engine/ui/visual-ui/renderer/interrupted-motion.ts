/*
 * Reads from the DOM where running enter motions stand, so that an exit can continue from there.
 * It has to run while the frames still show their entrance as playing: once an exit reason is
 * rendered, they say interrupted and the selector no longer finds them. A null root gives an empty
 * map.
 */
import { unlessFailing } from '@engine/base/errors'
import { clamp01 } from '@engine/base/numbers'
import { readNumeric } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { MotionFrame } from '../motion'
import type { ExitMotionSnapshot } from '../presence/template-motion'

const ENTERING_LAYERS = '[data-visual-ui-id] > [data-visual-ui-motion][data-visual-ui-enter-state="playing"]'

/** Where each of the elements that are still entering stands now, by element id. */
export function captureInterruptedEnterMotion(
  root: HTMLElement | null,
  elements: readonly VisualUIElement[],
): Map<string, ExitMotionSnapshot> {
  const ids = new Set(elements.map(({ id }) => id))
  const snapshots = new Map<string, ExitMotionSnapshot>()
  for (const layer of root?.querySelectorAll(ENTERING_LAYERS) ?? []) {
    const id = layer.parentElement?.dataset.visualUiId ?? ''
    // Frames of elements outside the given list are skipped. Without a snapshot,
    // elementMotionStyle starts the exit from the preset's own first frame.
    const snapshot = ids.has(id) && unlessFailing(() => readSnapshot(layer))
    if (snapshot) snapshots.set(id, snapshot)
  }
  return snapshots
}

/** Where the page's own enter transition stands now. */
export function capturePageMotion(root: HTMLElement): MotionFrame {
  const { opacity, transform, filter } = getComputedStyle(root)
  return { opacity: opacity || '1', transform: transform || 'none', filter: filter || 'none' }
}

function readSnapshot(layer: Element): ExitMotionSnapshot {
  const style = getComputedStyle(layer)
  // Stays undefined when the property is not set, and resumedFrame then takes 1.
  const presence = readNumeric(style.getPropertyValue('--vui-choice-presence'))
  return {
    opacity: clamp01(readNumeric(style.opacity) ?? 0),
    transform: style.transform || 'none',
    choicePresence: presence === undefined ? undefined : clamp01(presence),
  }
}
