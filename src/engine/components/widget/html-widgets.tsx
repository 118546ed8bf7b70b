/*
 * Draws the widgets from the widget system's store and places each one by its measured size. The
 * list follows the store, and an error boundary around each entry keeps a failing widget from
 * taking the others with it.
 */
import { QEVPoint } from '@engine/base/coordinates'
import { cssObjectToString } from '@engine/base/css-text'
import { createLogger } from '@engine/base/log'
import { useStore } from '@engine/base/reactive-store'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { HTMLWidget } from '@engine/types/ui'
import { UIExtensionRuntimeErrorBoundary as ErrorBoundary } from '@engine/ui/components/error-boundary'
import { useEngine } from '@engine/ui/engine-context'
import { useLayoutEffect, useRef } from 'react'

const log = createLogger('[Engine]')

export function HTMLWidgets() {
  const { store } = useEngine().getSubSystem(QEVEngineSubSystem.WidgetSystem)
  return useStore(store, (state) => state.html_widgets).map(({ widget }) => (
    <ErrorBoundary key={widget.id} onError={(error) => log.error(`挂件 ${widget.id} 渲染失败:`, error)}>
      <PlacedWidget widget={widget} />
    </ErrorBoundary>
  ))
}

function PlacedWidget({ widget }: { widget: HTMLWidget }) {
  const engine = useEngine()
  const ref = useRef<HTMLDivElement>(null)
  // A layout effect runs before the browser paints, so the widget is not seen in the corner where
  // it is measured.
  useLayoutEffect(() => {
    const element = ref.current
    if (!element) return
    const { width, height } = engine.getConfig()
    // Replaces any authored width, so that the measurement gives the width of the content.
    const base = widget.style ? cssObjectToString({ ...widget.style, width: 'fit-content' }) : ''
    // Out of the flow before measuring, and in layout pixels: the page scales the whole game view.
    element.style.cssText = `${base} position: absolute; left: 0; top: 0;`
    const size = { width: element.offsetWidth, height: element.offsetHeight }
    // The size is needed for centring: a widget 400 wide in a width of 1920 gets a left of 760.
    const { x, y } = new QEVPoint(widget.position, size).transform(width, height)
    Object.assign(element.style, { left: `${x}px`, top: `${y}px` })
  }, [engine, widget])
  return <div ref={ref}>{widget.node}</div>
}
