/*
 * Finds the caret's box, for when a field is too large to be shown whole. An editable element is
 * measured through the selection, an input or textarea by laying out its text again in a hidden
 * copy. A range's rectangle is already in page pixels, while positions worked out from the copy or
 * from padding still go through `projectCaret`.
 */
import type { Point } from '@engine/base/coordinates'
import { clamp } from '@engine/base/numbers'
import { projectCaret } from './caret-projection'
import type { Box } from './geometry'

type TextField = HTMLInputElement | HTMLTextAreaElement

const NORMAL_LINE_HEIGHT = 1.2
const FALLBACK_LINE_HEIGHT_PX = 16
const ZERO_WIDTH_SPACE = '\u200b'
const MIRRORED_STYLES = `font-family font-size font-weight font-style font-variant font-stretch line-height
  letter-spacing word-spacing text-transform text-indent text-align direction tab-size
  padding-top padding-right padding-bottom padding-left word-break overflow-wrap`.split(/\s+/)
const MIRROR_CSS = `position: fixed; left: 0; top: 0; visibility: hidden; box-sizing: border-box; margin: 0; border: 0;
  min-width: 0; max-width: none; min-height: 0; max-height: none; overflow: visible`

/** Where the caret is on the page; the whole field when that cannot be told. */
export function getPlayerInputFocusRect(field: HTMLElement, fieldBox: Box): Box {
  if (field.isContentEditable) return editableCaret(field, fieldBox)
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return fieldBox
  const style = getComputedStyle(field)
  // The caret is at the end of the selection that moves: with 2 to 7 selected backward, it is at
  // 2. Input types without a text selection, such as email and number, give null.
  const index = field.selectionDirection === 'backward' ? field.selectionStart : field.selectionEnd
  if (index === null || field.clientWidth <= 0 || style.writingMode !== 'horizontal-tb') return fieldBox

  const lineHeight = lineHeightOf(style)
  const inText = measureInMirror(field, style, index)
  // The mirror knows nothing of scrolling. A caret 500 px into the text of a field scrolled by 350
  // px is seen at 150, and one scrolled out of sight is held at the nearest edge.
  const x = clamp(inText.x - field.scrollLeft, 0, field.clientWidth)
  const y = clamp(inText.y - field.scrollTop, 0, Math.max(0, field.clientHeight - lineHeight))
  // The measures so far start inside the border, but the projection counts from the field's outer
  // edge, so the border is added.
  return projectCaret(field, fieldBox, x + field.clientLeft, y + field.clientTop, lineHeight)
}

function editableCaret(field: HTMLElement, fieldBox: Box): Box {
  const selection = selectionAround(field)
  if (selection?.focusNode && selection.rangeCount > 0 && field.contains(selection.focusNode)) {
    const range = document.createRange()
    range.setStart(selection.focusNode, selection.focusOffset)
    range.collapse(true)
    const caret = range.getBoundingClientRect()
    // A collapsed range may have an empty rectangle, for instance in an element without text, so
    // zero height means that the place is unknown.
    if (caret.height > 0) return caret
  }
  // The padding corner is the caret's place only while the field is empty. With text in it, the
  // whole field is the honest answer.
  if (field.textContent?.replaceAll(ZERO_WIDTH_SPACE, '').trim()) return fieldBox
  const style = getComputedStyle(field)
  const x = field.clientLeft + (Number.parseFloat(style.paddingLeft) || 0)
  const y = field.clientTop + (Number.parseFloat(style.paddingTop) || 0)
  return projectCaret(field, fieldBox, x, y, lineHeightOf(style))
}

/** Some browsers keep a selection of its own for each shadow root. */
function selectionAround(field: HTMLElement): Selection | null {
  const root: Node & { getSelection?(): Selection | null } = field.getRootNode()
  return root.getSelection?.() ?? document.getSelection()
}

/** A text field does not tell where its caret is, so its text is laid out once more in a hidden twin. */
function measureInMirror(field: TextField, style: CSSStyleDeclaration, index: number): Point {
  const mirror = document.createElement('div')
  mirror.style.cssText = `${MIRROR_CSS}; width: ${field.clientWidth}px`
  for (const name of MIRRORED_STYLES) mirror.style.setProperty(name, style.getPropertyValue(name))
  const wraps = field instanceof HTMLTextAreaElement && field.wrap !== 'off'
  mirror.style.whiteSpace = wraps ? style.whiteSpace || 'pre-wrap' : 'pre'

  // One dot for each unit of the value's length, so that `index` still points to the same place.
  const text = field.type === 'password' ? '•'.repeat(field.value.length) : field.value
  // Destructuring a string takes a whole code point, so an emoji after the caret is not cut in
  // half. At the end of the text, the zero-width space gives the marker something to lay out.
  const [next = ZERO_WIDTH_SPACE] = text.slice(index)
  const marker = document.createElement('span')
  marker.textContent = next
  mirror.append(text.slice(0, index), marker)
  // Outside the stage, whose mutations request another pass while a keyboard is open. Inside it,
  // measuring would set off the next measuring.
  document.body.append(mirror)
  try {
    const origin = mirror.getBoundingClientRect()
    const { left, top } = marker.getBoundingClientRect()
    return { x: left - origin.left, y: top - origin.top }
  } finally {
    mirror.remove()
  }
}

function lineHeightOf({ lineHeight, fontSize }: CSSStyleDeclaration): number {
  // "normal" parses to NaN, which falls through to the font size: 20px gives 24.
  return Number.parseFloat(lineHeight) || Number.parseFloat(fontSize) * NORMAL_LINE_HEIGHT || FALLBACK_LINE_HEIGHT_PX
}
