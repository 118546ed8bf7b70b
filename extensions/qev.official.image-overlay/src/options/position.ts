import { asTrimmedText, clampNumber } from './read'

type Axis = 'x' | 'y'
type Percentages = readonly [x: number, y: number]

export interface OverlayPosition {
  /** The point as the inspector writes it, to a tenth of a percent. */
  position: string
  /** The anchor point, in percent of the view. */
  positionX: number
  positionY: number
}

const CENTER: Percentages = [50, 50]

/** An older form of the parameter, which stored chapters still hold. */
const LEGACY_POSITIONS = new Map<string, Percentages>([
  ['center', CENTER],
  ['top', [50, 10]],
  ['bottom', [50, 90]],
  ['left', [10, 50]],
  ['right', [90, 50]],
])

/** Pixel counts refer to this frame, whatever the game's resolution is. */
const REFERENCE_SIZE_PX: Record<Axis, number> = { x: 1280, y: 720 }

const KEYWORD_PERCENT: Record<string, number> = { left: 0, top: 0, center: 50, right: 100, bottom: 100 }

const PAIR = /^\(([^,]*),(.*)\)$/s
const KEYWORD_FORM = /^(?<keyword>left|top|center|right|bottom)(?:(?<amount>[+-]\d+(?:\.\d+)?)(?<unit>px|%)?)?$/
const PLAIN_FORM = /^(?<amount>-?\d+(?:\.\d+)?)(?<unit>px|%)?$/

/** Whatever cannot be read is the centre. */
export function normalizeImageOverlayPosition(value: unknown): OverlayPosition {
  const text = asTrimmedText(value).toLowerCase()
  const [x, y] = LEGACY_POSITIONS.get(text) ?? parsePair(text) ?? CENTER
  const positionX = clampNumber(x, CENTER[0], 0, 100)
  const positionY = clampNumber(y, CENTER[1], 0, 100)
  return { position: `(${formatPercent(positionX)},${formatPercent(positionY)})`, positionX, positionY }
}

function parsePair(text: string): Percentages | undefined {
  const [, first = '', second = ''] = PAIR.exec(text) ?? []
  const x = normalizeCoordinate(first, 'x')
  const y = normalizeCoordinate(second, 'y')
  return x === undefined || y === undefined ? undefined : [x, y]
}

/** Returns the percentage for a text such as "25%", "320" or "right-64px". */
function normalizeCoordinate(text: string, axis: Axis): number | undefined {
  const trimmed = text.trim()
  const parts = (KEYWORD_FORM.exec(trimmed) ?? PLAIN_FORM.exec(trimmed))?.groups
  if (!parts) return undefined
  const { keyword = '', amount = '0', unit } = parts
  const offset = unit === '%' ? Number(amount) : (Number(amount) / REFERENCE_SIZE_PX[axis]) * 100
  return (KEYWORD_PERCENT[keyword] ?? 0) + offset
}

function formatPercent(percent: number): string {
  return `${Math.round(percent * 10) / 10}%`
}
