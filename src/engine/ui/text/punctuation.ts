import { breaksBetweenCharacters, segmentGraphemes } from './graphemes'
import { scanSourceControls } from './source-controls'
import { createSpan, isAtomicRevealElement } from './text-nodes'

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
  start: [Node, number]
  end: [Node, number]
  undivided: Element | null | undefined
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
    if (opening.length + closing.length > 0) wrap(opening.at(-1) ?? piece, closing.at(-1) ?? piece)
    index -= opening.length
  }
}

function piecesBelow(parent: Node): Piece[] {
  const undivided = parent instanceof Element ? parent.closest(UNDIVIDED_SELECTOR) : null
  return [...parent.childNodes].flatMap((node, index): Piece[] => {
    if (node instanceof Text) return piecesOfRun(node, undivided)
    const isAtomic = isAtomicRevealElement(node)
    if (!isAtomic && node.hasChildNodes()) return piecesBelow(node)
    return [{ kind: isAtomic ? 'ideograph' : 'other', start: [parent, index], end: [parent, index + 1], undivided }]
  })
}

function piecesOfRun(run: Text, undivided: Element | null): Piece[] {
  const controls = scanSourceControls(run.data)
  let offset = 0
  return segmentGraphemes(run.data).map((text) => {
    const from = offset
    offset += text.length
    const isControl = controls.some(({ start, end }) => start <= from && from < end)
    return { kind: isControl ? 'other' : kindOf(text), start: [run, from], end: [run, offset], undivided }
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

function wrap({ start }: Piece, { end }: Piece): void {
  const range = new Range()
  range.setStart(...start)
  range.setEnd(...end)
  const cluster = createSpan(CLUSTER_CLASS)
  cluster.append(range.extractContents())
  range.insertNode(cluster)
}
