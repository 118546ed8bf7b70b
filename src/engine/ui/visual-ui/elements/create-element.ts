import { dropAbsent } from '@engine/base/records'
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { createVisualUISelectorId } from '../document/selector-id'
import { ELEMENT_DEFAULTS, VISUAL_UI_TYPE_LABELS, type VisualUIElementType } from './catalogue'
import { createVisualUIElementId } from './element-id'
import { createToolbarButton } from './toolbar-composition'

/** A new element centred on the point. A background mask covers the canvas instead, when one is given. */
export function createVisualUIElement(
  type: VisualUIElementType,
  centerX: number,
  centerY: number,
  canvas?: VisualUIDocument['canvas'],
): VisualUIElement {
  const centered = ({ w, h }: Pick<VisualUIRect, 'w' | 'h'>): VisualUIRect => ({
    x: roundHalfUp(centerX - w / 2),
    y: roundHalfUp(centerY - h / 2),
    w,
    h,
  })
  const name = VISUAL_UI_TYPE_LABELS[type]
  if (type === 'toolbar-button') {
    const button = createToolbarButton()
    return { ...button, selectorId: createVisualUISelectorId(), name, rect: centered(button.rect) }
  }

  const defaults = ELEMENT_DEFAULTS[type]
  return {
    id: createVisualUIElementId(type),
    selectorId: createVisualUISelectorId(),
    type,
    name,
    rect: type === 'background-mask' && canvas ? covering(canvas) : centered(defaults),
    anchor: type === 'paragraph' ? 't' : 'c',
    // Unlike structuredClone, this copy also separates the records that the table uses twice within one type.
    style: dropAbsent(defaults.style),
    props: dropAbsent(defaults.props),
    events: {},
  }
}

function covering({ width, height }: VisualUIDocument['canvas']): VisualUIRect {
  return { x: 0, y: 0, w: Math.max(1, Math.round(width)), h: Math.max(1, Math.round(height)) }
}

/** `Math.round` without its -0, which would not equal the 0 of the stored document. */
function roundHalfUp(value: number): number {
  return Math.round(value) || 0
}
