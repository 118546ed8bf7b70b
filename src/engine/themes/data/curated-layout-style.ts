import { cssUrl } from '@engine/ui/text/paint/css-values'
import { CURATED_SHELL_DESIGNS, type CuratedShellThemeId, curatedAssetPath } from './curated-shell-designs'

type CustomProperties = Record<`--${string}`, string>

/** 40 % opacity. */
const CARD_ALPHA_HEX = '66'
const BASE_FONT_UNITS = 18

/** For the root of a curated layout. "--unit" is one design unit, so the layout scales with its container's width. */
export function curatedShellLayoutStyle(themeId: CuratedShellThemeId): CustomProperties {
  const { ink, paper, muted, line, accent, onAccent, wash, content } = CURATED_SHELL_DESIGNS[themeId]
  const [, , contentWidth] = content
  return {
    '--ink': ink,
    '--paper': paper,
    '--card': `${paper}${CARD_ALPHA_HEX}`,
    '--muted': muted,
    '--line': line,
    '--accent': accent,
    '--on': onAccent,
    '--wash': wash,
    '--unit': `${100 / contentWidth}cqw`,
    '--font': `${(BASE_FONT_UNITS * 100) / contentWidth}cqw`,
  }
}

/** The layout style, with the picture that the cells are cut from when the design has one. */
export function materialStyle(themeId: CuratedShellThemeId, resolveAsset: (path: string) => string): CustomProperties {
  const style = curatedShellLayoutStyle(themeId)
  const { dialogue } = CURATED_SHELL_DESIGNS[themeId]
  return dialogue ? { ...style, '--ticket-art': cssUrl(resolveAsset(curatedAssetPath(dialogue))) } : style
}
