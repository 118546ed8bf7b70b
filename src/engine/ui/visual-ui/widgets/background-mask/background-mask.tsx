import { readTrimmed } from '@engine/content/read'
import {
  resolveVisualUIBackgroundImageSpec,
  resolveVisualUIOpacity,
  visualUIBackgroundImageStyle,
} from '../../styles/element-style'
import type { WidgetProps } from '../widget'

const DEFAULT_OPACITY_PERCENT = 70

/** A tinted layer, with a picture if it has one, that covers its container. */
export function VisualUIBackgroundMask({ el, services }: Pick<WidgetProps, 'el' | 'services'>) {
  const opacity = resolveVisualUIOpacity(el.style, DEFAULT_OPACITY_PERCENT)
  return (
    <div
      data-visual-ui-background-mask=""
      data-visual-ui-background-mask-opacity={Math.round(opacity * 100)}
      aria-hidden
      style={{
        position: 'absolute',
        inset: 0,
        pointerEvents: 'none',
        opacity,
        backgroundColor: readTrimmed(el.style?.fill, '#000000'),
        ...visualUIBackgroundImageStyle(resolveVisualUIBackgroundImageSpec(el.props), services.resolveAssetUrl),
      }}
    />
  )
}
