/*
 * Turns slot style values into pixel sizes and CSS text, resolving relative sizes against the
 * viewport passed in.
 */
import { pairV2ToString, QEVSize, type Size } from '@engine/base/coordinates'
import { cssFontFamily, cssObjectToString } from '@engine/base/css-text'
import { dropAbsent } from '@engine/base/records'
import type { SlotBackgroundV2, SlotTextStyleV2, V2Pair } from '@engine/types/slot-styles'
import { shadowsToCssString } from '../text/text-shadow'

export function resolvePairSize(size: V2Pair, viewport: Size): Size {
  return new QEVSize(pairV2ToString(size)).transform(viewport.width, viewport.height)
}

/** Whole pixels, or a whole percentage of the viewport's height. */
export function resolveItemSpacing(spacing: number | string, viewport: Size): number {
  // `parseInt` drops fractions and units, and `|| 0` catches text that does not start with a
  // number: "12.7px" gives 12 and "auto" gives 0. With a height of 1080, "5%" gives 5 / 100 * 1080
  // = 54.
  const whole = Number.parseInt(String(spacing), 10) || 0
  return String(spacing).endsWith('%') ? (whole / 100) * viewport.height : whole
}

export function backgroundRules(
  { css = '', image }: SlotBackgroundV2,
  viewport: Size,
  getURL: (uri: string) => string,
): string {
  // An image takes the place of `css`; the two are not merged.
  if (!image) return css
  const { width, height } = resolvePairSize(image.size, viewport)
  // `JSON.stringify` puts the address in quotes, so that a bracket or a space in it does not break
  // `url()`.
  return cssObjectToString({
    position: 'absolute',
    width: `${width}px`,
    height: `${height}px`,
    minHeight: 0,
    background: `url(${JSON.stringify(getURL(image.asset_id))}) center / contain no-repeat`,
  })
}

/**
 * An absent colour or weight is dropped before the text is built, while a missing font family
 * becomes `inherit`.
 */
export function textRules(text: SlotTextStyleV2): string {
  return cssObjectToString(
    dropAbsent({
      fontSize: `${text.font_size}px`,
      color: text.color,
      textShadow: shadowsToCssString(text.shadows),
      fontWeight: text.font_weight,
      fontFamily: cssFontFamily(text.font_family_asset_id) || 'inherit',
      lineHeight: text.line_height,
      letterSpacing: `${text.letter_spacing}px`,
      textAlign: text.text_align,
    }),
  )
}
