// The panel that the input dialog and the message box have in common.
import { parseCssColor } from '@engine/base/css-color'
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { CSSProperties } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { resolveVisualUIFontFamily, visualUIBackgroundImageStyle } from '../../styles/element-style'
import { SPRING_BOOK_FONT_SERIF } from '../../styles/font-stacks'
import type { ControlProps } from '../widget'

/** The accent is the panel's border colour. A more translucent one would not be seen as a focus ring. */
const LEAST_CONTROL_ACCENT_ALPHA = 0.5

export interface DialogPanel {
  look: PageLook
  accent: string
  /** For focus rings and chosen answers: the accent, or the text's colour if the accent is too faint. */
  controlAccent: string
  textColor: string
  /** An asset reference; "" for none. */
  backgroundImage: string
  style: InlineStyle
  /** Laid over `style` unless an element of the template shows the background image. */
  pictureStyle: CSSProperties | undefined
}

/** A member of the invocation wins even when it is `undefined`: that is how a caller says "no limit". */
export function dialogProps(el: VisualUIElement, services: VisualUIRuntimeServices): VisualUIProps {
  return { ...el.props, ...(services.mode === 'runtime' && services.invocationProps) }
}

interface Options {
  props: VisualUIProps
  look: PageLook
  /** Replaces the accent of the element and the look. */
  accent?: string
}

export function readDialogPanel({ el, services }: ControlProps, { props, look, ...options }: Options): DialogPanel {
  const { style = {} } = el
  const { isPaper, dialog } = look
  const accent = options.accent || readTrimmed(style.borderColor, look.accent)
  const textColor = readTrimmed(style.color, dialog.text)
  const isFaint = (parseCssColor(accent)?.alpha ?? 1) < LEAST_CONTROL_ACCENT_ALPHA
  const controlAccent = isFaint ? textColor : accent
  const fill = isPaper ? dialog.fill : readTrimmed(style.fill, dialog.fill)
  const backgroundImage = readTrimmed(props.backgroundImage)

  // A picture brings its own edge, so the panel draws only a border that was asked for by name.
  const ownColor = readTrimmed(props.panelBorderColor)
  const ownWidth = readNumeric(props.panelBorderWidth)
  const hasBorder = !backgroundImage || ownColor !== '' || ownWidth !== undefined
  const borderWidth = Math.max(0, ownWidth ?? readNumeric(style.borderWidth) ?? 0)

  return {
    look,
    accent,
    controlAccent,
    textColor,
    backgroundImage,
    style: {
      '--vui-dialog-accent': controlAccent,
      color: textColor,
      background: backgroundImage ? undefined : fill,
      border: hasBorder ? `${borderWidth}px solid ${ownColor || accent}` : undefined,
      // Without corners of its own, it follows those that custom CSS gives to the box around it.
      borderRadius: readNumeric(style.radius) || 'inherit',
      fontFamily: resolveVisualUIFontFamily(style) ?? (isPaper ? SPRING_BOOK_FONT_SERIF : undefined),
      fontSize: readNumeric(style.fontSize) ?? 24,
    },
    pictureStyle: visualUIBackgroundImageStyle(
      { image: backgroundImage, fit: 'stretch', position: 'center', repeat: 'no-repeat' },
      services.resolveAssetUrl,
    ),
  }
}
