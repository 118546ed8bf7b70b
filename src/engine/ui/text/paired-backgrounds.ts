/**
 * Computes which part of the face host's fill lies behind each glyph and writes it to the glyph as
 * custom properties for background size, position and repeat. The host's pair kind decides between
 * a gradient, an image and no shared fill. For an image, its size, position and repeat are read
 * from the host's own custom properties, so these must be set before the glyphs are aligned. Host
 * and glyphs must also be laid out, since everything rests on their measured boxes.
 */
const TYPEWRITER_PAIRED_BACKGROUND_SIZE = '--typewriter-paint-glyph-background-size'
const TYPEWRITER_PAIRED_BACKGROUND_POSITION = '--typewriter-paint-glyph-background-position'
const TYPEWRITER_PAIRED_BACKGROUND_REPEAT = '--typewriter-paint-glyph-background-repeat'

export const TYPEWRITER_FACE_BACKGROUND_IMAGE = '--typewriter-paint-face-background-image'
export const TYPEWRITER_FACE_BACKGROUND_POSITION = '--typewriter-paint-face-background-position'
export const TYPEWRITER_FACE_BACKGROUND_REPEAT = '--typewriter-paint-face-background-repeat'
export const TYPEWRITER_FACE_BACKGROUND_SIZE = '--typewriter-paint-face-background-size'

/**
 * Keywords and pixel lengths do not match, and the reader then takes its fallback for both axes.
 */
const PERCENT_PAIR = /^([+-]?(?:\d+\.?\d*|\.\d+))%\s+([+-]?(?:\d+\.?\d*|\.\d+))%$/
const PERCENT_AUTO = /^([+-]?(?:\d+\.?\d*|\.\d+))%\s+auto$/i

/** In layout pixels, which neither a hidden glyph's transform nor the scale of the UI layer changes. */
interface LayoutBox {
  left: number
  top: number
  width: number
  height: number
}

/** The background of a glyph whose box is given relative to the face host. An empty value is not written. */
type GlyphBackground = (glyph: LayoutBox) => { size: string; position: string; repeat: string }

/** Gives every glyph its own piece of the face host's fill, so that the fill runs on across the glyphs. */
export function alignPairedPaintBackgrounds(faceHost: HTMLElement, glyphs: readonly HTMLElement[]): void {
  const kind = faceHost.dataset.typewriterPaintPair
  // These kinds share no fill across glyphs, so values left from an earlier paint have to go.
  if (kind === 'solid' || kind === 'image-glyph') clearPairedPaintBackgrounds(glyphs)
  if (kind !== 'gradient' && kind !== 'image-text') return

  const host = measure(faceHost)
  // Without a laid-out host there is nothing to align to, and the glyphs keep the values they
  // have.
  if (!(host.width > 0 && host.height > 0)) return
  const backgroundOf = kind === 'gradient' ? gradientBackground(host) : imageBackground(host, faceHost.style)

  // All reads before any write: otherwise every glyph would cost a layout.
  const measured = glyphs.map((glyph) => ({ glyph, box: measure(glyph) }))
  for (const { glyph, box } of measured) {
    // Both boxes are measured from the same origin, so the difference is the glyph's place within
    // the host.
    const { size, position, repeat } = backgroundOf({ ...box, left: box.left - host.left, top: box.top - host.top })
    glyph.style.setProperty(TYPEWRITER_PAIRED_BACKGROUND_SIZE, size)
    glyph.style.setProperty(TYPEWRITER_PAIRED_BACKGROUND_POSITION, position)
    glyph.style.setProperty(TYPEWRITER_PAIRED_BACKGROUND_REPEAT, repeat)
  }
}

export function clearPairedPaintBackgrounds(glyphs: readonly HTMLElement[]): void {
  for (const { style } of glyphs) {
    style.removeProperty(TYPEWRITER_PAIRED_BACKGROUND_SIZE)
    style.removeProperty(TYPEWRITER_PAIRED_BACKGROUND_POSITION)
    style.removeProperty(TYPEWRITER_PAIRED_BACKGROUND_REPEAT)
  }
}

