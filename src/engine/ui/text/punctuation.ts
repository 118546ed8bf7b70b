import { breaksBetweenCharacters, segmentGraphemes, segmentWords, shouldKeepWordTogether } from './graphemes'
import { scanSourceControls } from './source-controls'
import { createSpan, flowClass, isAtomicRevealElement, WORD_CLASS } from './text-nodes'

const CLUSTER_CLASS = 'typewriter-cluster'

const CLOSING_MARK = /^[\p{Pe}\p{Pf}、。，．：；！？…‥～・,.:;!?]$/u
const OPENING_MARK = /^[\p{Ps}\p{Pi}]$/u
/** A longer run of marks may break after all: it could be wider than the row. */
const MOST_MARKS = 4
/** Cut in two, these would look or act as two. */
const UNDIVIDED_SELECTOR = '.dialogue-hyperlink, [style*="background"]'

/** A character, a picture or a ruby. What is "other" lets no mark hold on to it. */
interface Piece {
  kind: 'opening' | 'closing' | 'ideograph' | 'other'
  /** Empty for a control or an element. */
  text: string
  start: [Node, number]
  end: [Node, number]
  undivided: Element | null | undefined
}

/**
 * A word may be styled in part, or apart from the comma after it. As no row may begin in its middle, a span around it
 * all makes it one word again. Like `keepMarksWithNeighbours`, this needs the controls.
 */
export function joinPartedWords(root: DocumentFragment): void {
  if (root.childElementCount === 0) return
  const wordClass = WORD_CLASS + flowClass(root)
  const pieces = piecesBelow(root)
  while (pieces.length > 0) {
    const stretch = pieces.splice(lastStretchStart(pieces))
    for (const word of segmentWords(stretch.map(({ text }) => text).join('')).reverse()) {
      const last = stretch.at(-1)
      let first: Piece | undefined
      for (let left = word.segment.length; left > 0; left -= first?.text.length ?? left) first = stretch.pop()
      if (first && last && first.start[0] !== last.start[0] && shouldKeepWordTogether(word)) {
        wrap(first, last, wordClass)
      }
    }
  }
}

/** Text goes together up to a control or an element, and up to a mark that opens something new. */
function lastStretchStart(pieces: readonly Piece[]): number {
  const start = pieces.findLastIndex(({ kind, text }, index) => {
    const before = pieces[index - 1]
    return !text || !before?.text || (kind === 'opening' && before.kind !== 'opening')
  })
  return Math.max(start, 0)
}

/**
 * No row may begin with a closing mark or end with an opening one. The browser cannot see to that, because every glyph
 * is a box of its own, so each mark is put in one unbreakable span with its neighbour. Words of other scripts take
 * their marks along already. Call it on markup that still has its controls: both forms of a text then break alike.
 */
export function keepMarksWithNeighbours(root: DocumentFragment): void {
  const pieces = piecesBelow(root)
  // From the back, so that the offsets still to be used stay valid.
  for (let index = pieces.length - 1; index >= 0; index--) {
    const piece = pieces[index]
    if (piece?.kind === 'opening' && pieces[index - 1]?.kind !== 'opening') beginRunAt(piece)
    if (piece?.kind !== 'ideograph') continue
    const opening = marksBeside(pieces, index, 'opening')
    const closing = marksBeside(pieces, index, 'closing')
    if (opening.length + closing.length > 0) wrap(opening.at(-1) ?? piece, closing.at(-1) ?? piece, CLUSTER_CLASS)
    index -= opening.length
  }
}

function piecesBelow(parent: Node): Piece[] {
  const undivided = parent instanceof Element ? parent.closest(UNDIVIDED_SELECTOR) : null
  return [...parent.childNodes].flatMap((node, index): Piece[] => {
    if (node instanceof Text) return piecesOfRun(node, undivided)
    const isAtomic = isAtomicRevealElement(node)
    if (!isAtomic && node.hasChildNodes()) return piecesBelow(node)
    return [
      { kind: isAtomic ? 'ideograph' : 'other', text: '', start: [parent, index], end: [parent, index + 1], undivided },
    ]
  })
}

function piecesOfRun(run: Text, undivided: Element | null): Piece[] {
  const controls = scanSourceControls(run.data)
  let offset = 0
  return segmentGraphemes(run.data).map((text) => {
    const from = offset
    offset += text.length
    const isControl = controls.some(({ start, end }) => start <= from && from < end)
    const character = isControl ? { kind: 'other' as const, text: '' } : { kind: kindOf(text), text }
    return { ...character, start: [run, from], end: [run, offset], undivided }
  })
}

function kindOf(text: string): Piece['kind'] {
  if (CLOSING_MARK.test(text)) return 'closing'
  if (OPENING_MARK.test(text)) return 'opening'
  return breaksBetweenCharacters(text) || text === 'ー' || text === '—' ? 'ideograph' : 'other'
}

/** Nearest first. */
function marksBeside(pieces: readonly Piece[], index: number, kind: 'opening' | 'closing'): Piece[] {
  const marks: Piece[] = []
  const step = kind === 'opening' ? -1 : 1
  while (marks.length < MOST_MARKS) {
    const next = pieces[index + step * (marks.length + 1)]
    if (next?.kind !== kind || next.undivided !== pieces[index]?.undivided) break
    marks.push(next)
  }
  return marks
}

/** A mark that opens a word of another script goes with that word only when it begins a run of text. */
function beginRunAt({ start: [node, offset] }: Piece): void {
  if (node instanceof Text && breaksBetweenCharacters(node.data.slice(0, offset))) node.splitText(offset)
}

function wrap({ start }: Piece, { end }: Piece, className: string): void {
  const range = new Range()
  range.setStart(...start)
  range.setEnd(...end)
  // An element that lies wholly within is taken along. Cutting it would leave an empty one behind.
  const { commonAncestorContainer: top } = range
  while (range.startContainer !== top && range.startOffset === 0) range.setStartBefore(range.startContainer)
  while (range.endContainer !== top && range.endOffset === lengthOf(range.endContainer)) {
    range.setEndAfter(range.endContainer)
  }
  if (undividedAround(range.startContainer) !== undividedAround(range.endContainer)) return
  const span = createSpan(className)
  span.append(range.extractContents())
  range.insertNode(span)
  // A range follows every later change of its nodes until it is collected. Thousands would hold a long text up.
  range.setStart(document, 0)
  range.collapse(true)
}

function lengthOf(node: Node): number {
  return node instanceof Text ? node.length : node.childNodes.length
}

function undividedAround(node: Node): Element | null {
  return (node instanceof Element ? node : node.parentElement)?.closest(UNDIVIDED_SELECTOR) ?? null
}
