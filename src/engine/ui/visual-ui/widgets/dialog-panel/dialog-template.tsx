import { readText, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../../document/template-markers'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { VisualUISmartTemplateProjection, type VisualUISmartTemplateProjectionProps } from '../../projection/projection'
import { visualUISmartTemplateContainerCanvas } from '../../style-preset/containers'
import './dialog-panel.css'
import { keepDescriptionClear, keepTitleOnOneLine, makeRoomForAnswers } from './room-for-answers'

const STYLES_OWN_STATES = /&:(hover|active|focus-visible)/

interface Props extends Omit<VisualUISmartTemplateProjectionProps, 'canvas'> {
  container: VisualUIElement
  /** The dialog's box. */
  rect: VisualUIRect
}

/** Lays a dialog's template out on its own canvas and stretches it, text included, over the dialog's box. */
export function DialogTemplate({ container, rect, elements, ...projection }: Props) {
  const canvas = visualUISmartTemplateContainerCanvas(container)
  const transform = `scale(${rect.w / canvas.width}, ${rect.h / canvas.height})`
  return (
    <div className="vui-dialog-canvas" style={{ ...canvas, transform }}>
      <VisualUISmartTemplateProjection
        {...projection}
        elements={keepDescriptionClear(keepTitleOnOneLine(makeRoomForAnswers(elements, canvas.width)))}
        canvas={canvas}
      />
    </div>
  )
}

export function findTemplateRole(elements: readonly VisualUIElement[] | undefined, role: string) {
  return elements?.find((element) => visualUISubTemplateRole(element) === role)
}

/** The roles whose entry is true. */
export function rolesWhere(conditions: Readonly<Record<string, boolean>>): ReadonlySet<string> {
  return new Set(Object.keys(conditions).filter((role) => conditions[role]))
}

/** How a dialog's button answers the pointer and the keyboard, unless its own CSS says so. */
export function dialogButtonFeedback(
  element: VisualUIElement,
  { isPaper }: PageLook,
): Pick<VisualUITemplateActionBinding, 'className' | 'style'> {
  if (STYLES_OWN_STATES.test(readText(element.style?.customCss))) {
    const hoverFill = themeHoverFill(element)
    if (!hoverFill) return { className: 'vui-dialog-action' }
    return { className: 'vui-dialog-action vui-dialog-themed', style: { '--vui-dialog-hover-fill': hoverFill } }
  }
  const isClose = visualUISubTemplateRole(element)?.endsWith('-close')
  const paperClass = isClose ? 'vui-dialog-paper-close' : 'vui-dialog-paper-button'
  const hoverBorder = readTrimmed(element.props?.hoverBorderColor) || readTrimmed(element.style?.borderColor)
  return {
    className: `vui-dialog-action vui-dialog-button${isPaper ? ` ${paperClass}` : ''}`,
    style: { '--vui-dialog-hover-border': hoverBorder || 'transparent' },
  }
}

/**
 * What the button's theme paints under the pointer, else "". The theme's CSS says it too, but loses to the inline fill.
 * Where an author has changed the fill or the text's colour, the theme's hover fill might not go with them.
 */
function themeHoverFill({ props = {}, style = {} }: VisualUIElement): string {
  const css = readText(style.customCss)
  const hoverFill = readTrimmed(props.hoverFill)
  // A theme fills a button with the colour of its focus outline, or not at all.
  const hasThemeFill = style.fill === 'transparent' || css.includes(readText(style.fill))
  return hasThemeFill && props.hoverColor === style.color && css.includes(hoverFill) ? hoverFill : ''
}
