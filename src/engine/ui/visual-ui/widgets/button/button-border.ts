import { readStrictNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { InlineStyle } from '../../../text/paint/css-values'
import {
  DEFAULT_VISUAL_UI_BUTTON_BORDER_COLOR,
  DEFAULT_VISUAL_UI_BUTTON_BORDER_WIDTH,
} from '../../elements/button-border'

/** What a state leaves out, it takes from the state before. */
export function readButtonBorders({ props = {}, style = {} }: VisualUIElement) {
  const border = (color: unknown, width: unknown, before: { color: string; width: number }) => ({
    color: readTrimmed(color, before.color),
    width: readStrictNumber(width, before.width, 0),
  })
  const normal = border(style.borderColor, style.borderWidth, {
    color: DEFAULT_VISUAL_UI_BUTTON_BORDER_COLOR,
    width: DEFAULT_VISUAL_UI_BUTTON_BORDER_WIDTH,
  })
  const hover = border(props.hoverBorderColor, props.hoverBorderWidth, normal)
  return { normal, hover, pressed: border(props.pressedBorderColor, props.pressedBorderWidth, hover) }
}

/** The border at rest, and as custom properties for the class "vui-button" the borders under hover and press. */
export function buttonBorderStyle(el: VisualUIElement): InlineStyle {
  const { normal, hover, pressed } = readButtonBorders(el)
  return {
    borderStyle: 'solid',
    borderColor: normal.color,
    borderWidth: normal.width,
    '--vui-button-hover-border-color': hover.color,
    '--vui-button-hover-border-width': `${hover.width}px`,
    '--vui-button-pressed-border-color': pressed.color,
    '--vui-button-pressed-border-width': `${pressed.width}px`,
  }
}
