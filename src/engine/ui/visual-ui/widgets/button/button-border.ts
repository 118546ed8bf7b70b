import { readStrictNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { InlineStyle } from '../../../text/paint/css-values'
import {
  DEFAULT_VISUAL_UI_BUTTON_BORDER_COLOR,
  DEFAULT_VISUAL_UI_BUTTON_BORDER_WIDTH,
} from '../../elements/button-border'

/** The border at rest, and as custom properties for the class "vui-button" the borders under hover and press. */
export function buttonBorderStyle({ props = {}, style = {} }: VisualUIElement): InlineStyle {
  const color = readTrimmed(style.borderColor, DEFAULT_VISUAL_UI_BUTTON_BORDER_COLOR)
  const width = readStrictNumber(style.borderWidth, DEFAULT_VISUAL_UI_BUTTON_BORDER_WIDTH, 0)
  const hoverColor = readTrimmed(props.hoverBorderColor, color)
  const hoverWidth = readStrictNumber(props.hoverBorderWidth, width, 0)
  return {
    borderStyle: 'solid',
    borderColor: color,
    borderWidth: width,
    '--vui-button-hover-border-color': hoverColor,
    '--vui-button-hover-border-width': `${hoverWidth}px`,
    '--vui-button-pressed-border-color': readTrimmed(props.pressedBorderColor, hoverColor),
    '--vui-button-pressed-border-width': `${readStrictNumber(props.pressedBorderWidth, hoverWidth, 0)}px`,
  }
}
