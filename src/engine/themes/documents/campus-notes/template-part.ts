import type { VisualUIElement } from '@engine/types/visual-ui'
import { VISUAL_UI_SUB_TEMPLATE_ROLE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'

interface TemplatePart extends Omit<VisualUIElement, 'rect' | 'anchor' | 'children'> {
  /** By which the widget knows what to fill in. Roles that it doesn't know are decorations. */
  role: string
  /** On the canvas of the template. */
  at: RectRow
}

/** A part of the template from which a widget draws one row, card or slot. */
export function templatePart({ role, at, style, props, ...element }: TemplatePart): VisualUIElement {
  return {
    ...element,
    rect: rectOf(at),
    anchor: 'tl',
    style: { ...style, opacity: 100 },
    props: { ...props, [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: role },
  }
}
