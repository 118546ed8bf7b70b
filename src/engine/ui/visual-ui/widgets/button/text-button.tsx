import { readStrictNumber, readTrimmed } from '@engine/content/read'
import { authoredText } from '../text/authored-text'
import { PaintedText } from '../text/painted-text'
import type { WidgetProps } from '../widget'
import { buttonBorderStyle } from './button-border'
import './button.css'

export const DEFAULT_TEXT_BUTTON_RADIUS_PX = 4

export function TextButtonBody({ el, services }: WidgetProps) {
  const { style } = el
  const text = services.useResolvedText(authoredText(el, services.gridMode))
  return (
    <div
      className={`vui-fill vui-text-button${services.mode === 'runtime' ? ' vui-button' : ''}`}
      data-visual-ui-button-body=""
      style={{
        ...buttonBorderStyle(el),
        background: readTrimmed(style?.fill, 'rgba(12, 16, 30, 0.45)'),
        // Without corners of its own, it follows those that custom CSS gives to the box around it.
        borderRadius: readStrictNumber(style?.radius, DEFAULT_TEXT_BUTTON_RADIUS_PX) || 'inherit',
      }}
    >
      <PaintedText style={style} resolveAssetUrl={services.resolveAssetUrl} align="center">
        {text}
      </PaintedText>
    </div>
  )
}
