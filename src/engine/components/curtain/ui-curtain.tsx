import { QEVRenderLayers } from '@engine/types/engine'
import { useEngine } from '@engine/ui/engine-context'
import { useLayoutEffect, useRef } from 'react'
import { CanvasHost } from '../game-view/canvas-host'
import './ui-curtain.css'

/** The curtain's canvas, and over it the element that the layer sizes, colours and fades as the full-screen curtain. */
export function UICurtain() {
  const engine = useEngine()
  const compositorRef = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = compositorRef.current
    if (!element || engine.isDestroyed()) return
    const layer = engine.getRenderLayer(QEVRenderLayers.Curtain)
    layer.attachFullScreenCompositor(element)
    return () => layer.detachFullScreenCompositor(element)
  }, [engine])
  return (
    <div className="curtain-container">
      <CanvasHost layer={QEVRenderLayers.Curtain} />
      <div ref={compositorRef} className="full-screen-curtain-compositor" data-qev-curtain-full-overlay="true" />
    </div>
  )
}
