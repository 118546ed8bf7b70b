import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { TemplateCanvas } from '../../templates/trees/part'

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
      const margin = `${length(y)} 0 ${length(canvas.height - textBottom)}`
      return { position: 'relative', top: 0, display: 'grid', height: 'auto', minHeight: length(h), margin }
    }
    const top = y >= textBottom ? grown : length
    // A round button hangs by its centre, and takes its height from its width.
    if (isRound) return { top: top(y + h / 2) }
    const enclosesText = y <= text.rect.y && y + h >= textBottom
    return { top: top(y), height: enclosesText ? grown(h) : length(h) }
  }
}
