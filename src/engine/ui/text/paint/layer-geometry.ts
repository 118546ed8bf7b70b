import { type Point, pairV2ToString, QEVPoint, QEVSize, type Rect, type Size } from '@engine/base/coordinates'
import { positiveOr } from '@engine/base/numbers'
import { readLooseNumber, readStrictNumber } from '@engine/content/read'
import type { DialogueLayerRect, DialogueLayerTransform, SlotPadding, V2Pair } from '@engine/types/slot-styles'
import type { DialogueAnchor } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import { formatNumber, px } from './css-values'

const KEYWORD_PERCENT: Record<string, number> = { left: 0, top: 0, center: 50, right: 100, bottom: 100 }
const KEYWORD_UNIT = /^(left|top|center|right|bottom)(?:\s*([+-])\s*(\d+\.?\d*|\.\d+)(px|%)?)?$/
const PLAIN_NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)$/

/** Returns undefined for a rectangle that cannot be read. The layer then takes its usual place. */
export function resolveDialogueLayerRect(rect: DialogueLayerRect | null | undefined, viewport: Size): Rect | undefined {
  if (!rect) return undefined
  try {
    const size = new QEVSize(pairV2ToString(rect.size)).transform(viewport.width, viewport.height)
    const position = new QEVPoint(pairV2ToString(rect.position), size).transform(viewport.width, viewport.height)
    const resolved = { ...position, ...size }
    return Object.values(resolved).every(Number.isFinite) && size.width >= 0 && size.height >= 0 ? resolved : undefined
  } catch {
    return undefined
  }
}

export function dialogueLayerRectStyle(rect: Rect | undefined): CSSProperties | undefined {
  return rect && { position: 'absolute', left: rect.x, top: rect.y, width: rect.width, height: rect.height }
}

/** The pair in pixels, percentages being of the box; no offset when it cannot be read. */
export function resolveOffsetPair(offset: V2Pair | undefined, box: Size): Point {
  try {
    return offset ? new QEVPoint(pairV2ToString(offset)).transform(box.width, box.height) : { x: 0, y: 0 }
  } catch {
    return { x: 0, y: 0 }
  }
}

/** 0, 0.5 or 1 along each axis. */
export function anchorFractions(anchor: DialogueAnchor): Point {
  return {
    x: anchor.endsWith('left') ? 0 : anchor.endsWith('right') ? 1 : 0.5,
    y: anchor.startsWith('top') ? 0 : anchor.startsWith('bottom') ? 1 : 0.5,
  }
}

/** The top-left corner of a child whose anchor point lies on the same point of its parent, moved by the offset. */
export function anchoredPosition(anchor: DialogueAnchor, child: Size, parent: Rect, offset: Point): Point {
  const { x, y } = anchorFractions(anchor)
  return {
    x: parent.x + x * (parent.width - child.width) + offset.x,
    y: parent.y + y * (parent.height - child.height) + offset.y,
  }
}

/** Degrees from -180 up to, but without, 180; 0 for what is no number. */
export function normalizeRotation(value: unknown): number {
  const degrees = readLooseNumber(value, 0)
  return degrees - 360 * Math.floor((degrees + 180) / 360) || 0
}

/** Written as `rotate` and `scale`, which leaves `transform` to the layer's enter and exit motion. */
export function dialogueLayerTransformStyle(
  transform: Partial<DialogueLayerTransform> | null | undefined,
  transformOrigin = 'center',
): CSSProperties | undefined {
  const rotation = normalizeRotation(transform?.rotation)
  const flipX = transform?.flip_x === true
  const flipY = transform?.flip_y === true
  if (rotation === 0 && !flipX && !flipY) return undefined
  return { rotate: `${formatNumber(rotation)}deg`, scale: `${flipX ? -1 : 1} ${flipY ? -1 : 1}`, transformOrigin }
}

/** The centre of what the padding leaves of the box. */
export function dialogueTextLayerTransformOrigin(box: Size, padding: Partial<SlotPadding> | undefined): string {
  const centre = (length: number, start: number | undefined, end: number | undefined) => {
    const extent = positiveOr(length, 0)
    const before = readStrictNumber(start, 0, 0, extent)
    const after = readStrictNumber(end, 0, 0, extent - before)
    return px((before + extent - after) / 2)
  }
  return `${centre(box.width, padding?.left, padding?.right)} ${centre(box.height, padding?.top, padding?.bottom)}`
}

/** One coordinate component, such as "center+20", as a CSS position. */
export function singleUnitToCss(unit: string): string {
  const text = unit.trim()
  if (PLAIN_NUMBER.test(text)) return text === '0' ? text : `${text}px`
  const [, keyword, sign, amount, suffix = 'px'] = KEYWORD_UNIT.exec(text.toLowerCase()) ?? []
  if (!keyword) return text
  return sign ? `calc(${KEYWORD_PERCENT[keyword]}% ${sign} ${amount}${suffix})` : keyword
}
