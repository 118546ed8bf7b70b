// The dialogue boxes of the themes that are written out here. A project can take one as settings of the box
// (`dialogueBoxOf`) or as a document of layers (`dialogue-documents.ts`), and both must look the same.
import { keysOf } from '@engine/base/records'
import type { DialogueBoxConfig, SlotTextStylesV1 } from '@engine/types/slot-styles'
import { HANDWRITING_FONT, HANDWRITING_FONT_STACK, type ThemeFont } from './fonts'
import { CHARACTER_INTERVAL_MS, SUBTITLE_FONT_STACK } from './manifests'

/**
 * The `sharp` look builds its font stack from `family`, so the name is written only once. The
 * stack goes on to system fonts, which take over where this file has not loaded.
 */
export const SMILEY_FONT: ThemeFont = {
  id: 'smiley-sans-oblique',
  family: 'Smiley Sans',
  weight: 700,
  file: 'assets/fonts/SmileySans-Oblique.woff2',
  origin: 'studio-bundled',
}

/**
 * Offsets and blur are plain pixel numbers. `cssLength` adds the unit when the CSS is written.
 */
interface GlyphShadow {
  offsetX: number
  offsetY: number
  blur: number
  color: string
}

/**
 * What the spoken text and the speaker's name have in common. `glyphStyles` turns it into CSS text
 * styles.
 */
export interface GlyphLook {
  fontSize: number
  fontWeight: number
  color: string
  /** Of the font size. A whole number, so that both forms of the spacing come out exactly. */
  spacingPercent: number
  /**
   * In CSS the first shadow of the list is painted on top, so the tight, dark ones come before the
   * wide, faint ones.
   */
  shadows: readonly GlyphShadow[]
}

export interface DialogueLook {
  fontFamily: string
  /**
   * A multiple of the font size, without a unit: 30 px at 1.75 gives lines of 52.5 px. The name
   * has no line height of its own.
   */
  text: GlyphLook & { lineHeight: number }
  name: GlyphLook
  /**
   * The angle is in CSS degrees: with 0 the start colour lies at the bottom, with 180 at the top.
   */
  gradient: { angle: number; startColor: string; endColor: string }
  /**
   * In pixels. `dialogueBoxOf` takes its corners from `decoration.borderRadius` instead, so the
   * two have to agree, as 20 and `20px 20px 0 0` do in `handwritten`.
   */
  radius: number
  /**
   * Whole CSS values, written out as they stand. A key must be in `CSS_OF_DECORATION`, or the look
   * does not compile.
   */
  decoration: Partial<Record<keyof typeof CSS_OF_DECORATION, string>>
  box: { box_size: string; box_position: string }
}

/**
 * The keys also define which decorations a look may have, so an entry added here is allowed in
 * `decoration` at once.
 */
const CSS_OF_DECORATION = { borderTop: 'border-top', borderRadius: 'border-radius', boxShadow: 'box-shadow' } as const

const FULL_WIDTH_BOX = { box_size: '(100%, 220)', box_position: '(center, bottom-220)' }

const shadow = (offsetX: number, offsetY: number, blur: number, color: string): GlyphShadow => ({
  offsetX,
  offsetY,
  blur,
  color,
})

/**
 * Three layers that widen and fade: a blur of 1.5 px at 0.95 keeps the edge crisp, and the last,
 * set off by 1 and 2 px, gives depth.
 */
const HALO = [
  shadow(0, 0, 1.5, 'rgba(0,0,0,0.95)'),
  shadow(0, 0, 3, 'rgba(0,0,0,0.7)'),
  shadow(1, 2, 4, 'rgba(0,0,0,0.6)'),
]
const INK = [shadow(0, 1, 2, 'rgba(0,0,0,0.5)'), shadow(1, 1, 3, 'rgba(0,0,0,0.35)')]
const DUSK = [shadow(0, 1, 3, 'rgba(60,40,30,0.55)'), shadow(0, 2, 6, 'rgba(60,40,30,0.3)')]
/**
 * Four copies without blur, one pixel to each side, draw a hard black edge. `sharp` puts them
 * before its blue glow, so that the glow stays beneath the edge.
 */
const OUTLINE = [shadow(-1, 0, 0, '#000'), shadow(1, 0, 0, '#000'), shadow(0, -1, 0, '#000'), shadow(0, 1, 0, '#000')]

/**
 * `satisfies` checks each entry but keeps the literal keys, from which `WrittenThemeId` is
 * derived. With an annotation as a plain record, that type would widen to `string`.
 */
