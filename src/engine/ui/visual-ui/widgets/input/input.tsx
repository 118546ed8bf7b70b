import { readStrictNumber, readText } from '@engine/content/read'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { useState } from 'react'
import type { AssetUrlResolver, InlineStyle } from '../../../text/paint/css-values'
import { needsVisualUITextPaintLayer } from '../../../text/paint/layer-styles'
import { isClippedToText } from '../../../text/paint/paint-properties'
import { visualUIRoleTextAppearance } from '../../styles/text-style'
import { ControlText, controlAccentColor, controlPaint, controlTypography, Picture, readFieldFrame } from '../controls'
import { useDraft } from '../use-draft'
import type { ControlProps } from '../widget'
import './input.css'

function readInput(el: VisualUIElement, resolveAssetUrl: AssetUrlResolver) {
  const { props = {}, style = {} } = el
  const placeholderAppearance = visualUIRoleTextAppearance(props, 'placeholder')
  return {
    frame: readFieldFrame(el, resolveAssetUrl),
    initialText: readText(props.value),
    placeholder: readText(props.placeholder),
    maxLength: Math.ceil(readStrictNumber(props.maxLength, 0, 0, 2 ** 31 - 1)) || undefined,
    typography: { ...controlTypography(style), caretColor: controlAccentColor(style) },
    textPaint: controlPaint(style, resolveAssetUrl),
    placeholderPaint: controlPaint({ color: style.color, ...placeholderAppearance }, resolveAssetUrl),
    // Without a paint of its own, only this tells the placeholder from typed text.
    placeholderOpacity: placeholderAppearance ? 1 : 0.5,
  }
}

/** A text field whose text stays inside it: no variable or action receives it. */
export function VisualUIInput({ el, services }: ControlProps) {
  const look = readInput(el, services.resolveAssetUrl)
  const placeholder = services.useResolvedText(look.placeholder)
  const [text, setText] = useDraft(services.useResolvedText(look.initialText))
  const [isFocused, setFocused] = useState(false)

  // A native field cannot draw layers. They lie over it until the focus comes, when the caret needs plain text.
  const paint = text ? look.textPaint : look.placeholderPaint
  const needsLayers = needsVisualUITextPaintLayer(paint) || isClippedToText(paint)
  const overlayText = needsLayers && !isFocused ? text || placeholder : ''
  const fieldStyle: InlineStyle = {
    ...look.typography,
    ...(needsLayers ? { color: overlayText ? 'transparent' : paint.color } : paint),
    '--visual-ui-placeholder-edit-color': paint.color,
    '--vui-placeholder-opacity': look.placeholderOpacity,
  }
  const isRuntime = services.mode === 'runtime'
  return (
    <div
      className="vui-fill vui-input"
      data-visual-ui-input-frame=""
      {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
      style={look.frame.box}
    >
      <Picture src={look.frame.imageUrl} />
      <input
        className="vui-fill"
        aria-label={el.name}
        value={text}
        placeholder={overlayText ? '' : placeholder}
        maxLength={look.maxLength}
        readOnly={!isRuntime}
        tabIndex={isRuntime ? 0 : -1}
        style={fieldStyle}
        onChange={({ target }) => setText(target.value)}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
      />
      {overlayText && (
        <div className="vui-input-overlay" data-visual-ui-input-text-overlay="" aria-hidden>
          <ControlText part="input-text" paint={paint} style={look.typography}>
            {overlayText}
          </ControlText>
        </div>
      )}
    </div>
  )
}
