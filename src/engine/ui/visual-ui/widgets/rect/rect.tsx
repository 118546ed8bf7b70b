/*
 * Draws a filled box from the element's style, with a default for each value that is missing.
 */
import { readStrictNumber, readTrimmed } from '@engine/content/read'
import type { WidgetProps } from '../widget'

export function RectBody({ el: { style = {} } }: WidgetProps) {
  // At a width of 0 the border is left out altogether, and its colour has no effect.
  const borderWidth = readStrictNumber(style.borderWidth, 0, 0)
  const borderColor = readTrimmed(style.borderColor, 'rgba(245,245,240,0.35)')
  return (
    <div
      className="vui-fill"
      style={{
        background: readTrimmed(style.fill, 'rgba(10, 13, 22, 0.85)'),
        borderRadius: readStrictNumber(style.radius, 0),
        border: borderWidth > 0 ? `${borderWidth}px solid ${borderColor}` : undefined,
      }}
    />
  )
}
