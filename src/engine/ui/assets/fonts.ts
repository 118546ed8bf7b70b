import { getOrCreate } from '@engine/base/maps'
import { reloadRuntimeFontsCss } from './font-sheet'
import { withAssetTimeout } from './timeout'

export interface VisualUIFontNeed {
  /** A `font` shorthand. */
  css: string
  /** The characters that must be drawable in it. */
  text: string
}

const MAX_REMEMBERED_SHORTHANDS = 256

/** What is known about one font set. Asking the set itself is slow, and screens ask about the same glyphs often. */
class FontSetRecord {
  private readonly drawable = new Map<string, Set<string>>()
  private readonly loads = new Map<string, Promise<unknown>>()
  private lastSize: number

  constructor(private readonly fontSet: FontFaceSet) {
    this.lastSize = fontSet.size
    fontSet.addEventListener('loading', () => this.forgetGlyphs())
  }

  forgetGlyphs(): void {
    this.drawable.clear()
  }

  isDrawable({ css, text }: VisualUIFontNeed): boolean {
    if (this.fontSet.size !== this.lastSize) this.forgetGlyphs()
    this.lastSize = this.fontSet.size
    const known = this.drawable.get(css)
    const missing = [...text].filter((character) => !known?.has(character))
    if (missing.length === 0) return true
    if (!checkFont(this.fontSet, css, missing.join(''))) return false
    if (!known && this.drawable.size >= MAX_REMEMBERED_SHORTHANDS) this.forgetGlyphs()
    this.drawable.set(css, new Set([...(known ?? []), ...missing]))
    return true
  }

  load({ css, text }: VisualUIFontNeed): Promise<unknown> {
    const key = `${css}\0${text}`
    return getOrCreate(this.loads, key, () => {
      const loaded = Promise.resolve().then(() => this.fontSet.load(css, text))
      return withAssetTimeout(loaded, `Visual UI font timed out: ${css}`).finally(() => this.loads.delete(key))
    })
  }
}

/** Fonts are the page's, so all its engines and screens share what is known about them. */
const records = new WeakMap<FontFaceSet, FontSetRecord>()

function recordOf(fontSet: FontFaceSet): FontSetRecord {
  return getOrCreate(records, fontSet, () => new FontSetRecord(fontSet))
}

export function pageFontSet(): FontFaceSet | undefined {
  return globalThis.document?.fonts
}

/** Undefined when the page cannot parse the shorthand. */
function checkFont(fontSet: FontFaceSet, css: string, text: string): boolean | undefined {
  try {
    return fontSet.check(css, text)
  } catch {
    return undefined
  }
}

/** False for a family such as `inherit`, `var(--x)` or an unquoted `Rounded 1c`, which no load can make ready. */
export function isLoadableFont({ css }: VisualUIFontNeed): boolean {
  const fontSet = pageFontSet()
  return !fontSet || checkFont(fontSet, css, '') !== undefined
}

export function fontsReady(needs: readonly VisualUIFontNeed[], fontSet = pageFontSet()): boolean {
  return !fontSet || needs.every((need) => recordOf(fontSet).isDrawable(need))
}

/** Requests for one need share a load. A failure is not remembered here, but see `renewFontFaces`. */
export async function loadFont(need: VisualUIFontNeed): Promise<void> {
  const fontSet = pageFontSet()
  if (fontSet && !fontsReady([need], fontSet)) await recordOf(fontSet).load(need)
}

/** Gives the project's fonts that failed another chance. Never rejects. */
export async function renewFontFaces(): Promise<void> {
  await reloadRuntimeFontsCss()
  // The new faces are unloaded, and as many as the old ones, so nothing else would notice the change.
  const fontSet = pageFontSet()
  if (fontSet) recordOf(fontSet).forgetGlyphs()
}
