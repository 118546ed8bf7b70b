import { contrastRatio, parseCssColor, type Rgb } from '@engine/base/css-color'
import { readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { DEFAULT_VISUAL_UI_TEXT_COLOR } from '@engine/ui/visual-ui/styles/text-style'
import { withChildren } from '../data/document-tools'
import { readableText } from '../data/readable-text'
import type { ShellPalette } from '../data/shell-recipe'
import { colorWithSourceAlpha } from './palette-colors'

/** What WCAG asks of large text. */
const LEAST_CONTRAST = 3
/** A fainter fill shows more of what lies behind it than of its own colour. */
const LEAST_ALPHA = 0.5
const TEXTLESS_TYPES = ['rect', 'line', 'image', 'group', 'background-mask']

/** The fill on which a text stands, as the author chose it and in the theme. */
interface Ground {
  authored: Rgb
  themed: Rgb
  /** The same as `themed`, as the style has it. */
  fill: string
}

/**
 * A palette has fewer colours than an author, so that a text and its ground can get the same. Text that could be read
 * before, and no longer can, takes the palette's text colour for the ground. `themed` are the same elements, recoloured.
 */
export function keepTextLegible(
  authored: readonly VisualUIElement[],
  themed: readonly VisualUIElement[],
  palette: ShellPalette,
  around?: Ground,
): VisualUIElement[] {
  const fills = authored.map((element, index) => fillOf(element, themed[index]))
  return themed.map((element, index) => {
    const original = authored[index]
    if (!original) return element
    // A picture hides what is below it, and its own colours are unknown.
    const below = authored.findLastIndex(
      (other, place) => place < index && (fills[place] || other.type === 'image') && encloses(other, original),
    )
    const ground = fills[index] ?? (below < 0 ? around : fills[below])
    const color = ground && legibleColor(textColorOf(original), textColorOf(element), ground, palette)
    const colored = color ? { ...element, style: { ...element.style, color } } : element
    if (!original.children || !colored.children) return colored
    return withChildren(colored, keepTextLegible(original.children, colored.children, palette, ground))
  })
}

/** Undefined where the text can stay as the theme has it, or nothing is known of its colours. */
function legibleColor(authored: string, themed: string, ground: Ground, palette: ShellPalette): string | undefined {
  const [original, current] = [authored, themed].map(parseCssColor)
  if (!original || !current) return undefined
  if (contrastRatio(original, ground.authored) < LEAST_CONTRAST) return undefined
  if (contrastRatio(current, ground.themed) >= LEAST_CONTRAST) return undefined
  const { accent, onAccent, text } = palette
  const isAccent = ground.fill === accent
  const color = readableText(ground.fill, isAccent ? onAccent : text, [isAccent ? text : onAccent])
  return colorWithSourceAlpha(color, original.alpha)
}

/** Texts and buttons have a colour also where their author chose none. */
function textColorOf({ type, style }: VisualUIElement): string {
  if (TEXTLESS_TYPES.includes(type)) return ''
  return readText(style?.color) || (['text', 'button'].includes(type) ? DEFAULT_VISUAL_UI_TEXT_COLOR : '')
}

function fillOf(authored: VisualUIElement, themed: VisualUIElement | undefined): Ground | undefined {
  const fill = readText(themed?.style?.fill)
  const [original, current] = [parseCssColor(readText(authored.style?.fill)), parseCssColor(fill)]
  if (!original || !current || original.alpha < LEAST_ALPHA) return undefined
  return { authored: original, themed: current, fill }
}

function encloses({ rect: outer, anchor }: VisualUIElement, { rect: inner, anchor: innerAnchor }: VisualUIElement) {
  return (
    anchor === innerAnchor &&
    inner.x >= outer.x &&
    inner.y >= outer.y &&
    inner.x + inner.w <= outer.x + outer.w &&
    inner.y + inner.h <= outer.y + outer.h
  )
}
