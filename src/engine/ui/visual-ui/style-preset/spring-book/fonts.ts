import { presentMembers } from '@engine/content/members'
import { rewriteCss } from '@engine/themes/data/css-declarations'
import type { VisualUIDocument, VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '../../document/template-markers'
import { SPRING_BOOK_FONT_LATIN_SERIF, SPRING_BOOK_FONT_SANS, SPRING_BOOK_FONT_SERIF } from '../../styles/font-stacks'

export const PAPER_SERIF = '"Source Han Serif CN", "Noto Serif CJK SC", STSong, SimSun, serif'
/** For numerals, dates and Latin lines. */
export const LATIN_SERIF = "Georgia, 'Times New Roman', serif"
/** For small, widely spaced capitals. */
export const EDITORIAL_SANS = "'Avenir Next', 'Helvetica Neue', Arial, sans-serif"
/** Has the glyphs that stand for icons, such as "×" and "♪". */
export const ICON_FONT = 'Arial, sans-serif'

/** The stacks that a spring-book page may use. Every other one gives way to the paper serif. */
const OWN_STACKS: ReadonlySet<unknown> = new Set([
  PAPER_SERIF,
  LATIN_SERIF,
  EDITORIAL_SANS,
  ICON_FONT,
  SPRING_BOOK_FONT_SANS,
  SPRING_BOOK_FONT_SERIF,
  SPRING_BOOK_FONT_LATIN_SERIF,
])

const TEXTLESS_TYPES: ReadonlySet<string> = new Set([
  'rect',
  'line',
  'image',
  'group',
  'switch',
  'background-mask',
  'cg-album',
  'dialogue-backdrop',
  'dialogue-portrait',
  'dialogue-wait-cursor',
])

/** With `skipTemplates`, the templates of widgets keep the fonts that they have. */
export function normalizeSpringBookElementFonts(
  element: VisualUIElement,
  { skipTemplates = false } = {},
): VisualUIElement {
  if (skipTemplates && visualUISubTemplateKind(element) !== null) return element
  const style = withOwnFonts(element)
  const children = element.children?.map((child) => normalizeSpringBookElementFonts(child, { skipTemplates }))
  return { ...element, ...(style && { style }), ...(children && { children }) }
}

/** Widgets' templates are left out: each is normalised when it is built, and an edited one is its author's. */
export function normalizeSpringBookFonts(document: VisualUIDocument): VisualUIDocument {
  const elements = document.elements.map((root) => normalizeSpringBookElementFonts(root, { skipTemplates: true }))
  return { ...document, elements }
}

function withOwnFonts({ type, style }: VisualUIElement): VisualUIStyle | undefined {
  const css = style?.customCss
  const ownCss = typeof css === 'string' ? withoutFontFamilies(css) : css
  const isReplaced = !TEXTLESS_TYPES.has(type) && !OWN_STACKS.has(style?.fontFamily)
  if (ownCss === css && !isReplaced) return style
  return presentMembers({
    ...style,
    ...(isReplaced && { fontFamily: PAPER_SERIF }),
    customCss: ownCss || undefined,
  })
}

function withoutFontFamilies(css: string): string {
  if (!/font-family/i.test(css)) return css
  return rewriteCss(css, ({ text, property }) => (property?.toLowerCase() === 'font-family' ? undefined : text)).trim()
}
