import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { TemplateCanvas } from '../../templates/trees/part'

/** Keeps a long line off the row's edges where its text element reaches them, in units of the template's canvas. */
const MIN_TEXT_GAP = 12

/**
 * Lets a template row grow with a line that is taller than its text element. The text stands in the row's flow.
 * Elements that enclose it stretch, those below it move down, and the rest stay. A row whose line fits is laid out
 * as authored.
 */
export function growingRowPlacement(text: VisualUIElement, canvas: TemplateCanvas) {
  const length = (units: number) => `calc(var(--vui-history-row-height) * ${units / canvas.height})`
  const grown = (units: number) => `calc(100% - ${length(canvas.height - units)})`
  const textBottom = text.rect.y + text.rect.h

  return (element: VisualUIElement, { isRound = false } = {}): CSSProperties => {
    const { y, h } = element.rect
    if (element === text) {
      const above = Math.max(y, MIN_TEXT_GAP)
      const below = Math.max(canvas.height - textBottom, MIN_TEXT_GAP)
      const minHeight = length(canvas.height - above - below)
      return {
        position: 'relative',
        top: 0,
        display: 'grid',
        height: 'auto',
        minHeight,
        margin: `${length(above)} 0 ${length(below)}`,
      }
    }
    const top = y >= textBottom ? grown : length
    // A round button hangs by its centre, and takes its height from its width.
    if (isRound) return { top: top(y + h / 2) }
    const enclosesText = y <= text.rect.y && y + h >= textBottom
    return { top: top(y), height: enclosesText ? grown(h) : length(h) }
  }
}
