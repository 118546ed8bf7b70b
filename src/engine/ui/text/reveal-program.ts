/*
 * Compiles the markup of a line into hidden glyph elements, grouped in segments that end at waits,
 * together with the controls to carry out between glyphs. The parsed source is first adjusted for
 * line breaking, then walked in document order and copied piece by piece into the current segment.
 * Glyph indexes tie everything together: segments and controls are expressed as counts of the
 * glyphs built so far, so each piece of text must be added before the control that follows it.
 * Playback later steps through glyphs and controls with running indexes.
 */
import { segmentGraphemes, segmentWords, shouldKeepWordTogether } from './graphemes'
import {
  createDialogueInlineMotionGlyph,
  findDialogueInlineShakeHost,
  readDialogueInlineShakeIterations,
} from './inline-shake'
import { joinPartedWords, keepMarksWithNeighbours } from './punctuation'
import { type DialogueSourceControl, removeSourceControls, scanSourceControls } from './source-controls'
import { createSpan, flowClass, isAtomicRevealElement, readMarkup, WORD_CLASS } from './text-nodes'
import './styles/markup.css'
import './styles/reveal.css'

export const GLYPH_ATTRIBUTE = 'data-typewriter-glyph'
export const SEGMENT_ATTRIBUTE = 'data-typewriter-segment'
export const INLINE_BACKGROUND_CLASS = 'typewriter-inline-background'

const PADDING_PROPERTIES = ['padding', 'padding-top', 'padding-right', 'padding-bottom', 'padding-left']

/** The glyphs between two waits. */
interface DialogueRevealSegment {
  index: number
  startGlyphIndex: number
  /** Exclusive. */
  endGlyphIndex: number
  element: HTMLElement
}

export interface DialogueRevealControl {
  /** How many glyphs precede the control. */
  glyphIndex: number
  /**
   * A wait carries the index of the segment it closes, not of the one it opens.
   */
  segmentIndex: number
  control: DialogueSourceControl
}

export interface DialogueRevealProgram {
  /** The segments' elements and nothing else. */
  fragment: DocumentFragment
  glyphs: HTMLElement[]
  /** Kept apart from the elements, whose text doubles once they carry an effect layer. */
  glyphTexts: string[]
  /**
   * In text order, as playback goes through them with a single index that only moves forward.
   */
  controls: DialogueRevealControl[]
  /**
   * One more than there are waits, since the last segment has no wait to end it.
   */
  segments: DialogueRevealSegment[]
}

/** Builds every element of a line ahead, hidden but in its final place, so that revealing never changes the layout. */
export function compileDialogueRevealProgram(markup: string): DialogueRevealProgram {
  const source = readMarkup(markup)
  // Both adjustments change the source itself, so they have to be done before the builder copies
  // from it.
  joinPartedWords(source)
  keepMarksWithNeighbours(source)
  const builder = new ProgramBuilder(flowClass(source))
  builder.addChildrenOf(source)
  return builder.program
}

class ProgramBuilder {
  readonly program: DialogueRevealProgram = {
    fragment: document.createDocumentFragment(),
    glyphs: [],
    glyphTexts: [],
    controls: [],
    segments: [],
  }

  /** The current segment's copies of source elements: one that straddles a wait is copied into each side. */
  private readonly copies = new Map<Node, Node>()
  /**
   * Field initialisers run in order, so this must stay below `program` and `copies`, which
   * `openSegment` uses.
   */
  private segment = this.openSegment()

  constructor(private readonly flow: string) {}

  addChildrenOf(parent: Node): void {
    for (const node of parent.childNodes) {
      if (node instanceof Text) this.addTextRun(node.data, parent)
      else if (!(node instanceof Element)) continue
      else if (isAtomicRevealElement(node)) this.addAtomicGlyph(node, parent)
      else if (node.hasChildNodes()) this.addChildrenOf(node)
      else this.copyOf(parent).appendChild(node.cloneNode())
    }
  }

  private openSegment(): DialogueRevealSegment {
    const { fragment, glyphs, segments } = this.program
    const element = fragment.appendChild(createSpan('typewriter-segment'))
    const segment = { index: segments.length, startGlyphIndex: glyphs.length, endGlyphIndex: glyphs.length, element }
    element.setAttribute(SEGMENT_ATTRIBUTE, String(segment.index))
    segments.push(segment)
    // Forgetting the copies makes the next text build its surrounding elements again inside the
    // new segment. In "[b]a[wait]b[/b]" each side gets a bold element of its own.
    this.copies.clear()
    return segment
  }

