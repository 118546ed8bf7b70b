// Pages of a smaller game are the default ones with every length made smaller.
import { isRecord } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import type { VisualUIDocument, VisualUIRect } from '@engine/types/visual-ui'
import { memberOf } from '../merge/values'

const DEFAULT_CANVAS_WIDTH = 1920
const ROUNDING_ERROR = 0.01

export function canvasScale({ width }: VisualUIDocument['canvas']): number {
  return width / DEFAULT_CANVAS_WIDTH
}

/** A hairline of a design, made smaller with the canvas, stays a pixel wide, as stored pages hold nothing thinner. */
export function designRect(x: number, y: number, w: number, h: number): VisualUIRect {
  return { x, y, w: Math.max(1, w), h: Math.max(1, h) }
}

/** The default values, with the page's own in place of those that only differ by the scale, rounded or not. */
export function followCanvas<Value>(base: Value, authored: unknown, scale: number): Value
export function followCanvas(base: unknown, authored: unknown, scale: number): unknown {
  if (typeof base === 'number' && typeof authored === 'number') {
    const scaled = base * scale
    const follows = authored === Math.round(scaled) || Math.abs(authored - scaled) < ROUNDING_ERROR
    return follows ? authored : base
  }
  // Templates have canvases of their own.
  if (Array.isArray(base) || !isRecord(base)) return base
  return mapValues(base, (value, key) => followCanvas(value, memberOf(authored, key), scale))
}
