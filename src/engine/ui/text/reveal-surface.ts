import { DIALOGUE_INLINE_SHAKE_SELECTOR } from './inline-shake'
import { EMOJI_FACE_CLASS, paintFaceHost, pairableFaceHost, pairGlyphs, unpairGlyphs } from './paired-paint'
import {
  activateRevealHost,
  applyRevealStyles,
  destroyRevealHost,
  isTypewriterRevealTransition,
  markRevealHostComplete,
  type RevealLook,
  setCompletedHostState,
  syncRevealHostState,
} from './reveal-host'
import {
  type DialogueRevealProgram,
  GLYPH_ATTRIBUTE,
  INLINE_BACKGROUND_CLASS,
  SEGMENT_ATTRIBUTE,
} from './reveal-program'

/** Marks what belongs to the host alone, such as a wait cursor at the end of the text. */
const DECORATION_SELECTOR = '[data-typewriter-decoration]'
/** Text that a gradient or an image drawn by the host does not reach: it is transformed, or has a background. */
const LOSES_HOST_FILL_SELECTOR = `i, ${DIALOGUE_INLINE_SHAKE_SELECTOR}, .${INLINE_BACKGROUND_CLASS}-padded`
/** An emoji is the reverse case: only its glyph element keeps the fill off it. */
const NEEDS_GLYPHS_SELECTOR = `${LOSES_HOST_FILL_SELECTOR}, .${EMOJI_FACE_CLASS}`
/** A wait within one of these parts it in two boxes, of which the completed form makes a single one. */
const BOXED_PER_SEGMENT_SELECTOR = `i, button, .${INLINE_BACKGROUND_CLASS}-padded`
/** Glyphs that are no boxes of their own have nowhere to lay an effect under their face. */
const FLOWING_SELECTOR = '.typewriter-flowing'
const PAIRED_ATTRIBUTE = 'data-typewriter-paint-paired'

/**
 * The elements a typewriter draws into: the host, and the mirror that shows the same text as outline and shadows.
 * The mirror either holds a copy that is revealed in step, or stays empty while the glyphs are paired.
 */
export class RevealSurface {
  private mirror: HTMLElement | null
  private content: DialogueRevealProgram | 'completed' | null = null
  private mirrorGlyphs: ArrayLike<Element> = []
  private mirrorSegments: ArrayLike<Element> = []
  private pairedFaceHost: HTMLElement | null = null

  constructor(
    private host: HTMLElement,
    mirror: HTMLElement | null,
  ) {
    this.mirror = mirror === host ? null : mirror
  }

  get program(): DialogueRevealProgram | null {
    return this.content === 'completed' ? null : this.content
  }

  get isPaired(): boolean {
    return this.pairedFaceHost !== null
  }

  /** Whether the completed form would look the same as the glyph elements. */
  get canCompact(): boolean {
    const pair = paintFaceHost(this.host)?.dataset.typewriterPaintPair
    if (!this.program || pair === 'image-glyph' || this.host.querySelector(`.${INLINE_BACKGROUND_CLASS}`)) return false
    if (this.program.segments.length > 1 && this.host.querySelector(BOXED_PER_SEGMENT_SELECTOR)) return false
    return !(this.isPaired && pair !== 'solid' && this.host.querySelector(NEEDS_GLYPHS_SELECTOR))
  }

  showProgram(program: DialogueRevealProgram, look: RevealLook): void {
    this.setPairedFaceHost(null)
    this.content = program
    activateRevealHost(this.host)
    applyRevealStyles(this.host, look)
    this.host.replaceChildren(program.fragment)
    this.reconcile()
  }

  showCompleted(fragment: DocumentFragment): void {
    this.setPairedFaceHost(null)
    this.content = 'completed'
    setCompletedHostState(this.host)
    this.host.replaceChildren(fragment)
    this.rebuildMirror()
  }

  clear(): void {
    this.setPairedFaceHost(null)
    this.content = null
    destroyRevealHost(this.host)
    this.clearMirror()
  }

