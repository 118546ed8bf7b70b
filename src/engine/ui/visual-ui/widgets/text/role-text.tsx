import type { CSSProperties } from 'react'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { TEXT_PAINT_CONTENT_PROPS, visualUIRoleTextPaintStyle } from '../../styles/text-style'
import type { ControlProps } from '../widget'

interface Props {
  /** The widget whose `textAppearances` may paint the role. */
  of: ControlProps
  textRole: string
  /** Where the author gave the role no colour. */
  color: string
  text: string
  style?: CSSProperties
}

/** One of the texts that a widget draws by itself, without a template. */
export function RoleText({ of: { el, services }, textRole, color, text, style }: Props) {
  return (
    <VisualUITextPaintLayer
      paintStyle={visualUIRoleTextPaintStyle(el.props, textRole, color, services.resolveAssetUrl)}
      contentProps={{ ...TEXT_PAINT_CONTENT_PROPS, 'data-visual-ui-text-role': textRole }}
      style={{ display: 'block', ...style }}
    >
      {text}
    </VisualUITextPaintLayer>
  )
}
