/*
 * Turns a color and an opacity into one CSS color, with amber for an unusable input: "#fa3" at 0.5
 * becomes "#ffaa3380", while "red" becomes a 50% `color-mix`.
 */
import { clamp01 } from '@engine/base/numbers'
import { safeVisualUIColor } from '../../../text/paint/css-values'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'

const SHORT_HEX = /^#([0-9a-f])([0-9a-f])([0-9a-f])$/i
const HEX = /^#[0-9a-f]{6}$/i

/** The color at an opacity from 0 to 1, for any color that CSS knows. */
export function musicAccentWithAlpha(color: unknown, opacity: number): string {
  const usable = safeVisualUIColor(color) ?? TEMPLATE_AMBER
  const alpha = clamp01(opacity)
  const hex = usable.replace(SHORT_HEX, '#$1$1$2$2$3$3')
  if (!HEX.test(hex)) return `color-mix(in srgb, ${usable} ${Number((alpha * 100).toFixed(2))}%, transparent)`
  // Low opacities need the padding: 0.02 gives 5, written "05".
  const digits = Math.round(alpha * 255).toString(16)
  return hex + digits.padStart(2, '0')
}
