import { readNumeric, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../../document/template-markers'

const ANSWER_ROLE = /-(?:cancel|confirm)$/
const LATIN_LETTER = /[\u0020-\u024f]/
/** The average Latin letter, in units of the font size. A Chinese one fills the whole square. */
const LATIN_LETTER_EM = 0.6
/** What stays free on each side of an answer's text, in units of the font size. */
const PADDING_EM = 0.7
const DEFAULT_FONT_SIZE = 30
/** Smaller, a title would no longer stand out. */
const LEAST_TITLE_SCALE = 0.6
/** In running text, with what its lines leave free at their ends. */
const LATIN_LETTER_IN_LINES_EM = 0.55
const LINE_HEIGHT = 1.6
const LEAST_DESCRIPTION_SCALE = 0.5
const BESIDE_DESCRIPTION = /^input-(?:title|label|field-surface)$/
/** A row whose middle is this close to the dialog's is centred. Any other keeps its right edge. */
const CENTRED_WITHIN = 0.05
/** The least distance to the dialog's left edge. */
const MARGIN = 0.03

/**
 * Widens the answers whose text is longer than their template has room for. The row keeps its gaps, and its middle or
 * right edge.
 */
export function makeRoomForAnswers(
  elements: readonly VisualUIElement[],
  canvasWidth: number,
): readonly VisualUIElement[] {
  const row = elements
    .filter((element) => !element.hidden && ANSWER_ROLE.test(visualUISubTemplateRole(element) ?? ''))
    .sort((a, b) => a.rect.x - b.rect.x)
  const [first] = row
  const last = row.at(-1)
  if (!first || !last) return elements
  const missing = new Map(row.map((element) => [element, Math.max(0, neededWidth(element) - element.rect.w)]))
  const wanted = [...missing.values()].reduce((sum, width) => sum + width, 0)
  if (wanted === 0) return elements

  const middle = (first.rect.x + last.rect.x + last.rect.w) / 2
  const isCentred = Math.abs(middle - canvasWidth / 2) < canvasWidth * CENTRED_WITHIN
  const room = Math.max(0, first.rect.x - canvasWidth * MARGIN) * (isCentred ? 2 : 1)
  const share = Math.min(1, room / wanted)
  let shift = -wanted * share * (isCentred ? 0.5 : 1)
  const widened = new Map<VisualUIElement, VisualUIElement>()
  for (const element of row) {
    const { rect } = element
    const added = (missing.get(element) ?? 0) * share
    widened.set(element, { ...element, rect: { ...rect, x: rect.x + shift, w: rect.w + added } })
    shift += added
  }
  return elements.map((element) => widened.get(element) ?? element)
}

/**
 * Shrinks a title that would take a second line, for which no template has room. One whose CSS forbids the line break
 * may be wider than its box.
 */
export function keepTitleOnOneLine(elements: readonly VisualUIElement[]): readonly VisualUIElement[] {
  return elements.map((element) => {
    const share = element.rect.w / textWidth(element)
    if (share >= 1 || !visualUISubTemplateRole(element)?.endsWith('-title')) return element
    if (readText(element.style?.customCss).includes('nowrap')) return element
    const scale = Math.max(share, LEAST_TITLE_SCALE)
    const { fontSize, letterSpacing } = fontOf(element)
    return { ...element, style: { ...element.style, fontSize: fontSize * scale, letterSpacing: letterSpacing * scale } }
  })
}

/** Shrinks the description of a question that would cover the title above it or the field below. */
export function keepDescriptionClear(elements: readonly VisualUIElement[]): readonly VisualUIElement[] {
  const description = elements.find((element) => visualUISubTemplateRole(element) === 'input-description')
  if (!description) return elements
  const { rect } = description
  const middle = rect.y + rect.h / 2
  const distances = elements
    .filter((element) => !element.hidden && BESIDE_DESCRIPTION.test(visualUISubTemplateRole(element) ?? ''))
    .map(({ rect: { y, h } }) => (y > middle ? y - middle : middle - y - h))
  const room = Math.max(rect.h, Math.min(...distances) * 2)
  const { fontSize, letterSpacing } = fontOf(description)
  const widths = readText(description.props?.text)
    .split('\n')
    .map((line) => textWidth(description, line, LATIN_LETTER_IN_LINES_EM))
  const rowsAt = (scale: number) => widths.reduce((rows, width) => rows + Math.ceil((width * scale) / rect.w), 0)
  // Without what the first line leaves free above its letters, and the last below: two lines fit closely, but they fit.
  const heightAt = (scale: number) => (1 + (rowsAt(scale) - 1) * LINE_HEIGHT) * fontSize * scale
  let scale = 1
  while (scale > LEAST_DESCRIPTION_SCALE && heightAt(scale) > room) scale -= 0.05
  if (scale === 1) return elements
  const style = { ...description.style, fontSize: fontSize * scale, letterSpacing: letterSpacing * scale }
  return elements.map((element) => (element === description ? { ...description, style } : element))
}

function fontOf({ style = {} }: VisualUIElement) {
  return {
    fontSize: readNumeric(style.fontSize) ?? DEFAULT_FONT_SIZE,
    letterSpacing: readNumeric(style.letterSpacing) ?? 0,
  }
}

function neededWidth(element: VisualUIElement): number {
  return textWidth(element) + fontOf(element).fontSize * PADDING_EM * 2
}

function textWidth(
  element: VisualUIElement,
  text = readText(element.props?.text),
  latinLetterEm = LATIN_LETTER_EM,
): number {
  const { fontSize, letterSpacing } = fontOf(element)
  return [...text].reduce(
    (width, letter) => width + letterSpacing + fontSize * (LATIN_LETTER.test(letter) ? latinLetterEm : 1),
    0,
  )
}
