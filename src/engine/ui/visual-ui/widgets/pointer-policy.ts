import { parseCssColor } from '@engine/base/css-color'
import { readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { isToolbarButtonComponent } from '../elements/toolbar-composition'
import { interactionOf } from './interaction'
import type { WidgetProps } from './widget'

type PointerContext = Pick<WidgetProps, 'conditionVisible' | 'clickHandlerFor' | 'hoverHandlerFor'>

export function shownChildren(el: VisualUIElement, conditionVisible: WidgetProps['conditionVisible']) {
  return el.children?.filter((child) => !child.hidden && conditionVisible(child)) ?? []
}

/** Whether the element, or a shown element inside it, needs the pointer on a page that lets pointers through. */
export function containsVisualUIPointerInteraction(el: VisualUIElement, context: PointerContext): boolean {
  if (interactionOf(el.type).takesInput || isToolbarButtonComponent(el)) return true
  if (context.clickHandlerFor(el) || context.hoverHandlerFor(el)) return true
  if (el.type !== 'group') return false
  if (el.props?.scroll === true) return true
  return shownChildren(el, context.conditionVisible).some((child) => containsVisualUIPointerInteraction(child, context))
}

/** Some themes empty the panels of a tab's page and leave them where they are, which can be over the tabs. */
function isEmptyTabPanel({ type, tab, style = {} }: VisualUIElement): boolean {
  if (type !== 'rect' || !tab || style.borderWidth) return false
  return parseCssColor(readText(style.fill))?.alpha === 0 && !readText(style.customCss).includes(':hover')
}

/** The `pointer-events` of the box around an element; undefined where it inherits them. */
export function framePointerEvents(
  el: VisualUIElement,
  context: PointerContext & Pick<WidgetProps, 'rootPassthrough'>,
): 'auto' | 'none' | undefined {
  // A "tabs" element spans its pages' content. Its tab bar asks for the pointer by itself.
  if (el.type === 'tabs') return 'none'
  if (isEmptyTabPanel(el) && !containsVisualUIPointerInteraction(el, context)) return 'none'
  if (!context.rootPassthrough) return undefined
  return containsVisualUIPointerInteraction(el, context) ? 'auto' : 'none'
}
