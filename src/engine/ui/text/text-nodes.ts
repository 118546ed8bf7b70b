/** Revealed whole, as one glyph; their inside is never split or scanned. */
const ATOMIC_REVEAL_ELEMENTS: ReadonlySet<string> = new Set(['IMG', 'RUBY', 'SVG', 'VIDEO', 'CANVAS'])

export const WORD_CLASS = 'typewriter-word'

/** Hebrew, Arabic and the other scripts that run from right to left. */
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u

export function isAtomicRevealElement(node: Node): boolean {
  return ATOMIC_REVEAL_ELEMENTS.has(node.nodeName.toUpperCase())
}

export function createSpan(className: string, text?: string): HTMLSpanElement {
  const span = document.createElement('span')
  span.className = className
  if (text) span.textContent = text
  return span
}

/**
 * Added to the class of each word and glyph. Boxes of their own would part Arabic letters that join, and turn round the
 * numbers and foreign words of a line that runs from right to left: such a text stays one run of inline elements.
 */
export function flowClass({ textContent }: Node): string {
  return RIGHT_TO_LEFT.test(textContent ?? '') ? ' typewriter-flowing' : ''
}

/** Reads display markup leniently: a stray closing tag is dropped, an open element runs to the end of its parent. */
export function readMarkup(markup: string): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = markup
  return template.content
}

/** Collected ahead, so the caller may replace them as it goes. */
export function textRunsBelow(node: Node, shouldEnter: (node: Node) => boolean = () => true): Text[] {
  if (!shouldEnter(node)) return []
  return [...node.childNodes].flatMap((child) => (child instanceof Text ? [child] : textRunsBelow(child, shouldEnter)))
}