  private copyOf(source: Node): Node {
    // A node without a parent is the root of the source, and the segment's own element stands in
    // for it.
    if (!source.parentNode) return this.segment.element
    const known = this.copies.get(source)
    if (known) return known

    // The recursion copies missing ancestors first, and each clone is shallow, so the children
    // arrive only as they are built.
    const copy = this.copyOf(source.parentNode).appendChild(source.cloneNode())
    if (hasInlineBackground(copy)) handBackgroundToReveal(copy)
    this.copies.set(source, copy)
    return copy
  }

  private addTextRun(text: string, parent: Node): void {
    let cursor = 0
    for (const { start, end, control } of scanSourceControls(text)) {
      // A control that starts within one already taken is skipped, or its text would be handled
      // twice.
      if (start < cursor) continue
      this.addText(text.slice(cursor, start), parent)
      // In "a[wait=20]b" the wait is recorded with glyph index 1 in segment 0, and only then does
      // segment 1 open, starting at glyph 1.
      this.program.controls.push({ glyphIndex: this.program.glyphs.length, segmentIndex: this.segment.index, control })
      if (control.type === 'wait') this.segment = this.openSegment()
      cursor = end
    }
    this.addText(text.slice(cursor), parent)
  }

  private addText(text: string, parent: Node): void {
    for (const word of segmentWords(text)) {
      const copy = this.copyOf(parent)
      // The wrapper holds the glyphs of one word together, as each of them is an element of its
      // own.
      const target = shouldKeepWordTogether(word) ? copy.appendChild(createSpan(WORD_CLASS + this.flow)) : copy
      for (const grapheme of segmentGraphemes(word.segment)) {
        if (grapheme === ' ') this.addSpace(parent, target)
        else this.addGlyph(document.createTextNode(grapheme), parent, target)
      }
    }
  }

  /** There is no place within one glyph for a control to act, and its tag must not be left to be read. */
  private addAtomicGlyph(element: Element, parent: Node): void {
    this.addGlyph(removeSourceControls(element.cloneNode(true)), parent, this.copyOf(parent))
  }

  /** A space takes no reveal time, except where a background has to grow under it. */
  private addSpace(parent: Node, target: Node): void {
    // In "a b" the space is plain text and the glyphs are "a" and "b"; on a background it becomes
    // a third glyph with an interval of its own.
    const space = document.createTextNode(' ')
    if (isInsideInlineBackground(parent)) this.appendGlyph('typewriter-char typewriter-char-space', space, target)
    else target.appendChild(space)
  }

  private addGlyph(content: Node, parent: Node, target: Node): void {
    // The search starts from the source node, whose ancestors are complete.
    const shakeHost = findDialogueInlineShakeHost(parent)
    const index = this.program.glyphs.length
    const shown = shakeHost
      ? createDialogueInlineMotionGlyph(document, content, index, readDialogueInlineShakeIterations(shakeHost))
      : content
    this.appendGlyph('typewriter-char', shown, target)
  }

  private appendGlyph(className: string, content: Node, target: Node): void {
    const { glyphs, glyphTexts } = this.program
    const glyph = target.appendChild(createSpan(className + this.flow))
    // The mirror's glyphs are collected by this attribute and addressed by their position in the
    // document, so glyphs must be appended in reveal order.
    glyph.setAttribute(GLYPH_ATTRIBUTE, String(glyphs.length))
    glyph.appendChild(content)
    glyphTexts.push(content.textContent ?? '')
    // `push` returns the new length, which is just the exclusive end: after the glyph with index 2
    // it is 3.
    this.segment.endGlyphIndex = glyphs.push(glyph)
  }
}

function hasInlineBackground(node: Node): node is HTMLElement {
  return node instanceof HTMLElement && node.style.backgroundColor !== ''
}

function isInsideInlineBackground(node: Node | null): boolean {
  return node !== null && (hasInlineBackground(node) || isInsideInlineBackground(node.parentNode))
}

/** The style sheet draws the colour only where text has been revealed. */
function handBackgroundToReveal(element: HTMLElement): void {
  const { style } = element
  // The shorthand reads as empty when only some sides are set, so each side is asked as well.
  const isPadded = PADDING_PROPERTIES.some((property) => style.getPropertyValue(property) !== '')
  // The class also affects whether a finished line may be replaced by its completed form: the
  // unpadded one rules that out.
  element.classList.add(isPadded ? `${INLINE_BACKGROUND_CLASS}-padded` : INLINE_BACKGROUND_CLASS)
  style.setProperty('--typewriter-inline-background', style.backgroundColor)
}
