/*
 * Builds the lens over the stage and the lens over the UI from the engine's services. Both take
 * the camera's bus and the frame ticks from one helper, and the stage lens also gets callbacks
 * that work on three render layers. The layers are looked up once, at creation, so the engine must
 * be able to supply them by then.
 */
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { RenderLayerApi } from '@engine/types/render'
import { LensEffectSubsystem } from './lens-effect-subsystem'
import { UILensEffectSubsystem } from './ui-lens/ui-lens-subsystem'

const STAGE_LAYERS = [QEVRenderLayers.Scene, QEVRenderLayers.NormalCharacter, QEVRenderLayers.OverlayCharacter]

export function createLensEffects(engine: QEVEngine, importCatalogue = () => import('./lens-catalogue')) {
  const layers = STAGE_LAYERS.map((key): RenderLayerApi => engine.getRenderLayer(key))
  return new LensEffectSubsystem({
    ...cameraAndFramesOf(engine),
    // The sharpest layer decides, with 1 as the floor: 0.5, 1 and 2 give 2, while three times 0.5
    // gives 1.
    resolveFilterResolution: () => layers.reduce((largest, layer) => Math.max(largest, layer.getEffectResolution()), 1),
    // The effects are imported on this call, and the asset server is looked up anew for each path.
    async loadEffects() {
      const { createLensCatalogue } = await importCatalogue()
      return createLensCatalogue((path) =>
        engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).toArrayBuffer(path),
      )
    },
    drawUnseen(object) {
      for (const layer of layers) layer.drawUnseen(object)
    },
  })
}

export function createUILens(engine: QEVEngine) {
  const { width, height } = engine.getConfig()
  return new UILensEffectSubsystem({ ...cameraAndFramesOf(engine), size: { width, height } })
}

/** Both lenses ride on the render ticker, so that any number of animated effects costs one frame request. */
function cameraAndFramesOf(engine: QEVEngine) {
  return {
    bus: engine.getSubSystem(QEVEngineSubSystem.StageDirector).bus,
    frames: (listener: (frameTimeMs: number) => void) => engine.onBeforeRenderFrame(listener),
  }
}
