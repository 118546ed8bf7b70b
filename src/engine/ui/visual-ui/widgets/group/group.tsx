/*
 * Draws the visible children of a group at their own places, and makes the group scroll where the
 * props ask for it and the page is running. Each child gets a frame that carries its position,
 * opacity and input handlers, and inside it the transform and the motion around the rendered
 * element.
 */
import { TAKES_PRESS_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { MouseEvent } from 'react'
import { VisualUITemplateMotion } from '../../presence/template-motion'
import { resolveVisualUITransform } from '../../styles/element-style'
import { frameOpacity } from '../choice-list/templates'
import { framePointerEvents, shownChildren } from '../pointer-policy'
import type { WidgetProps } from '../widget'
import './group.css'

export function GroupBody(group: WidgetProps) {
  const { el, services, conditionVisible } = group
  const shown = shownChildren(el, conditionVisible)
  // The place among all children stands in for a missing selector id: ids can repeat.
  const children = shown.map((child) => (
    <GroupChild key={child.selectorId || el.children?.indexOf(child)} child={child} group={group} />
  ))
  // Outside the runtime a scrolling group is drawn as a plain one.
  if (el.props?.scroll !== true || services.mode !== 'runtime')
    return <div className="vui-fill vui-group">{children}</div>

  // Reaches down to the lowest edge of a shown child but is never less than the group: in a group
  // 100 high, a child at 90 with height 40 gives 130. Hidden children add no height.
  const contentHeight = Math.max(el.rect.h, ...shown.map(({ rect }) => rect.y + rect.h))
  return (
    <div className="vui-fill vui-group-scroll">
      <div className="vui-group" style={{ height: contentHeight }}>
        {children}
      </div>
    </div>
  )
}

function GroupChild({ child, group }: { child: VisualUIElement; group: WidgetProps }) {
  const { x: left, y: top, w: width, h: height } = child.rect
  // Undefined for a child without a click; the frame then gets neither handler nor press
  // attribute, and the click bubbles to whatever encloses the group.
  const click = group.clickHandlerFor(child)
  const handlers = {
    ...group.soundHandlersFor(child),
    onPointerEnter: group.hoverHandlerFor(child),
    [TAKES_PRESS_ATTRIBUTE]: click && '',
    onClick:
      click &&
      ((event: MouseEvent) => {
        // Frames nest when groups do, so without this one press would also run the click of an
        // outer group.
        event.stopPropagation()
        click()
      }),
  }
  const pointerEvents = framePointerEvents(child, group)
  return (
    <div
      {...handlers}
      style={{ position: 'absolute', left, top, width, height, opacity: frameOpacity(child), pointerEvents }}
    >
      <div className="vui-fill" style={{ transform: resolveVisualUITransform(child).cssTransform }}>
        <VisualUITemplateMotion element={child}>{group.renderTemplateElement(child)}</VisualUITemplateMotion>
      </div>
    </div>
  )
}
