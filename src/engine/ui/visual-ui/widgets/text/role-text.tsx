import type { CSSProperties } from 'react'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { usePageLook } from '../../contexts'
import { TEXT_PAINT_CONTENT_PROPS, visualUIRoleTextPaintStyle } from '../../styles/text-style'
import type { ControlProps } from '../widget'

interface Props {
  /** The widget whose `textAppearances` may paint the role. */
  of: ControlProps
  textRole: string
  /** Where the author gave the role no colour. */
  color: string
  /** `color` is pale, made for a dark ground. On a light page the text takes the colour around it instead. */
  pale?: boolean
  text: string
  style?: CSSProperties
}

/** One of the texts that a widget draws by itself, without a template. */
export function RoleText({ of: { el, services }, textRole, color, pale, text, style }: Props) {
  const isLight = !usePageLook().isDark
  const fallback = pale && isLight ? 'currentColor' : color
  return (
    <VisualUITextPaintLayer
      paintStyle={visualUIRoleTextPaintStyle(el.props, textRole, fallback, services.resolveAssetUrl)}
      contentProps={{ ...TEXT_PAINT_CONTENT_PROPS, 'data-visual-ui-text-role': textRole }}
      style={{ display: 'block', ...style }}
    >
      {text}
    </VisualUITextPaintLayer>
  )
}
