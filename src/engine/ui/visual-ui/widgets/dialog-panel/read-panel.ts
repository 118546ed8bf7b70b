// The panel that the input dialog and the message box have in common.
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIStylePreset } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { CSSProperties } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { resolveVisualUIFontFamily, visualUIBackgroundImageStyle } from '../../styles/element-style'
import { SPRING_BOOK_FONT_SERIF } from '../../styles/font-stacks'
import type { ControlProps } from '../widget'

const PANEL_COLORS: Readonly<Record<VisualUIStylePreset, { accent: string; text: string; fill: string }>> = {
  dark: { accent: '#7fd4c8', text: '#f4f8f7', fill: 'rgba(9,18,27,.98)' },
  light: { accent: '#2b8074', text: '#071411', fill: 'rgba(231,240,247,.98)' },
  'spring-book': { accent: '#df8177', text: '#3f494f', fill: 'rgba(250,246,237,.98)' },
}

export interface DialogPanel {
  preset: VisualUIStylePreset
  accent: string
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
  preset: VisualUIStylePreset
  /** Replaces the accent of the element and the preset. */
  accent?: string
}

export function readDialogPanel({ el, services }: ControlProps, { props, preset, ...options }: Options): DialogPanel {
  const { style = {} } = el
  const colors = PANEL_COLORS[preset]
  const isPaper = preset === 'spring-book'
  const accent = options.accent || readTrimmed(style.borderColor, colors.accent)
  const textColor = readTrimmed(style.color, colors.text)
  const fill = isPaper ? colors.fill : readTrimmed(style.fill, colors.fill)
  const backgroundImage = readTrimmed(props.backgroundImage)

  // A picture brings its own edge, so the panel draws only a border that was asked for by name.
  const ownColor = readTrimmed(props.panelBorderColor)
  const ownWidth = readNumeric(props.panelBorderWidth)
  const hasBorder = !backgroundImage || ownColor !== '' || ownWidth !== undefined
  const borderWidth = Math.max(0, ownWidth ?? readNumeric(style.borderWidth) ?? 0)

  return {
    preset,
    accent,
    textColor,
    backgroundImage,
    style: {
      '--vui-dialog-accent': accent,
      color: textColor,
      background: backgroundImage ? undefined : fill,
      border: hasBorder ? `${borderWidth}px solid ${ownColor || accent}` : undefined,
      borderRadius: readNumeric(style.radius) ?? 0,
      fontFamily: resolveVisualUIFontFamily(style) ?? (isPaper ? SPRING_BOOK_FONT_SERIF : undefined),
      fontSize: readNumeric(style.fontSize) ?? 24,
    },
    pictureStyle: visualUIBackgroundImageStyle(
      { image: backgroundImage, fit: 'stretch', position: 'center', repeat: 'no-repeat' },
      services.resolveAssetUrl,
    ),
  }
}
