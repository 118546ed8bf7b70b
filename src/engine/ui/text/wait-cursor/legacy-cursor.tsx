import { px } from '../paint/css-values'
import { cursorBoxAttributes, type WaitCursorBoxProps } from './cursor-box'
import './visual.css'

/** The cursor's bottom-right corner, as fractions of the dialogue box. */
const CORNER = { x: 0.82, y: 0.92 }

/** The cursor of a style that describes none. Its whole look is in the style sheet. */
export function LegacyDialogueWaitCursor({ auto = false, ...props }: WaitCursorBoxProps & { auto?: boolean }) {
  const { boxPosition, boxSize, layerRect } = props
  const cornerOfBox = {
    right: `calc(100% - ${px(boxPosition.x + boxSize.width * CORNER.x)})`,
    bottom: `calc(100% - ${px(boxPosition.y + boxSize.height * CORNER.y)})`,
  }
  // The corner may lie under a toolbar when the style has moved its cursor away from there.
  const place = layerRect ? { left: layerRect.x, top: layerRect.y } : cornerOfBox
  const attributes = cursorBoxAttributes('wait-for-icon', props, place)
  const Box = props.inline ? 'span' : 'div'
  return (
    <Box {...attributes} className={`${attributes.className} fade-in`}>
      {auto ? <span className="auto-mode">Auto</span> : <span className="loader" />}
    </Box>
  )
}
