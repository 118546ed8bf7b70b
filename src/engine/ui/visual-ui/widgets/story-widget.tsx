import { ownValue } from '@engine/base/records'
import { type ComponentType, use } from 'react'
import { VisualUIPreviewWidgetsContext } from '../contexts'
import type { ControlProps, Widget } from './widget'

/** A widget that shows the running story. The editor, which runs none, has a preview in its place. */
export function storyWidget(Live: ComponentType<ControlProps>): Widget {
  return function StoryWidget({ el, services }) {
    const Shown = ownValue(use(VisualUIPreviewWidgetsContext), el.type) ?? Live
    return <Shown el={el} services={services} />
  }
}
