import { segmentGraphemes } from './graphemes'
import { normalizeDialogueTextMotionIterations } from './reveal-options'
import { isAtomicRevealElement } from './text-nodes'
import './styles/motion.css'

export const DIALOGUE_INLINE_SHAKE_SELECTOR = '[data-dialogue-inline-motion="shake"]'

const GLYPH_ATTRIBUTE = 'data-dialogue-inline-motion-glyph'
const ITERATIONS_ATTRIBUTE = 'data-dialogue-inline-motion-iterations'
/** The style sheet has this many phases, so that neighbours do not shake in step. */
const SEED_COUNT = 8

export function findDialogueInlineShakeHost(node: Node): Element | null {
  const element = node instanceof Element ? node : node.parentElement
  return element?.closest(DIALOGUE_INLINE_SHAKE_SELECTOR) ?? null
}

/** Without a count the glyphs shake without end. */
export function readDialogueInlineShakeIterations(host: Element | null | undefined): number | undefined {
  const written = host?.getAttribute(ITERATIONS_ATTRIBUTE) ?? ''
  return /^\d+$/.test(written) ? normalizeDialogueTextMotionIterations(written) : undefined
}

export function createDialogueInlineMotionGlyph(
  owner: Document,
  content: string | Node,
  glyphIndex: number,
  iterations?: number,
): HTMLSpanElement {
  const glyph = owner.createElement('span')
  glyph.setAttribute(GLYPH_ATTRIBUTE, 'shake')
  glyph.setAttribute('data-dialogue-motion-seed', String(glyphIndex % SEED_COUNT))
  if (iterations !== undefined) {
    glyph.setAttribute(ITERATIONS_ATTRIBUTE, String(iterations))
    glyph.style.setProperty('animation-iteration-count', String(iterations))
  }
  glyph.append(content)
  return glyph
}

/** Turns the content of the shake spans in a completed text into shaking glyphs, in place. */
export function wrapCompletedDialogueInlineMotionGlyphs(root: Element | DocumentFragment): void {
  let glyphCount = 0

  const wrapChildren = (parent: Element, iterations: number | undefined) => {
    const shaking = (content: string | Node) =>
      createDialogueInlineMotionGlyph(parent.ownerDocument, content, glyphCount++, iterations)

    for (const child of [...parent.childNodes]) {
      if (child instanceof Text) {
        child.replaceWith(...segmentGraphemes(child.data).map((text) => (/^\s$/.test(text) ? text : shaking(text))))
      } else if (isAtomicRevealElement(child)) {
        const next = child.nextSibling
        parent.insertBefore(shaking(child), next)
      } else if (child instanceof Element && !child.hasAttribute(GLYPH_ATTRIBUTE)) {
        wrapChildren(child, iterations)
      }
    }
  }

  const isHost = root instanceof Element && root.matches(DIALOGUE_INLINE_SHAKE_SELECTOR)
  for (const host of isHost ? [root] : root.querySelectorAll(DIALOGUE_INLINE_SHAKE_SELECTOR)) {
    wrapChildren(host, readDialogueInlineShakeIterations(host))
  }
}
