/*
 * Turns the loosely typed style that an author gave a row state into checked, scaled values.
 * Numbers are clamped in the author's units and converted afterwards, so the limits do not depend
 * on the scale. Each helper answers undefined for input it cannot use, and those fields are
 * dropped at the end, which leaves it to the consumer to treat a missing key as not authored.
 */
import { clamp } from '@engine/base/numbers'
import { dropAbsent } from '@engine/base/records'
import { readLooseNumber, readNumeric, readRecord, readTrimmed } from '@engine/content/read'
import { formatNumber, px } from '../../text/paint/css-values'

/**
 * In unscaled pixels. At scale 2 a padding side can therefore reach 2000px.
 */
const MAX_LENGTH = 1000

/** How a paragraph row looks in one state. A field is present only when its authored value is usable. */
export interface ParagraphStateStyle {
  /** 0 to 1. */
  opacity?: number
  fontWeight?: number
  fontStyle?: 'italic' | 'normal'
  textDecoration?: 'underline' | 'none'
  backgroundColor?: string
  padding?: string
  borderRadius?: number
  borderColor?: string
  borderWidth?: number
  filter?: string
  transform?: string
}

export function resolveParagraphStateStyle(value: unknown, scale: number): ParagraphStateStyle {
  const style = readRecord(value)
  return dropAbsent<ParagraphStateStyle>({
    opacity: withNumber(style.opacity, 0, 100, (percent) => percent / 100),
    fontWeight: withNumber(style.fontWeight, 100, 900, (weight) => weight),
    fontStyle: byFlag(style.italic, 'italic', 'normal'),
    textDecoration: byFlag(style.underline, 'underline', 'none'),
    backgroundColor: readTrimmed(style.backgroundColor) || undefined,
    padding: paddingCss(style.padding, scale),
    borderRadius: withNumber(style.radius, 0, 512, (radius) => radius * scale),
    borderColor: readTrimmed(style.borderColor) || undefined,
    borderWidth: withNumber(style.borderWidth, 0, 64, (width) => width * scale),
    filter: filterCss(style.filter, scale),
    transform: transformCss(style.transform, scale),
  })
}

/**
 * One numeric side is enough to set all four, in CSS order; the others become 0. At scale 2, a
 * left of 3 gives "0px 0px 0px 6px".
 */
function paddingCss(value: unknown, scale: number): string | undefined {
  const { top, right, bottom, left } = readRecord(value)
  const sides = [top, right, bottom, left]
  if (!sides.some(isNumeric)) return undefined
  return sides.map((side) => px(readLooseNumber(side, 0, 0, MAX_LENGTH) * scale)).join(' ')
}

function filterCss(value: unknown, scale: number): string | undefined {
  const { blur, grayscale, brightness } = readRecord(value)
  return joinFunctions([
    withNumber(blur, 0, 64, (radius) => `blur(${px(radius * scale)})`),
    withNumber(grayscale, 0, 100, (percent) => `grayscale(${formatNumber(percent)}%)`),
    withNumber(brightness, 0, 200, (percent) => `brightness(${formatNumber(percent)}%)`),
  ])
}

function transformCss(value: unknown, scale: number): string | undefined {
  const { x, y, scale: zoom } = readRecord(value)
  // Offsets may be negative, unlike padding.
  const offset = (length: unknown) => px(readLooseNumber(length, 0, -MAX_LENGTH, MAX_LENGTH) * scale)
  // The translation stands before the zoom, so the zoom does not shrink or enlarge the offset.
  return joinFunctions([
    [x, y].some(isNumeric) ? `translate3d(${offset(x)}, ${offset(y)}, 0)` : undefined,
    withNumber(zoom, 0, 400, (percent) => `scale(${formatNumber(percent / 100)})`),
  ])
}

function joinFunctions(functions: (string | undefined)[]): string | undefined {
  // An empty result becomes undefined, so that the field is dropped.
  return functions.filter(Boolean).join(' ') || undefined
}

function isNumeric(value: unknown): boolean {
  return readNumeric(value) !== undefined
}

function withNumber<Result>(value: unknown, min: number, max: number, convert: (number: number) => Result) {
  const number = readNumeric(value)
  // Out of range means clamped, not rejected: a blur of 100 at scale 2 becomes 64 and then 128px.
  return number === undefined ? undefined : convert(clamp(number, min, max))
}

function byFlag<const On, const Off>(flag: unknown, on: On, off: Off): On | Off | undefined {
  // An authored false is kept as the off value, which can undo an inherited style; a missing flag
  // sets nothing.
  if (typeof flag !== 'boolean') return undefined
  return flag ? on : off
}
