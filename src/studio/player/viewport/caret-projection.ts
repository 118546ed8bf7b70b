/*
 * Turns a caret, given in a field's own layout pixels, into a box on the page. The CSS rotation,
 * scale, zoom and transform of the field and its ancestors are multiplied into one matrix, which
 * supplies only size and direction. The position comes from the field's measured box, with which
 * the mapped field is lined up.
 */
import { selfAndAncestors } from './element-tree'
import { type Box, boxAt, enclosing, shifted } from './geometry'

const CARET_WIDTH_PX = 1
const DEGREES_PER_UNIT: Record<string, number> = { deg: 1, rad: 180 / Math.PI, turn: 360, grad: 0.9 }

/** Maps a caret from the field's own unscaled pixels onto the page. Under a 3D transform, the field stands for it. */
export function projectCaret(field: HTMLElement, fieldBox: Box, x: number, y: number, lineHeight: number): Box {
  const { offsetWidth: width, offsetHeight: height } = field
  if (typeof DOMMatrix === 'undefined' || width <= 0 || height <= 0) {
    // The layout size ignores transforms and the measured box includes them, so their ratio is the
    // scale: 100 px laid out and 50 px measured give 0.5.
    const scaleX = width > 0 ? (fieldBox.right - fieldBox.left) / width : 1
    const scaleY = height > 0 ? (fieldBox.bottom - fieldBox.top) / height : 1
    return boxAt(
      { x: fieldBox.left + x * scaleX, y: fieldBox.top + y * scaleY },
      { width: CARET_WIDTH_PX * scaleX, height: lineHeight * scaleY },
    )
  }
  const matrix = pageMatrix(field)
  if (!matrix) return fieldBox
  const mappedField = mapBox(matrix, boxAt({ x: 0, y: 0 }, { width, height }))
  const mappedCaret = mapBox(matrix, boxAt({ x, y }, { width: CARET_WIDTH_PX, height: lineHeight }))
  // Both boxes are mapped about the same origin, so one shift puts both in place. At scale 2, with
  // a field box starting at left 50, a caret at x 10 maps to 20 and lands at 70.
  return shifted(mappedCaret, fieldBox.left - mappedField.left, fieldBox.top - mappedField.top)
}

/** Without the translation: where the field lies is known from its box. */
function mapBox({ a, b, c, d }: DOMMatrix, { left, top, right, bottom }: Box): Box {
  const corner = (x: number, y: number) => boxAt({ x: a * x + c * y, y: b * x + d * y }, { width: 0, height: 0 })
  return enclosing([corner(left, top), corner(right, top), corner(left, bottom), corner(right, bottom)])
}

function pageMatrix(field: Element): DOMMatrix | undefined {
  const matrix = new DOMMatrix()
  for (const element of selfAndAncestors(field)) {
    const own = ownMatrix(getComputedStyle(element))
    if (!own) return undefined
    // The walk goes outwards from the field, so an ancestor's matrix has to come on the left to
    // act after those inside it.
    matrix.preMultiplySelf(own)
  }
  return matrix.is2D ? matrix : undefined
}

function ownMatrix(style: CSSStyleDeclaration): DOMMatrix | undefined {
  const degrees = readDegrees(style.rotate)
  const [scaleX = 1, scaleY = scaleX, scaleZ = 1] = readScaleFactors(style.scale)
  if (Number.isNaN(degrees + scaleX + scaleY) || scaleZ !== 1) return undefined
  const zoom = Number(style.zoom)
  return new DOMMatrix()
    .rotate(degrees)
    .scale(scaleX, scaleY)
    .scale(Number.isFinite(zoom) && zoom > 0 ? zoom : 1)
    .multiply(new DOMMatrix(style.transform))
}

function readScaleFactors(scale: string | undefined): number[] {
  if (!scale || scale === 'none') return []
  return scale.split(/\s+/).map((factor) => (factor.endsWith('%') ? Number(factor.slice(0, -1)) / 100 : Number(factor)))
}

/** NaN for a rotation out of the screen's plane. */
function readDegrees(rotate: string | undefined): number {
  if (!rotate || rotate === 'none') return 0
  // "z 45deg" gives 45 and "0.5turn" gives 180. "x 45deg" does not match, so the amount is
  // undefined and the result NaN.
  const [, amount, unit = ''] = /^(?:z )?(\S+?)(deg|grad|rad|turn)$/.exec(rotate) ?? []
  return Number(amount) * (DEGREES_PER_UNIT[unit] ?? Number.NaN)
}
