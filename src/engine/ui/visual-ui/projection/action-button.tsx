/*
 * Draws a bound template element as a native button, placed in percent of its canvas. The element
 * supplies placement, look and custom CSS, the binding supplies handlers and overrides, and both
 * meet in the inline style, where the binding comes last. A selector made from the projection
 * instance and the element id ties the style sheets to the button. Image and round buttons differ
 * in background, pointer handling and placement.
 */
import { readNumeric, readStrictNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties, DOMAttributes, ReactNode, Ref } from 'react'
import type { InlineStyle } from '../../text/paint/css-values'
import { VisualUITemplateMotion } from '../presence/template-motion'
import { resolveVisualUIFontFamily } from '../styles/element-style'
import type { TemplateCanvas } from '../templates/trees/part'
import { percentOf, visualUISmartTemplateElementStyle } from './placement'
import { attributeSelector, ScopedCss } from './scoped-css'
import { TemplateSheet } from './shared-sheets'

/** A button with at least this radius is a circle, however its canvas is stretched. */
const ROUND_RADIUS_PX = 999

type ButtonHandlers = Pick<
  DOMAttributes<HTMLButtonElement>,
  | 'onClick'
  | 'onMouseDown'
  | 'onPointerEnter'
  | 'onPointerLeave'
  | 'onPointerDownCapture'
  | 'onMouseDownCapture'
  | 'onKeyDownCapture'
  | 'onKeyUpCapture'
>

/** What a widget binds to a template element to make it a button. */
export interface VisualUITemplateActionBinding extends ButtonHandlers {
  /** The accessible name. */
  label?: string
  /**
   * Keeps `onClick` off the button and the pointer off an image button's content. The other
   * handlers stay attached.
   */
  disabled?: boolean
  className?: string
  /** Laid over the style that the element gives the button. */
  style?: InlineStyle
  ariaPressed?: boolean
  /**
   * Spread onto the button first, so the component's own attributes win over an equal name.
   */
  dataAttributes?: Readonly<Record<`data-${string}`, string | undefined>>
  buttonRef?: Ref<HTMLButtonElement>
}

/**
 * Only the type of the prop decides: any string makes an image button.
 */
export function isImageButton({ type, props }: VisualUIElement): boolean {
  return type === 'button' && typeof props?.image === 'string'
}

/** Items and open pages repeat element ids, so the selector names the projection too, without adding weight. */
function visualUISmartTemplateActionScope(elementId: string, instance: string): string {
  const action = attributeSelector('data-visual-ui-template-action', elementId)
  // `:where()` adds no specificity, so the whole selector weighs as much as its action attribute
  // alone.
  return `:where(${attributeSelector('data-visual-ui-template-instance', instance)})${action}`
}

interface Props {
  element: VisualUIElement
  canvas: TemplateCanvas
  instance: string
  binding: VisualUITemplateActionBinding
  children: ReactNode
}

export function TemplateActionButton({ element, canvas, instance, binding, children }: Props) {
  // `onClick` is split from the other handlers so that it can be dropped while the button is
  // disabled.
  const { label, disabled, className, style, ariaPressed, dataAttributes, buttonRef, onClick, ...handlers } = binding
  const scope = visualUISmartTemplateActionScope(element.id, instance)
  // The extra sheet for an image button needs `!important` to win over an inline background, such
  // as one from the binding.
  const showsImage = isImageButton(element)
  return (
    <>
      <ScopedCss element={element} scope={scope} />
      {showsImage && (
        <TemplateSheet css={`${scope}, ${scope}:hover, ${scope}:active { background: transparent !important; }`} />
      )}
      <VisualUITemplateMotion element={element} layoutChild>
        <button
          {...dataAttributes}
          {...handlers}
          ref={buttonRef}
          type="button"
          className={className ? `vui-template-action ${className}` : 'vui-template-action'}
          data-visual-ui-template-instance={instance}
          data-visual-ui-template-action={element.id}
          aria-label={label}
          aria-pressed={ariaPressed}
          disabled={disabled}
          onClick={disabled ? undefined : onClick}
          style={{ ...buttonPlacement(element, canvas), ...buttonLook(element), ...style }}
        >
          {/* An image button follows the pointer by itself, to change its picture. */}
          <span
            className="vui-template-action-content"
            style={{ pointerEvents: showsImage && !disabled ? 'auto' : 'none' }}
          >
            {children}
          </span>
        </button>
      </VisualUITemplateMotion>
    </>
  )
}

export function isRoundButton({ type, style }: VisualUIElement): boolean {
  return type === 'button' && readStrictNumber(style?.radius, 0) >= ROUND_RADIUS_PX
}

function buttonPlacement(element: VisualUIElement, canvas: TemplateCanvas): CSSProperties {
  const { rect } = element
  const placement = visualUISmartTemplateElementStyle(element, canvas)
  if (!isRoundButton(element)) return placement
  // The height follows the width and the centre stays put: with y 40 and h 20 on a canvas 100
  // high, `top` is 50%, and the button then moves up by half its own height. That shift stands
  // before the rotation, so it runs along the canvas's vertical, not along the turned button's.
  return {
    ...placement,
    top: percentOf(rect.y + rect.h / 2, canvas.height),
    height: 'auto',
    aspectRatio: '1',
    transform: `translateY(-50%) ${placement.transform}`,
  }
}

/** Only a "button" element paints the native button. Any other draws its own look inside it. */
function buttonLook(element: VisualUIElement): CSSProperties {
  const { style = {} } = element
  // A weight that is not numeric, such as `bold`, passes through as text. An empty one becomes
  // undefined, so that no weight is set.
  const font = {
    fontFamily: resolveVisualUIFontFamily(style),
    fontSize: readNumeric(style.fontSize),
    fontWeight: readNumeric(style.fontWeight) ?? (readTrimmed(style.fontWeight) || undefined),
    letterSpacing: readNumeric(style.letterSpacing),
  }
  // The reset hides the browser's own button look around the element's drawing, while the font
  // still reaches text inside.
  if (element.type !== 'button') return { ...font, border: 'none', background: 'transparent', color: 'inherit' }
  return {
    ...font,
    borderStyle: 'solid',
    borderWidth: readNumeric(style.borderWidth) ?? 0,
    borderColor: readTrimmed(style.borderColor, 'transparent'),
    borderRadius: readNumeric(style.radius),
    background: isImageButton(element) ? 'transparent' : readTrimmed(style.fill, 'transparent'),
    color: readTrimmed(style.color) || undefined,
  }
}
