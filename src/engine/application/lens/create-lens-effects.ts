import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { LensEffectSubsystem } from './lens-effect-subsystem'

const STAGE_LAYERS = [QEVRenderLayers.Scene, QEVRenderLayers.NormalCharacter, QEVRenderLayers.OverlayCharacter]

export function createLensEffects(engine: QEVEngine): LensEffectSubsystem {
  return new LensEffectSubsystem({
    bus: engine.getSubSystem(QEVEngineSubSystem.StageDirector).bus,
    frames: (listener) => engine.onBeforeRenderFrame(listener),
    resolveFilterResolution: () =>
      Math.max(1, ...STAGE_LAYERS.map((key) => engine.getRenderLayer(key).getEffectResolution())),
    async loadEffects() {
      const { createLensCatalogue } = await import('./catalogue')
      return createLensCatalogue()
    },
  })
}
