import { type CssToken, tokenizeVisualUICss } from './css-tokens'

const PIXEL_LENGTH = /^([+-]?[\d.]+(?:e[+-]?\d+)?)px$/i

/** At most four decimals, and never "-0". */
export function formatNumber(value: number): string {
  return String(Number(value.toFixed(4)))
}

export function px(value: number): string {
  return `${formatNumber(value)}px`
}

/** The number of a token such as "1.5px"; undefined for every other token. */
export function cssPixelValue(css: string, { type, start, end }: CssToken): number | undefined {
  const digits = type === 'numeric' ? PIXEL_LENGTH.exec(css.slice(start, end))?.[1] : undefined
  return digits === undefined ? undefined : Number(digits)
}

/** `written` is returned when there is nothing to scale by, or the product is not finite. */
export function scalePixelLength(written: string, pixels: number, scale: number): string {
  return scale !== 1 && Number.isFinite(pixels * scale) ? px(pixels * scale) : written
}

/** Strings, comments, addresses and digits that are part of a name stay as written. */
export function scaleCssPixelLengths(css: string, scale: number): string {
  if (scale === 1) return css
  const texts = tokenizeVisualUICss(css).map((token) => {
    const written = css.slice(token.start, token.end)
    const pixels = cssPixelValue(css, token)
    return pixels === undefined ? written : scalePixelLength(written, pixels, scale)
  })
  return texts.join('')
}
