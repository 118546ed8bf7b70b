import type { VisualUIAction, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { MouseEvent, PointerEvent, ReactNode } from 'react'
import type { VisualUIValueReader } from '../document/conditions'
import type { ChoiceTemplateSet } from './choice-list/templates'

/** Capture-phase handlers that sound the marked parts inside a widget. */
interface CompoundSoundHandlers {
  onPointerOverCapture?(event: PointerEvent<HTMLElement>): void
  onClickCapture?(event: MouseEvent<HTMLElement>): void
}

/** How the page answers the pointer on an element. Each returns undefined for an element without a response. */
export interface ElementHandlers {
  clickHandlerFor(el: VisualUIElement): (() => void) | undefined
  hoverHandlerFor(el: VisualUIElement): ((event: PointerEvent<HTMLElement>) => void) | undefined
  soundHandlersFor(el: VisualUIElement): CompoundSoundHandlers | undefined
}

/**
 * What every widget is given. Most need only `el` and `services`: the renderer places, scales, moves, clicks and sounds
 * the element, and the widget fills a box of the element's design size.
 */
export interface WidgetProps extends ElementHandlers {
  el: VisualUIElement
  services: VisualUIRuntimeServices
  /** Whether an element's `visibleIf` holds. The widget renders again when a condition inside `el` changes its answer. */
  conditionVisible(el: VisualUIElement): boolean
  readConditionValue: VisualUIValueReader
  /** Draws a child or template element without a frame: the widget places it. */
  renderTemplateElement(el: VisualUIElement): ReactNode
  /** Runs the action of one of the widget's items as a click on `el` would, but tells no click subscriber. */
  onItemAction(action: VisualUIAction): void
  /** The page lets pointers through, so a part that needs them must ask for them. */
  rootPassthrough: boolean
  /** The page presents a choice of the running story. */
  isRuntimeChoice: boolean
  /** Only for a top-level choice list. */
  templates?: ChoiceTemplateSet
}

/** Enough for a widget that draws no other element. Other widgets can use such a one as a part. */
export type ControlProps = Pick<WidgetProps, 'el' | 'services'>

export type Widget = (props: WidgetProps) => ReactNode
