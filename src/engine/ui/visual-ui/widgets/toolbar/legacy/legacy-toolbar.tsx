/*
 * Renders the bar of a legacy toolbar with its optional background picture and its buttons. The
 * element and the page look are first reduced to one `LegacyToolbar`, which goes with a single set
 * of controls to the template or to the built-in buttons. Both ways of drawing thus share the same
 * states and actions.
 */
import { useMemo } from 'react'
import { usePageLook } from '../../../contexts'
import { resolvePresetVisualUISubTemplateContainer } from '../../../style-preset/containers'
import type { WidgetProps } from '../../widget'
import { BuiltInButton } from './built-in-button'
import { readLegacyToolbar } from './read-toolbar'
import { ToolbarTemplate } from './toolbar-template'
import { useToolbarControls } from './use-toolbar-controls'
import './legacy-toolbar.css'

/** Draws its own content template or the look's. An author who empties the template gets built-in buttons. */
export function LegacyVisualUIToolbar({ el, services, renderTemplateElement }: WidgetProps) {
  const look = usePageLook()
  // Recomputed only when one of the three objects is replaced, so a change made inside `el` would
  // not show.
  const toolbar = useMemo(() => readLegacyToolbar(el, look, services.resolveAssetUrl), [el, look, services])
  const controls = useToolbarControls(services)
  const template = resolvePresetVisualUISubTemplateContainer(el, 'toolbar', 'toolbar-content', look.id)
  // Outside the `runtime` mode the bar lets the pointer through to what lies behind it.
  return (
    <div
      className="vui-fill vui-toolbar"
      data-visual-ui-smart="toolbar"
      data-visual-ui-toolbar-preset={look.id}
      style={{ ...toolbar.barStyle, pointerEvents: services.mode === 'runtime' ? 'auto' : 'none' }}
    >
      {toolbar.backgroundUrl && (
        <img
          className="vui-picture"
          data-visual-ui-toolbar-background=""
          src={toolbar.backgroundUrl}
          alt=""
          draggable={false}
        />
      )}
      {template.children?.length ? (
        <ToolbarTemplate {...{ template, toolbar, controls, renderTemplateElement }} />
      ) : (
        toolbar.items.map((action) => <BuiltInButton key={action} {...{ action, el, services, toolbar, controls }} />)
      )}
    </div>
  )
}
