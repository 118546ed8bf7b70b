/*
 * Reads a select element's props and style into the values that its trigger, list and rows are
 * drawn with. Missing settings get defaults, and some of these derive from other settings: the
 * rows' height and text size follow the trigger's font size, and the list's corners follow the
 * element's own radius. Text colours depend on the page's look and on the ground that each text
 * lies on.
 */
import { optionalText } from '@engine/content/optional-fields'
import { readStrictNumber, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import { readableText } from '@engine/themes/data/readable-text'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import { DEFAULT_VISUAL_UI_TEXT_COLOR } from '../../styles/text-style'
import {
  CONTROL_FONT_SIZE_PX,
  CONTROL_RADIUS_PX,
  controlPaint,
  controlTypography,
  DEFAULT_FIELD_FILL,
  readFieldFrame,
} from '../controls'

const OPTION_FONT_SCALE = 0.92

/** The look of a select. Lengths are design pixels, and pictures are page addresses. */
export function readSelect(el: VisualUIElement, look: PageLook, resolveAssetUrl: AssetUrlResolver) {
  const { props = {}, style = {} } = el
  const ownColor = readTrimmed(style.color, DEFAULT_VISUAL_UI_TEXT_COLOR)
  // Light pages have dark texts, which cannot be read on the grounds that a select has by default.
  const colorOn = (ground: unknown) =>
    look.isDark || readTrimmed(ground) ? ownColor : readableText(DEFAULT_FIELD_FILL, ownColor, [])
  // A background picture or a fill of the element's own keeps the authored colour. With neither, a
  // light page adapts it to the default field fill.
  const color = colorOn(props.bgImage || style.fill)
  // Also sizes the rows: at 20, the default row height is max(36, 20 + 20) = 40 and the row text
  // is 20 × 0.92 = 18.4.
  const fontSize = readStrictNumber(style.fontSize, CONTROL_FONT_SIZE_PX)
  const typography = controlTypography(style)
  const menuBorderColor = readTrimmed(props.menuBorderColor, 'rgba(245,245,240,0.25)')
  // The rows judge their colour by `menuFill`, not by the trigger's ground, so a picture behind
  // the trigger does not stop the adapting of row text on a light page. An authored
  // `menuTextColor` comes before both.
  return {
    frame: readFieldFrame(el, resolveAssetUrl),
    color,
    typography,
    paint: controlPaint({ ...style, color }, resolveAssetUrl),
    leadingUrl: resolveSafeAssetUrl(props.leadingImage, resolveAssetUrl),
    dividerColor: optionalText(props.leadingDividerColor),
    menu: {
      marginTop: readStrictNumber(props.menuOffset, 6, 0),
      border: `${readStrictNumber(props.menuBorderWidth, 1, 0)}px solid ${menuBorderColor}`,
      borderRadius: readStrictNumber(props.menuRadius, readStrictNumber(style.radius, CONTROL_RADIUS_PX), 0),
      background: readTrimmed(props.menuFill, 'rgba(12,15,24,0.96)'),
      boxShadow: `0 12px 40px ${readTrimmed(props.menuShadowColor, 'rgba(0,0,0,0.5)')}`,
    },
    option: {
      height: readStrictNumber(props.optionHeight, Math.max(36, fontSize + 20), 24),
      selectedFill: readTrimmed(props.menuSelectedFill, 'rgba(245,245,240,0.14)'),
      hoverFill: readTrimmed(props.menuHoverFill, 'rgba(245,245,240,0.2)'),
      typography: { ...typography, fontSize: fontSize * OPTION_FONT_SCALE },
      paint: controlPaint(
        { ...style, color: readTrimmed(props.menuTextColor, colorOn(props.menuFill)) },
        resolveAssetUrl,
      ),
    },
  }
}
