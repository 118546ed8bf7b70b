const SHORT_HEX = /^#([0-9a-f])([0-9a-f])([0-9a-f])$/i
const HEX = /^#[0-9a-f]{6}$/i

/** The colour at an opacity from 0 to 1, for any colour that CSS knows. */
export function fadeColor(color: string, opacity: number): string {
  const hex = color.replace(SHORT_HEX, '#$1$1$2$2$3$3')
  if (!HEX.test(hex)) return `color-mix(in srgb, ${color} ${Number((opacity * 100).toFixed(2))}%, transparent)`
  const digits = Math.round(opacity * 255).toString(16)
  return hex + digits.padStart(2, '0')
}
