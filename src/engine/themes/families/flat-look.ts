// What the families that draw flat text on a quiet ground have in common.
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import type { ShellPalette } from '../data/shell-recipe'
import { dress } from './element-patch'

export const CLEAR_CSS =
  'background-image: none; box-shadow: none; filter: none; text-shadow: none; backdrop-filter: none;'

/** Text as the font draws it: one colour, no outline and no shadow. */
export const PLAIN_GLYPHS = { textFill: { type: 'solid' }, textStroke: { width: 0 }, textShadows: [] }

/** Nothing is painted behind or around the element. */
export const BARE_BOX = { fill: 'transparent', borderWidth: 0, radius: 0, backdropBlur: 0 }

export function flatStyle({ text }: ShellPalette): VisualUIStyle {
  return {
    ...BARE_BOX,
    ...PLAIN_GLYPHS,
    fontFamily: GALGAME_DIALOGUE_FONT,
    fontWeight: 400,
    letterSpacing: 0,
    italic: false,
    rotation: 0,
    textAlign: 'left',
    color: text,
    borderColor: 'transparent',
    customCss: CLEAR_CSS,
  }
}

/** Each rule on a line of its own. Stored pages hold this text, so its blanks may not change. */
export function indentedCss(rules: readonly string[], indent: number): string {
  return rules.map((rule) => `\n${' '.repeat(indent)}${rule}`).join('')
}

export function cssBlock(start: string, rules: readonly string[]): string {
  return `${start}${indentedCss(rules, 6)}\n    `
}

export function selectLook(palette: ShellPalette): { style: VisualUIStyle; props: VisualUIProps } {
  const { surface, text, border, accentMuted } = palette
  return {
    style: { fill: surface, borderColor: border, borderWidth: 1 },
    props: {
      menuFill: surface,
      menuTextColor: text,
      menuHoverFill: accentMuted,
      menuBorderColor: border,
      menuShadowColor: 'transparent',
    },
  }
}

export function switchColors({ surface, border, accent, muted, onAccent }: ShellPalette): VisualUIProps {
  return {
    trackOffFill: muted,
    trackOffBorderColor: border,
    trackOnFill: accent,
    trackOnBorderColor: accent,
    thumbOnFill: onAccent,
    thumbOffFill: surface,
  }
}

export function dressControl(element: VisualUIElement, palette: ShellPalette): VisualUIElement {
  if (element.type === 'select') return dress(element, selectLook(palette))
  if (element.type !== 'switch') return element
  return dress(element, { props: { ...switchColors(palette), transitionMs: 140 } })
}

/** Cards that answer the pointer with the colour of their border alone. */
export function quietCards(accent: string): VisualUIProps {
  return {
    accentColor: accent,
    cardHoverLift: 0,
    cardHoverScale: 1,
    cardHoverShadow: 'none',
    cardHoverBorderColor: accent,
    imageHoverScale: 1,
    imageHoverSaturation: 1,
    imageHoverBrightness: 1,
  }
}

export const SHORT_TRANSITIONS = { cardTransitionMs: 140, imageTransitionMs: 140 }

/** Input dialogs and message boxes tell only a danger by its colour. */
export function dialogProps({ accent, danger }: Pick<ShellPalette, 'accent' | 'danger'>): VisualUIProps {
  return { backgroundImage: '', toneColors: { info: accent, success: accent, warning: accent, danger } }
}

export const NO_CHOICE_IMAGES = { itemImage: '', itemHoverImage: '', itemPressedImage: '', itemDisabledImage: '' }
