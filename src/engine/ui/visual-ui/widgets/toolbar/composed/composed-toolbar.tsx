import { useStore } from '@engine/base/reactive-store'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { createContext, use, useMemo } from 'react'
import { isVisualUILocalStateAction } from '../../../document/value-actions'
import { isToolbarButtonComponent, type ToolbarState, toolbarButtonAction } from '../../../elements/toolbar-composition'
import { VisualUISmartTemplateProjection } from '../../../projection/projection'
import type { WidgetProps } from '../../widget'
import { modeOf } from '../modes'
import { toolbarTransaction } from '../transaction'
import { ToolbarComposedButton } from './composed-button'
import { customActionOf } from './read-button'
import { layOutToolbar, loneButtonToolbar, toolbarBoxStyle, toolbarImageStyle } from './read-toolbar'
import './composed-toolbar.css'

/** The state that the editor forces on every button. It counts only outside the mode "runtime". */
const ToolbarStatePreviewContext = createContext<ToolbarState | undefined>(undefined)

/** A toolbar button that stands on its own in a document. */
export function VisualUIToolbarButton({ el, ...props }: WidgetProps) {
  const toolbar = useMemo(() => loneButtonToolbar(el), [el])
  return <VisualUIToolbarComposed {...props} el={toolbar} />
}

export function VisualUIToolbarComposed(props: WidgetProps) {
  const { el, services, conditionVisible, renderTemplateElement } = props
  const isRuntime = services.mode === 'runtime'
  const modes = services.useToolbarModes()
  const transaction = toolbarTransaction(services)
  const busyId = useStore(transaction.store, ({ busy }) => busy)
  const preview = use(ToolbarStatePreviewContext)
  const { canvas, entries } = layOutToolbar(el, conditionVisible)
  const imageStyle = toolbarImageStyle(el, services.resolveAssetUrl)

  function run(button: VisualUIElement): unknown {
    const action = toolbarButtonAction(button)
    if (action) return services.triggerToolbarAction(action)
    const custom = customActionOf(button)
    // The page's own state is the renderer's; the services know nothing of it.
    return custom && isVisualUILocalStateAction(custom) ? props.onItemAction(custom) : services.dispatchAsync(custom)
  }

  return (
    <div
      className="vui-fill vui-composed-toolbar"
      data-visual-ui-smart="toolbar"
      data-toolbar-composition="v2"
      style={toolbarBoxStyle(el)}
    >
      {imageStyle && <div className="vui-picture" style={imageStyle} />}
      {entries.map(({ key, source, placed }) =>
        isToolbarButtonComponent(source) ? (
          <ToolbarComposedButton
            key={key}
            button={placed}
            source={source}
            host={el}
            services={services}
            canvas={canvas}
            render={renderTemplateElement}
            conditionVisible={conditionVisible}
            active={modeOf(toolbarButtonAction(source), modes)}
            busy={busyId === source.id}
            disabled={busyId !== undefined || source.props?.toolbarDisabled === true}
            preview={isRuntime ? undefined : preview}
            onRun={() => void transaction.run(source.id, () => run(source))}
          />
        ) : (
          <VisualUISmartTemplateProjection
            key={key}
            canvas={canvas}
            elements={[placed]}
            renderTemplateElement={renderTemplateElement}
          />
        ),
      )}
    </div>
  )
}
