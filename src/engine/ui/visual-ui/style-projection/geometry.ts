/*
 * Converts rectangles from canvas pixels into the CSS positions, sizes and insets of the UI layer.
 * Callers take one factor from visualUIScale and pass it to the other helpers, so the layers of a
 * document shrink or grow together. An anchor is split into one mode per axis, and that mode picks
 * the screen edge or centre from which a position is written. Sizes never depend on the anchor.
 */
import { readRecord } from '@engine/content/read'
import { computeDesignScale } from '@engine/content/stage/design-scale'
import type { DialogueLayerRect, DialogueLayerTransform, SlotPadding, V2Pair } from '@engine/types/slot-styles'
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { formatNumber, px } from '../../text/paint/css-values'
import { resolveVisualUITransform } from '../styles/element-style'
import { finite, nonNegativeFinite } from './values'

type AxisMode = 'start' | 'center' | 'end'

/** An element, or a rectangle that is anchored like one. */
type Placed = Pick<VisualUIElement, 'rect' | 'anchor'>

/** UI-layer pixels per pixel of the document's canvas. */
export function visualUIScale({ canvas }: VisualUIDocument): number {
  return 1 / computeDesignScale(canvas.width, canvas.height)
}

/** The element's place in the document's paint order, from 1. */
export function stackingIndex(document: VisualUIDocument, element: VisualUIElement): number {
  return document.elements.indexOf(element) + 1
}

/**
 * An axis whose letters are both absent is centred: 'br' gives end and end, 'b' gives center and
 * end, and 'c' or a missing anchor gives center twice.
 */
export function visualUIAnchorAxes(anchor: Placed['anchor'] = 'c'): Record<'x' | 'y', AxisMode> {
  const mode = (start: string, end: string) =>
    anchor.includes(start) ? 'start' : anchor.includes(end) ? 'end' : 'center'
  return { x: mode('l', 'r'), y: mode('t', 'b') }
}

/** A coordinate that keeps its distance to the anchored edge, or the centre, on a screen of another shape. */
function visualUIPositionAxis(position: number, size: number, canvas: number, scale: number, mode: AxisMode): string {
  // With x 1700, width 200, canvas 1920 and scale 1, the results are 1700px, center+840px and
  // 100%-220px. The end case measures the element's near edge, not its far one, from the far
  // screen edge, so the size is not subtracted.
  switch (mode) {
    case 'start':
      return px(position * scale)
    case 'center':
      return withOffset('center', (position + size / 2 - canvas / 2) * scale)
    case 'end':
      return withOffset('100%', (position - canvas) * scale)
  }
}

function withOffset(base: string, offset: number): string {
  // The formatted number is tested, so an offset that rounds to zero also leaves the bare base.
  if (formatNumber(offset) === '0') return base
  return `${base}${offset < 0 ? '-' : '+'}${px(Math.abs(offset))}`
}

function visualUIElementPosition({ rect, anchor }: Placed, { canvas }: VisualUIDocument, scale: number): V2Pair {
  const axes = visualUIAnchorAxes(anchor)
  return [
    visualUIPositionAxis(rect.x, rect.w, canvas.width, scale, axes.x),
    visualUIPositionAxis(rect.y, rect.h, canvas.height, scale, axes.y),
  ]
}

export function layerRect(element: Placed, document: VisualUIDocument, scale: number): DialogueLayerRect {
  return {
    size: [px(element.rect.w * scale), px(element.rect.h * scale)],
    position: visualUIElementPosition(element, document, scale),
  }
}

export function layerTransform(element: VisualUIElement): DialogueLayerTransform {
  const { rotation, flipX, flipY } = resolveVisualUITransform(element)
  return { rotation, flip_x: flipX, flip_y: flipY }
}

/** Returns undefined unless both are finite numbers. */
export function pixelPair(x: unknown, y: unknown, scale: number): V2Pair | undefined {
  const [across, down] = [finite(x, scale), finite(y, scale)]
  return across === undefined || down === undefined ? undefined : [px(across), px(down)]
}

export function rectInsets(outer: VisualUIRect, inner: VisualUIRect, scale: number): SlotPadding {
  // An inner rectangle that sticks out gets 0 on that side, not a negative padding: an inner
  // bottom of 920 against an outer bottom of 900 gives 0.
  const inset = (distance: number) => Math.max(0, distance * scale)
  return {
    top: inset(inner.y - outer.y),
    right: inset(outer.x + outer.w - inner.x - inner.w),
    bottom: inset(outer.y + outer.h - inner.y - inner.h),
    left: inset(inner.x - outer.x),
  }
}

/** All four sides or nothing. */
export function parseInsets(value: unknown, scale: number): SlotPadding | undefined {
  const sides = readRecord(value)
  const [top, right, bottom, left] = ['top', 'right', 'bottom', 'left'].map((side) =>
    nonNegativeFinite(sides[side], scale),
  )
  // The comparison is with undefined because a side of 0 is valid and must be kept.
  if (top === undefined || right === undefined || bottom === undefined || left === undefined) return undefined
  return { top, right, bottom, left }
}
