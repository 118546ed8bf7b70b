import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'

/** Whether the player is sure to see an element of the type: one that always shows, has a size and is on the canvas. */
export function visualUIDocumentHasUsableElement(
  { elements, canvas }: Pick<VisualUIDocument, 'elements' | 'canvas'>,
  type: string,
): boolean {
  function holdsUsable(siblings: readonly VisualUIElement[], offsetX: number, offsetY: number): boolean {
    return siblings.filter(alwaysShows).some((element) => {
      const { x, y, w, h } = element.rect
      const [left, top] = [offsetX + x, offsetY + y]
      const isOnCanvas = left + w > 0 && top + h > 0 && left < canvas.width && top < canvas.height
      return (element.type === type && w > 0 && h > 0 && isOnCanvas) || holdsUsable(element.children ?? [], left, top)
    })
  }
  return holdsUsable(elements, 0, 0)
}

function alwaysShows({ hidden, visibleIf, tab, style }: VisualUIElement): boolean {
  const opacity = Number(style?.opacity ?? 100)
  return !hidden && !visibleIf && !tab && !(Number.isFinite(opacity) && opacity <= 0)
}