export const DIALOGUE_LOOKS = {
  cinematic: {
    fontFamily: SUBTITLE_FONT_STACK,
    text: { fontSize: 30, fontWeight: 500, color: '#f3ede2', spacingPercent: 4, lineHeight: 1.75, shadows: HALO },
    name: { fontSize: 34, fontWeight: 600, color: '#ffd88a', spacingPercent: 4, shadows: HALO },
    gradient: { angle: 0, startColor: 'rgba(0,0,0,0.75)', endColor: 'rgba(0,0,0,0.3)' },
    radius: 0,
    decoration: { borderTop: '1px solid rgba(255,255,255,0.12)' },
    box: FULL_WIDTH_BOX,
  },
  literary: {
    fontFamily: HANDWRITING_FONT_STACK,
    text: { fontSize: 28, fontWeight: 400, color: '#fdf6e3', spacingPercent: 6, lineHeight: 1.75, shadows: INK },
    name: { fontSize: 32, fontWeight: 500, color: '#ffcf7a', spacingPercent: 6, shadows: INK },
    gradient: { angle: 180, startColor: 'rgba(43,34,24,0.78)', endColor: 'rgba(35,26,18,0.82)' },
    radius: 0,
    decoration: {
      borderTop: '1px solid rgba(192,148,88,0.35)',
      boxShadow: 'inset 0 0 40px rgba(15,10,5,0.55), inset 0 1px 0 rgba(255,208,140,0.08)',
    },
    box: FULL_WIDTH_BOX,
  },
  sharp: {
    fontFamily: `'${SMILEY_FONT.family}', 'PingFang SC', sans-serif`,
    text: {
      fontSize: 30,
      fontWeight: 700,
      color: '#ffffff',
      spacingPercent: 1,
      lineHeight: 1.6,
      shadows: [...OUTLINE, shadow(0, 0, 10, 'rgba(120,180,255,0.5)')],
    },
    name: {
      fontSize: 36,
      fontWeight: 800,
      color: '#9ee7ff',
      spacingPercent: 3,
      shadows: [...OUTLINE, shadow(0, 0, 12, 'rgba(120,180,255,0.7)')],
    },
    gradient: { angle: 180, startColor: 'rgba(8,12,22,0.9)', endColor: 'rgba(14,20,34,0.92)' },
    radius: 0,
    decoration: {
      borderTop: '1px solid rgba(120,180,255,0.55)',
      boxShadow: 'inset 0 1px 0 rgba(120,180,255,0.25), 0 0 24px rgba(120,180,255,0.18)',
    },
    box: FULL_WIDTH_BOX,
  },
  handwritten: {
    fontFamily: `'${HANDWRITING_FONT.family}', 'PingFang SC', sans-serif`,
    text: { fontSize: 28, fontWeight: 400, color: '#fff8f0', spacingPercent: 5, lineHeight: 1.8, shadows: DUSK },
    name: { fontSize: 32, fontWeight: 500, color: '#ffb3c6', spacingPercent: 5, shadows: DUSK },
    gradient: { angle: 180, startColor: 'rgba(90,62,48,0.72)', endColor: 'rgba(70,46,34,0.78)' },
    radius: 20,
    decoration: {
      borderRadius: '20px 20px 0 0',
      boxShadow: '0 -4px 18px rgba(60,40,30,0.25), inset 0 1px 0 rgba(255,245,230,0.1)',
    },
    box: { box_size: '(96%, 220)', box_position: '(center, bottom-230)' },
  },
} as const satisfies Record<string, DialogueLook>
export type WrittenThemeId = keyof typeof DIALOGUE_LOOKS

/**
 * Flattens a look into box settings. The gradient and the decorations become one CSS string, while
 * the box size and position go beside it unchanged.
 */
export function dialogueBoxOf({ fontFamily, text, name, gradient, decoration, box }: DialogueLook): DialogueBoxConfig {
  const { angle, startColor, endColor } = gradient
  // `cinematic` comes out as `background: linear-gradient(0deg, rgba(0,0,0,0.75) 0%,
  // rgba(0,0,0,0.3) 100%); border-top: 1px solid rgba(255,255,255,0.12);`. Each part ends in its
  // own semicolon, because only spaces are put between them.
  const css = [
    `background: linear-gradient(${angle}deg, ${startColor} 0%, ${endColor} 100%);`,
    ...keysOf(decoration).map((key) => `${CSS_OF_DECORATION[key]}: ${decoration[key]};`),
  ].join(' ')
  return {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      dialogue: {
        text_styles: { fontFamily, ...glyphStyles(text), lineHeight: text.lineHeight },
        background: { css, ...box },
      },
      name_card: { text_styles: { fontFamily, ...glyphStyles(name) } },
    },
  }
}

/**
 * Line height is not taken over, so the caller adds it for the spoken text. `INK` becomes `0 1px
 * 2px rgba(0,0,0,0.5), 1px 1px 3px rgba(0,0,0,0.35)`, and a spacing of 4 percent becomes `0.04em`.
 */
function glyphStyles({ fontSize, fontWeight, color, spacingPercent, shadows }: GlyphLook): SlotTextStylesV1 {
  return {
    fontSize,
    fontWeight,
    color,
    textShadow: shadows
      .map(({ offsetX, offsetY, blur, color }) => `${[offsetX, offsetY, blur].map(cssLength).join(' ')} ${color}`)
      .join(', '),
    letterSpacing: `${spacingPercent / 100}em`,
  }
}

/**
 * Zero goes without a unit, and fractions and negative numbers keep theirs: 1.5 gives `1.5px` and
 * -1 gives `-1px`.
 */
function cssLength(px: number): string {
  return px === 0 ? '0' : `${px}px`
}
