/*
 * Reduces a legacy toolbar element and the page look to the values its drawing needs. Authored
 * values come first and the look fills the gaps, while sizes are held to ranges. The bar's own
 * style is finished here, whereas the state colours are handed on for each button to apply.
 */
import { clamp } from '@engine/base/numbers'
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import type { CSSProperties } from 'react'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../../text/paint/css-values'
import { resolveVisualUIFontFamily } from '../../../styles/element-style'
import { ROUNDED_FONT_SANS, SPRING_BOOK_FONT_SANS } from '../../../styles/font-stacks'
import { toolbarItems } from './actions'

/**
 * Also the default for built-in buttons, which makes their ends fully round at ordinary sizes.
 */
const PILL_RADIUS_PX = 999

/** How a button looks under the pointer and while its mode is on, unless a template button brings its own colours. */
interface StateLook {
  activeBackground: string
  hoverBackground: string
  activeBorder?: string
}

export interface LegacyToolbar extends StateLook {
  look: PageLook
  items: readonly VisualUIToolbarAction[]
  isVertical: boolean
  showLabels: boolean
  accent: string
  color: string
  fontSize: number
  /** Of the built-in buttons, as is `buttonRadius`. */
  letterSpacing: number
  buttonRadius: number
  backgroundUrl: string | undefined
  barStyle: CSSProperties
}

export function readLegacyToolbar(
  el: VisualUIElement,
  look: PageLook,
  resolveAssetUrl: AssetUrlResolver,
): LegacyToolbar {
  const { props = {}, style = {} } = el
  const { isPaper, toolbar } = look
  const accent = readTrimmed(props.accentColor, look.accent)
  const color = readTrimmed(style.color, toolbar.color)
  const fontSize = Math.max(10, readNumeric(style.fontSize) ?? 18)
  const isVertical = props.direction === 'vertical'
  // Clamped before use, because the padding is derived from the gap as well.
  const gap = clamp(readNumeric(props.gap) ?? 0, 0, 48)
  // Resolved ahead of the style because `barSurface` needs to know whether there is a picture.
  const backgroundUrl = resolveSafeAssetUrl(props.bgImage, resolveAssetUrl)
  // The look's own state colours replace the tints as a whole; the two are not mixed key by key.
  // `barSurface` comes last in the bar style and brings keys of its own.
  return {
    look,
    items: toolbarItems(props.items),
    isVertical,
    showLabels: props.showLabels !== false,
    accent,
    color,
    fontSize,
    letterSpacing: readNumeric(style.letterSpacing) ?? toolbar.letterSpacing,
    buttonRadius: clamp(readNumeric(style.radius) ?? PILL_RADIUS_PX, 0, PILL_RADIUS_PX),
    backgroundUrl,
    ...(toolbar.states ?? tintedStates(accent)),
    barStyle: {
      flexDirection: isVertical ? 'column' : 'row',
      justifyContent: props.align === 'start' ? 'flex-start' : props.align === 'end' ? 'flex-end' : 'center',
      gap,
      padding: barPadding({ isVertical, isPaper, gap }),
      overflow: isPaper ? 'visible' : 'hidden',
      color,
      fontSize,
      fontFamily: resolveVisualUIFontFamily(style) ?? (isPaper ? SPRING_BOOK_FONT_SANS : ROUNDED_FONT_SANS),
      ...barSurface(el, look, backgroundUrl !== undefined),
    },
  }
}

/**
 * The accent is mixed with transparency, so the bar shows through. No `activeBorder` is set, which
 * leaves the active border to the template's own values.
 */
function tintedStates(accent: string): StateLook {
  const tint = (percent: number) => `color-mix(in srgb, ${accent} ${percent}%, transparent)`
  return { activeBackground: tint(18), hoverBackground: tint(10) }
}

/**
 * The padding along the bar grows with the gap, so the ends keep pace with the space between
 * buttons. A horizontal gap of 20 gives `8px 30px`, a vertical one `28px 8px`, and a gap of 0
 * falls back to the minimum of 12 or 10. A horizontal paper bar ignores the gap.
 */
function barPadding({ isVertical, isPaper, gap }: { isVertical: boolean; isPaper: boolean; gap: number }): string {
  if (isVertical) return `${Math.max(10, gap + 8)}px 8px`
  return isPaper ? '7px 20px 5px' : `8px ${Math.max(12, gap + 10)}px`
}

function barSurface(
  { props = {}, style = {} }: VisualUIElement,
  { isPaper, toolbar: defaults }: PageLook,
  hasImage: boolean,
): CSSProperties {
  const showFill = props.showFill !== false
  const fill = readTrimmed(style.fill, defaults.fill)
  const width = Math.max(0, readNumeric(style.borderWidth) ?? 0)
  // Only the number 0 turns depth off; a missing blur leaves it on. The value sets no blur radius.
  const hasDepth = isPaper || style.backdropBlur !== 0
  const blur = isPaper ? 'blur(12px)' : 'blur(20px) saturate(145%)'
  // The blur needs a fill, while the shadow below is content with a fill or a picture. A bar with
  // a picture but no fill thus casts a shadow without blurring what lies behind.
  const backdropFilter = hasDepth && showFill ? blur : undefined
  // The default is recognised by its value, so an author who enters the same fill gets the same
  // tones.
  const filled = isPaper ? paperBackground(fill, fill === defaults.fill) : fill
  return {
    borderStyle: 'solid',
    // The paper strip rises from the lower edge of the screen, so its bottom stays open.
    borderWidth: isPaper ? `${width}px ${width}px 0` : width,
    borderColor: readTrimmed(style.borderColor, defaults.borderColor),
    borderRadius: readNumeric(style.radius) ?? 0,
    background: showFill ? filled : 'transparent',
    boxShadow: hasDepth && (showFill || hasImage) ? defaults.shadow : undefined,
    backdropFilter,
    WebkitBackdropFilter: backdropFilter,
  }
}

/** A fine dot and a faint ruling, over a vertical gradient, over the fill. */
function paperBackground(fill: string, isDefault: boolean): string {
  // CSS paints the first listed layer on top, so the grain must lead. Each tile is 22px high and
  // clear down to 21px, which leaves a ruling of one pixel.
  const grain =
    'radial-gradient(circle at 6px 7px, rgba(150,124,100,.1) .6px, transparent 1px) 0 0 / 24px 22px, ' +
    'linear-gradient(transparent 21px, rgba(150,124,100,.045) 21px) 0 0 / 24px 22px'
  // A gradient can't be mixed, and an attempt would make the whole background invalid.
  if (fill.includes('gradient(')) return `${grain}, ${fill}`
  // A fill of the author's own is lightened by 8 percent white at the top and darkened by 4
  // percent black at the bottom.
  const tones = isDefault
    ? 'rgba(255,252,246,.96), rgba(244,237,225,.96)'
    : `color-mix(in srgb, ${fill} 92%, white), color-mix(in srgb, ${fill} 96%, black)`
  // The fill stands last because CSS accepts a plain colour only in the final background layer.
  return `${grain}, linear-gradient(180deg, ${tones}), ${fill}`
}
