import type { Size } from '@engine/base/coordinates'
import type { VisualUIAnchor, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'

export interface PageLayout {
  /** Design pixels. */
  canvas: Size
  /** Screen pixels. */
  host: Size
  scale: number
}

/** The point of the canvas that stays at the same point of the host box, as fractions of both. */
const ANCHOR_POINTS: Readonly<Record<VisualUIAnchor, readonly [x: number, y: number]>> = {
  tl: [0, 0],
  t: [0.5, 0],
  tr: [1, 0],
  l: [0, 0.5],
  c: [0.5, 0.5],
  r: [1, 0.5],
  bl: [0, 1],
  b: [0.5, 1],
  br: [1, 1],
}

/** The largest scale at which the whole canvas fits. */
export function computeVisualUIScale(canvas: Size, host: Size): number {
  return Math.min(host.width / canvas.width, host.height / canvas.height)
}

/** In screen pixels. The anchor decides on which side of the element the host's spare room lies. */
export function computeElementScreenRect(
  rect: VisualUIRect,
  anchor: VisualUIAnchor | undefined,
  { canvas, host, scale }: PageLayout,
) {
  const [anchorX, anchorY] = ANCHOR_POINTS[anchor ?? 'c']
  return {
    left: rect.x * scale + (host.width - canvas.width * scale) * anchorX,
    top: rect.y * scale + (host.height - canvas.height * scale) * anchorY,
    width: rect.w * scale,
    height: rect.h * scale,
  }
}

/**
 * Where a top-level element is drawn. A rectangle over the whole canvas is a veil, and grows to cover a host box of
 * another shape: anchored elements move into the spare room, and would stand there on the bare stage.
 */
export function placementOnHost(el: VisualUIElement, layout: PageLayout): Pick<VisualUIElement, 'rect' | 'anchor'> {
  const { canvas, host, scale } = layout
  const { x, y, w, h } = el.rect
  const isVeil = el.type === 'rect' && x === 0 && y === 0 && w === canvas.width && h === canvas.height
  return isVeil ? { rect: { x, y, w: host.width / scale, h: host.height / scale }, anchor: 'tl' } : el
}

/** Moves a template so that its offset from the list, in design pixels, is the one that their two anchors give. */
export function normalizeVisualUIChoiceTemplateForHost(
  list: VisualUIElement,
  template: VisualUIElement,
  layout: PageLayout,
): VisualUIElement {
  const anchored = computeElementScreenRect(template.rect, template.anchor, layout)
  const withList = computeElementScreenRect(template.rect, list.anchor, layout)
  const x = template.rect.x + (anchored.left - withList.left) / layout.scale
  const y = template.rect.y + (anchored.top - withList.top) / layout.scale
  return { ...template, rect: { ...template.rect, x, y } }
}