  applyLook(look: RevealLook): void {
    for (const host of this.hosts) applyRevealStyles(host, look)
  }

  /** A transition needs a style to start from; without this the first glyph of a line would appear without its fade. */
  flushHiddenStyle(): void {
    const first = this.program?.glyphs[0]
    if (first) getComputedStyle(first).getPropertyValue('opacity')
  }

  revealGlyph(index: number): void {
    this.program?.glyphs[index]?.classList.add('typewriter-char-visible')
    this.mirrorGlyphs[index]?.classList.add('typewriter-char-visible')
  }

  /** Every glyph of the segment is revealed, though the last ones may still be fading in. */
  markSegmentRevealed(index: number): void {
    this.markSegment(index, 'typewriter-segment-revealed')
  }

  /** Shows the segment's glyphs at once. */
  markSegmentComplete(index: number): void {
    this.markSegment(index, 'typewriter-segment-complete')
  }

  markComplete(): void {
    for (const host of this.hosts) markRevealHostComplete(host)
  }

  runningRevealTransitions(): Animation[] {
    return this.hosts
      .flatMap((host) => host.getAnimations?.({ subtree: true }) ?? [])
      .filter((animation) => animation.playState === 'running' && isGlyphTransition(animation))
  }

  /** The elements move, so a running reveal goes on where it was. */
  setHost(host: HTMLElement): void {
    if (host === this.mirror) this.setMirror(null)
    if (host !== this.host) {
      syncRevealHostState(this.host, host)
      host.replaceChildren(...this.host.childNodes)
      destroyRevealHost(this.host)
      this.host = host
    }
    if (this.program) this.reconcile()
  }

  setMirror(element: HTMLElement | null): void {
    const mirror = element === this.host ? null : element
    if (mirror === this.mirror) return
    this.clearMirror()
    this.mirror = mirror
    if (this.content) this.reconcile()
  }

  private get hosts(): HTMLElement[] {
    return this.mirror ? [this.host, this.mirror] : [this.host]
  }

  private markSegment(index: number, className: string): void {
    this.program?.segments[index]?.element.classList.add(className)
    this.mirrorSegments[index]?.classList.add(className)
  }

  private reconcile(): void {
    const glyphs = this.program?.glyphs
    const faceHost = glyphs ? pairableFaceHost(this.host, this.mirror) : null
    if (glyphs && this.isPaired && !faceHost) unpairGlyphs(glyphs)
    this.setPairedFaceHost(faceHost)
    this.rebuildMirror()
    if (glyphs && faceHost) pairGlyphs(faceHost, glyphs)
  }

  private setPairedFaceHost(faceHost: HTMLElement | null): void {
    this.pairedFaceHost?.removeAttribute(PAIRED_ATTRIBUTE)
    this.pairedFaceHost = faceHost
    faceHost?.setAttribute(PAIRED_ATTRIBUTE, '')
  }

  private rebuildMirror(): void {
    const { host, mirror } = this
    if (!mirror) return
    const carriesEffects = this.isPaired && !host.querySelector(FLOWING_SELECTOR)
    mirror.replaceChildren(...(carriesEffects ? [] : Array.from(host.childNodes, (node) => node.cloneNode(true))))
    for (const decoration of mirror.querySelectorAll(DECORATION_SELECTOR)) decoration.remove()
    this.mirrorGlyphs = mirror.querySelectorAll(`[${GLYPH_ATTRIBUTE}]`)
    this.mirrorSegments = mirror.querySelectorAll(`[${SEGMENT_ATTRIBUTE}]`)
    syncRevealHostState(host, mirror)
  }

  private clearMirror(): void {
    if (this.mirror) destroyRevealHost(this.mirror)
    this.mirrorGlyphs = []
    this.mirrorSegments = []
  }
}

function isGlyphTransition(animation: Animation): boolean {
  const target = animation.effect instanceof KeyframeEffect ? animation.effect.target : null
  return isTypewriterRevealTransition(animation) && (target?.hasAttribute(GLYPH_ATTRIBUTE) ?? false)
}
