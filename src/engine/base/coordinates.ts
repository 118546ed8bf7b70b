export interface Point {
  x: number
  y: number
}

export interface Size {
  width: number
  height: number
}

export type Rect = Point & Size

/** Which of a string's two values: "left" is the first (horizontal), "right" the second (vertical). */
type CoordinateRole = 'left' | 'right'

const NUMBER = String.raw`[\d.%]+(?:px)?`
const KEYWORD = 'left|center|top|bottom'
const OFFSET = `[+-]${NUMBER}`

function pairPattern(base: string): RegExp {
  const value = `(?:${base}|${KEYWORD})(?:${OFFSET})?`
  return new RegExp(String.raw`^\s*\(\s*(${value})\s*,\s*(${value})\s*\)\s*$`, 'i')
}

const POINT_PATTERN = pairPattern(`-?${NUMBER}`)
const SIZE_PATTERN = pairPattern(NUMBER)
const VALUE_PATTERN = new RegExp(`^(-?${NUMBER}|${KEYWORD})(${OFFSET})?$`, 'i')

/** Fractions of "px" and "%" bases are dropped; projects are laid out against exactly that. */
function resolveBase(base: string, extent: number, referenceExtent: number): number {
  if (base.endsWith('px')) return integerPart(base)
  if (base.endsWith('%')) return (integerPart(base) / 100) * extent
  switch (base.toLowerCase()) {
    case 'center':
      return (extent - referenceExtent) / 2
    case 'left':
    case 'top':
      return 0
    case 'bottom':
      return extent
    default:
      return Number(base)
  }
}

function integerPart(text: string): number {
  return Math.trunc(Number.parseFloat(text))
}

function resolveOffset(offset: string | undefined, extent: number): number {
  if (offset === undefined) return 0
  const amount = Number.parseFloat(offset)
  return offset.endsWith('%') ? (amount / 100) * extent : amount
}

/** Styles keep the two values of a coordinate string apart. */
export function pairV2ToString([first, second]: readonly [string, string]): string {
  return `(${first}, ${second})`
}

/** A coordinate string such as "(center, 100%-20px)". Construction checks its shape; numbers are read on use. */
export class QEVUnits {
  readonly leftPart: string
  readonly rightPart: string

  constructor(
    readonly pairStrings: string,
    shape: RegExp,
    readonly referenceSize?: Size,
  ) {
    const [, left, right] = shape.exec(pairStrings) ?? []
    if (left === undefined || right === undefined) throw new Error('Invalid coordinate string format.')
    this.leftPart = left
    this.rightPart = right
  }

  parseValue(value: string, extent: number, role: CoordinateRole): number {
    const [, base, offset] = VALUE_PATTERN.exec(value) ?? []
    const referenceExtent = (role === 'left' ? this.referenceSize?.width : this.referenceSize?.height) ?? 0
    const pixels =
      base === undefined ? Number.NaN : resolveBase(base, extent, referenceExtent) + resolveOffset(offset, extent)
    if (Number.isNaN(pixels)) throw new Error('Invalid value format.')
    return pixels
  }

  calc(width: number, height: number): { left: number; right: number } {
    return {
      left: this.parseValue(this.leftPart, width, 'left'),
      right: this.parseValue(this.rightPart, height, 'right'),
    }
  }
}

export class QEVPoint extends QEVUnits {
  /** With the size of the thing being placed, "center" centres that thing instead of its corner. */
  constructor(text: string, referenceSize?: Size) {
    super(text, POINT_PATTERN, referenceSize)
  }

  transform(width: number, height: number): Point {
    const { left, right } = this.calc(width, height)
    return { x: left, y: right }
  }
}

export class QEVSize extends QEVUnits {
  constructor(text: string) {
    super(text, SIZE_PATTERN)
  }

  transform(width: number, height: number): Size {
    const { left, right } = this.calc(width, height)
    return { width: left, height: right }
  }
}
