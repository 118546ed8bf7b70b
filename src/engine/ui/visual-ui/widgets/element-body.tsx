/*
 * Finds the widget for an element's type and renders it with the services and handlers of its
 * surroundings. `elementBody` bundles these once, and `renderWidget` passes the bundle on, also to
 * elements nested in templates. An unknown type draws nothing and is logged once, so one bad
 * element does not stop the rest of the page.
 */
import { createLogger } from '@engine/base/log'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { ReactNode } from 'react'
import type { VisualUIValueReader } from '../document/conditions'
import type { ChoiceTemplateSet } from './choice-list/templates'
import { widgetFor } from './table'
import type { ElementHandlers, WidgetProps } from './widget'
import './widgets.css'

const log = createLogger('[visual-ui]')

/** The console is the page's, so this list is too. */
const reportedTypes = new Set<string>()

/**
 * Defaults for callers without conditions or handlers: an element counts as visible, and looking
 * up a handler finds none.
 */
const always = () => true
const nothing = () => undefined

/** What an element hands down unchanged to the elements inside it. */
type Surroundings = Omit<WidgetProps, 'el' | 'templates' | 'onItemAction'>

/** The content of an element, without its frame. */
export function elementBody(
  el: VisualUIElement,
  services: VisualUIRuntimeServices,
  conditionVisible: (el: VisualUIElement) => boolean = always,
  readConditionValue: VisualUIValueReader = nothing,
  rootPassthrough = false,
  clickHandlerFor: ElementHandlers['clickHandlerFor'] = nothing,
  hoverHandlerFor: ElementHandlers['hoverHandlerFor'] = nothing,
  soundHandlersFor: ElementHandlers['soundHandlersFor'] = nothing,
  templates: ChoiceTemplateSet | undefined = undefined,
  isRuntimeChoice = false,
): ReactNode {
  // The bundle refers to itself in `renderTemplateElement`. That works because the function runs
  // later, when the constant has its value. Inner elements get the same surroundings but not the
  // `templates` of the outer element.
  const surroundings: Surroundings = {
    services,
    conditionVisible,
    readConditionValue,
    rootPassthrough,
    clickHandlerFor,
    hoverHandlerFor,
    soundHandlersFor,
    isRuntimeChoice,
    renderTemplateElement: (inner) => renderWidget(inner, surroundings),
  }
  return renderWidget(el, surroundings, templates)
}

function renderWidget(el: VisualUIElement, surroundings: Surroundings, templates?: ChoiceTemplateSet): ReactNode {
  const Widget = widgetFor(el)
  if (!Widget) return skipUnknownType(el.type)
  // An item's action borrows the element's click handling: a copy of the element with that action
  // as its `onClick` and without a `refId` goes to `clickHandlerFor`, and the handler found is
  // called at once. If there is none, nothing happens.
  return (
    <Widget
      {...surroundings}
      el={el}
      templates={templates}
      onItemAction={(onClick) => surroundings.clickHandlerFor({ ...el, refId: undefined, events: { onClick } })?.()}
    />
  )
}

function skipUnknownType(type: string): null {
  // Elements render again and again, so the set keeps the same warning from filling the console.
  if (!reportedTypes.has(type)) log.warn(`未知元素类型 "${type}",已跳过渲染`)
  reportedTypes.add(type)
  return null
}