function gradientBackground(host: LayoutBox): GlyphBackground {
  const size = `${formatCssPixel(host.width)} ${formatCssPixel(host.height)}`
  // For a host of 200 by 40 and a glyph at 30, 5, the size is `200px 40px` and the position `-30px
  // -5px`. The empty repeat makes `setProperty` remove one left by an image.
  return (glyph) => ({ size, position: `${formatCssPixel(-glyph.left)} ${formatCssPixel(-glyph.top)}`, repeat: '' })
}

function imageBackground(host: LayoutBox, face: CSSStyleDeclaration): GlyphBackground {
  const [percentX, percentY] = cssPercentPair(face.getPropertyValue(TYPEWRITER_FACE_BACKGROUND_POSITION), 50)
  // Given in pixels, because a percentage on the glyph would refer to the glyph's own box. A host
  // of 200 with `50% auto` gives 100.
  const imageWidth =
    (host.width * cssPercentAutoSize(face.getPropertyValue(TYPEWRITER_FACE_BACKGROUND_SIZE), 100)) / 100
  const repeat = face.getPropertyValue(TYPEWRITER_FACE_BACKGROUND_REPEAT).trim() || 'no-repeat'
  const image = face.getPropertyValue(TYPEWRITER_FACE_BACKGROUND_IMAGE).trim().toLowerCase()
  // A tinted image has two background layers, the tint first, so size, position and repeat each
  // need two values in that order.
  const isTinted = image.startsWith('linear-gradient(') && image.includes('url(')
  const layers = (tint: string, picture: string) => (isTinted ? `${tint}, ${picture}` : picture)

  // A percentage aligns the image with the glyph's box. The correction makes that the host's box, which works
  // without knowing the image's height.
  return (glyph) => {
    // Host 200 wide, glyph 20 wide at 30, position 50%: (200 - 20) * 50 / 100 - 30 = 60, so x is
    // `calc(50% + 60px)`.
    const x = cssPercentPositionWithCorrection(percentX, ((host.width - glyph.width) * percentX) / 100 - glyph.left)
    const y = cssPercentPositionWithCorrection(percentY, ((host.height - glyph.height) * percentY) / 100 - glyph.top)
    return {
      size: layers('100% 100%', `${formatCssPixel(imageWidth)} auto`),
      position: layers('0px 0px', `${x} ${y}`),
      repeat: layers('no-repeat', repeat),
    }
  }
}

function measure(element: HTMLElement): LayoutBox {
  return { ...layoutOffsetPosition(element), width: element.offsetWidth, height: element.offsetHeight }
}

/**
 * Sums the offsets up to the root. What the host and a glyph have in common cancels out when the
 * two are subtracted.
 */
function layoutOffsetPosition(element: HTMLElement): { left: number; top: number } {
  const position = { left: 0, top: 0 }
  for (let at: Element | null = element; at instanceof HTMLElement; at = at.offsetParent) {
    position.left += at.offsetLeft
    position.top += at.offsetTop
  }
  return position
}

function formatCssPixel(value: number): string {
  // `Number` drops trailing zeros: 12.5 becomes "12.500" and then `12.5px`.
  return `${Number(value.toFixed(3))}px`
}

function cssPercentPair(text: string, fallback: number): [number, number] {
  const match = PERCENT_PAIR.exec(text.trim())
  // Without a match the part is undefined, which `Number` turns into NaN, and so the fallback is
  // used.
  const read = (part: string | undefined) => (Number.isFinite(Number(part)) ? Number(part) : fallback)
  return [read(match?.[1]), read(match?.[2])]
}

function cssPercentAutoSize(text: string, fallback: number): number {
  const percent = Number(PERCENT_AUTO.exec(text.trim())?.[1])
  // NaN fails the comparison too, so a missing, zero or negative size takes the fallback.
  return percent > 0 ? percent : fallback
}

function cssPercentPositionWithCorrection(percent: number, correctionPx: number): string {
  const magnitude = Math.abs(correctionPx)
  // Anything smaller would round to 0px at three decimals. The sign is written apart because
  // `calc` needs an operator between spaces: -12.5 gives `calc(50% - 12.5px)`.
  if (magnitude < 0.0005) return `${percent}%`
  return `calc(${percent}% ${correctionPx < 0 ? '-' : '+'} ${formatCssPixel(magnitude)})`
}
