import { isComposedToolbar } from '../../elements/toolbar-composition'
import type { WidgetProps } from '../widget'
import { VisualUIToolbarComposed } from './composed/composed-toolbar'
import { LegacyVisualUIToolbar } from './legacy/legacy-toolbar'

/** A toolbar is either composed of button elements or, in the older format, described by its props alone. */
export function VisualUIToolbar(props: WidgetProps) {
  return isComposedToolbar(props.el) ? <VisualUIToolbarComposed {...props} /> : <LegacyVisualUIToolbar {...props} />
}
