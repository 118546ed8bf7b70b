/*
 * Builds the single tabs part of the CG character filter and derives its colours from a theme
 * recipe. The template function supplies the rectangle and the appearance function supplies style
 * and props, which are spread into the same part.
 */
import { readText } from '@engine/content/read'
import { PAGE_LOOKS } from '@engine/themes/data/page-looks'
import { readableText } from '@engine/themes/data/readable-text'
import type { ShellRecipe } from '@engine/themes/data/shell-recipe'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '@engine/themes/data/theme-recipes'
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { CG_CHARACTER_TABS_THEME_BASE_PROP } from '../../document/template-markers'
import { rectOf, type TemplateCanvas, type TemplatePart } from './part'

export interface CGCharacterTabsOptions {
  recipe?: ShellRecipe
  accentColor?: string
  fontFamily?: string
}

/**
 * A recipe in the options replaces the one that the appearance selects, and the appearance then
 * has no effect on the result.
 */
export function cgCharacterTabsAppearance(appearance: VisualUIStylePreset, options: CGCharacterTabsOptions = {}) {
  const { palette, typography } =
    options.recipe ?? PERSONALIZATION_SHELL_THEME_RECIPES[PAGE_LOOKS[appearance].tabsTheme]
  // A blank accent falls back to the palette, but a usable one is passed on untrimmed. The font
  // family falls back only on null or undefined, so an empty string there is kept.
  const accentColor = readText(options.accentColor)
  const accent = accentColor.trim() ? accentColor : palette.accent
  const textOn = (background: string, preferred: string) =>
    readableText(background, preferred, [palette.text, palette.canvas, palette.sunken, palette.onAccent])
  // The members that depend on the theme. They are spread into the result and also stored whole
  // under the theme base marker, so the derived values can still be read after the element's own
  // style or props are edited.
  const base = {
    style: { color: textOn(accent, palette.onAccent), fontFamily: options.fontFamily ?? typography.fontFamily },
    props: {
      inactiveColor: textOn(palette.surface, palette.textMuted),
      hoverColor: textOn(palette.accentMuted, palette.text),
      inactiveFill: palette.surface,
      activeFill: accent,
      hoverFill: palette.accentMuted,
      containerBorderColor: palette.border,
    },
  }
  return {
    style: { ...base.style, fontSize: 16, fontWeight: 500, letterSpacing: 0, radius: 999, textShadows: [] },
    props: {
      variant: 'pill',
      tabs: ['全部', '角色', '其他'],
      activeIndex: 0,
      gap: 8,
      stretch: true,
      barHeight: 36,
      ...base.props,
      hoverOffsetY: 0,
      activeFontWeight: 600,
      transitionMs: 120,
      [CG_CHARACTER_TABS_THEME_BASE_PROP]: base,
    },
  }
}

export function cgCharacterTabsTemplate(
  { width, height }: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options?: CGCharacterTabsOptions,
): TemplatePart[] {
  // Leaves 2 px free on each side: a 400 by 40 canvas gives [2, 2, 396, 36].
  const rect = rectOf([2, 2, width - 4, height - 4])
  return [
    {
      type: 'tabs',
      name: '角色页签',
      role: 'cg-character-tabs',
      rect,
      ...cgCharacterTabsAppearance(appearance, options),
    },
  ]
}
