import { createOffscreenCanvas } from '@engine/application/render/webgl-context-manager'
import type { QEVRenderLayers } from '@engine/types/engine'
import { useEngine } from '@engine/ui/engine-context'
import { useLayoutEffect, useRef } from 'react'

/** Gives a render layer its canvas. The layer sizes it, and takes it away when it is destroyed. */
export function CanvasHost({ layer }: { layer: QEVRenderLayers }) {
  const engine = useEngine()
  const ref = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (ref.current && !engine.isDestroyed()) engine.getRenderLayer(layer).initLayer(createOffscreenCanvas(ref.current))
  }, [engine, layer])
  return <div ref={ref} className="canvas-container" />
}
