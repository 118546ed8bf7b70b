import { alignPairedPaintBackgrounds, clearPairedPaintBackgrounds } from './paired-backgrounds'
import { createSpan } from './text-nodes'
import './styles/paired-paint.css'

// Painted text is a face (the fill) over an effect (outline and shadows). Paired, every glyph carries both layers
// itself, so that they fade in as one and an outline never shows through its half-transparent fill.

const TYPEWRITER_PAINT_FACE_HOST_SELECTOR = '[data-typewriter-paint-face-host]'
const TYPEWRITER_PAINT_EFFECT_HOST_SELECTOR = '[data-typewriter-paint-effect-host]'

export const EMOJI_FACE_CLASS = 'typewriter-char-emoji'

const COLOR_EMOJI = /\p{Emoji_Presentation}|\uFE0F/u
const GROUP_ATTRIBUTE = 'data-typewriter-paint-group'
const FACE_ATTRIBUTE = 'data-typewriter-paint-face'
const EFFECT_ATTRIBUTE = 'data-typewriter-paint-effect'

export function paintFaceHost(host: HTMLElement): HTMLElement | null {
  return host.closest<HTMLElement>(TYPEWRITER_PAINT_FACE_HOST_SELECTOR)
}

/** The face host, when the paint layer asks for pairing and the mirror is that layer's own effect host. */
export function pairableFaceHost(host: HTMLElement, mirror: HTMLElement | null): HTMLElement | null {
  const faceHost = paintFaceHost(host)
  const canPair = faceHost?.dataset.typewriterPaintPair && mirror?.matches(TYPEWRITER_PAINT_EFFECT_HOST_SELECTOR)
  return canPair ? faceHost : null
}

/** May be repeated: glyphs gain or lose their effect layer as the face host now says. */
export function pairGlyphs(faceHost: HTMLElement, glyphs: readonly HTMLElement[]): void {
  const hasEffect = faceHost.hasAttribute('data-typewriter-paint-has-effect')
  for (const glyph of glyphs) {
    const face = layerOf(glyph, FACE_ATTRIBUTE) ?? wrapInFace(glyph)
    const effect = layerOf(glyph, EFFECT_ATTRIBUTE)
    if (!hasEffect) effect?.remove()
    else if (!effect) glyph.prepend(createEffectLayer(face))
    glyph.setAttribute(GROUP_ATTRIBUTE, '')
  }
  alignPairedPaintBackgrounds(faceHost, glyphs)
}

export function unpairGlyphs(glyphs: readonly HTMLElement[]): void {
  for (const glyph of glyphs) {
    const face = layerOf(glyph, FACE_ATTRIBUTE)
    if (face) glyph.replaceChildren(...face.childNodes)
    glyph.removeAttribute(GROUP_ATTRIBUTE)
  }
  clearPairedPaintBackgrounds(glyphs)
}

function layerOf(glyph: HTMLElement, attribute: string): Element | undefined {
  return [...glyph.children].find((child) => child.hasAttribute(attribute))
}

function wrapInFace(glyph: HTMLElement): Element {
  const face = createSpan('typewriter-char-face')
  face.setAttribute(FACE_ATTRIBUTE, '')
  if (COLOR_EMOJI.test(glyph.textContent)) face.classList.add(EMOJI_FACE_CLASS)
  face.append(...glyph.childNodes)
  return glyph.appendChild(face)
}

function createEffectLayer(face: Element): Element {
  const effect = createSpan('typewriter-char-effect')
  effect.setAttribute(EFFECT_ATTRIBUTE, '')
  effect.setAttribute('aria-hidden', 'true')
  for (const node of face.childNodes) effect.append(node.cloneNode(true))
  return effect
}
